import { createDeferred } from 'app/core/async/Deferred'
import type { BackendServer, ServerRequest } from 'simulation/backend/BackendServer'

// What can go wrong between a phone and the back-end. Each function takes the name of a field that
// the requests in question ask for, or the begin of their path, and gives a way to put things right again.

/** Refuses the requests before anything is done; with `isMeant`, only those with such variables. */
export function refuse(
  server: BackendServer,
  field: string,
  code: string,
  isMeant: (variables: Variables) => boolean = () => true,
) {
  return intercept(server, field, async (request, answer) => {
    if (!isMeant(readVariables(request))) return answer(request)
    const headers = { Date: new Date().toUTCString() }
    // Only operations are refused within an answer.
    const status = request.path === '/v1/graphql' ? 200 : code === 'InternalError' ? 500 : 400
    return { status, headers, body: encode({ errors: [{ code, message: 'refused' }] }) }
  })
}

/** Changes the data of the answers, which the function gets to spoil. */
export function garble(server: BackendServer, field: string, spoil: (data: Variables) => unknown) {
  return intercept(server, field, async (request, answer) => {
    const result = await answer(request)
    const content = JSON.parse(decode(result.body))
    const data = 'data' in content ? content.data : content
    if (data) spoil(data)
    return { ...result, body: encode(content) }
  })
}

/** Lets the phones read no more than parts of the latest daily logs. */
export const spoilLogs = (server: BackendServer, count = 1) =>
  garble(server, 'daily_logs(', ({ viewer }) => {
    for (const { payload } of viewer?.daily_logs?.nodes.slice(-count) ?? [])
      payload.created_at = 'long ago'
  })

/** Does what the requests ask for, but no answer arrives. */
export function lose(server: BackendServer, field: string) {
  return intercept(server, field, async (request, answer) => {
    await answer(request)
    throw new Error('the answer got lost')
  })
}

/** Does what a request asks for only after so many others. Whoever has sent it has given up by then. */
export function defer(server: BackendServer, field: string, count: number) {
  const waiting: { rest: number; carryOut: () => Promise<unknown> }[] = []
  const stopDeferring = intercept(server, field, async (request, answer) => {
    waiting.push({ rest: count, carryOut: () => answer(request) })
    throw new Error('the answer takes too long')
  })
  const stopCounting = intercept(server, '', async (request, answer) => {
    for (const late of waiting) if (late.rest-- === 0) await late.carryOut()
    return answer(request)
  })
  return () => {
    stopCounting()
    stopDeferring()
  }
}

/** Does at once what the requests ask for, but each answer waits. */
export function delay(server: BackendServer, field: string, wait: () => Promise<unknown>) {
  return intercept(server, field, async (request, answer) => {
    const result = await answer(request)
    await wait()
    return result
  })
}

/** Lets the requests wait until things are put right; `hangs` tells of the first. */
export function hang(server: BackendServer, field: string) {
  const asked = createDeferred()
  const mended = createDeferred()
  const letThrough = intercept(server, field, async (request, answer) => {
    asked.resolve()
    await mended.promise
    return answer(request)
  })
  const mend = () => {
    letThrough()
    mended.resolve()
  }
  return { hangs: asked.promise, mend }
}

/** What the phones ask for from now on, as the functions above take it. */
export function noteOperations(server: BackendServer) {
  const asked = new Set<string>()
  const answer = server.answer.bind(server)
  server.answer = request => {
    const [, operation] = /"query":("(?:[^"\\]|\\.)*")/.exec(decode(request.body)) ?? []
    if (operation) asked.add(operation)
    return answer(request)
  }
  return asked
}

// biome-ignore lint/suspicious/noExplicitAny: a test knows what it spoils
type Variables = any
type Answer = BackendServer['answer']

function intercept(
  server: BackendServer,
  field: string,
  handle: (request: ServerRequest, answer: Answer) => ReturnType<Answer>,
) {
  const answer = server.answer.bind(server)
  server.answer = request =>
    request.path.startsWith(field) || decode(request.body).includes(field)
      ? handle(request, answer)
      : answer(request)
  return () => {
    server.answer = answer
  }
}

/** With files, the operation is one line of several parts; a file by itself has none. */
const readVariables = ({ body }: ServerRequest) =>
  JSON.parse(
    decode(body)
      .split('\r\n')
      .find(line => line.startsWith('{')) ?? '{}',
  ).variables

const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes)
const encode = (value: unknown) => new TextEncoder().encode(JSON.stringify(value))
