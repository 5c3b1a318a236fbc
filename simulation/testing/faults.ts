import { createDeferred } from 'app/core/async/Deferred'
import type { BackendServer, ServerRequest } from 'simulation/backend/BackendServer'

// Faults between a phone and the backend. Each function takes a field of the affected requests, or
// the start of their path. It returns a function that repairs the fault.

/** Refuses requests before anything is done. With `isMeant`, only requests with such variables. */
export function refuse(
  server: BackendServer,
  field: string,
  code: string,
  isMeant: (variables: Variables) => boolean = () => true,
) {
  return intercept(server, field, async (request, answer) => {
    if (!isMeant(readVariables(request))) return answer(request)
    const headers = { Date: new Date().toUTCString() }
    // Only operations are refused with a successful response.
    const status = request.path === '/v1/graphql' ? 200 : code === 'InternalError' ? 500 : 400
    return { status, headers, body: encode({ errors: [{ code, message: 'refused' }] }) }
  })
}

/** Lets a function corrupt the data of the responses. */
export function corruptResponse(
  server: BackendServer,
  field: string,
  spoil: (data: Variables) => unknown,
) {
  return intercept(server, field, async (request, answer) => {
    const result = await answer(request)
    const content = JSON.parse(decode(result.body))
    const data = 'data' in content ? content.data : content
    if (data) spoil(data)
    return { ...result, body: encode(content) }
  })
}

/** Corrupts the latest daily logs, so that phones can only read parts of them. */
export const corruptLogs = (server: BackendServer, count = 1) =>
  corruptResponse(server, 'daily_logs(', ({ viewer }) => {
    for (const { payload } of viewer?.daily_logs?.nodes.slice(-count) ?? [])
      payload.created_at = 'long ago'
  })

/** Handles the requests, but loses the responses. */
export function loseResponse(server: BackendServer, field: string) {
  return intercept(server, field, async (request, answer) => {
    await answer(request)
    throw new Error('the answer got lost')
  })
}

/** Handles each request only after `count` others, when the phone has already given up. */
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

/** Handles the requests right away, but delays the responses. */
export function delay(server: BackendServer, field: string, wait: () => Promise<unknown>) {
  return intercept(server, field, async (request, answer) => {
    const result = await answer(request)
    await wait()
    return result
  })
}

/** Keeps requests waiting until the fault is repaired. `hangs` resolves with the first request. */
export function hang(server: BackendServer, field: string) {
  const asked = createDeferred()
  const stopped = createDeferred()
  const letThrough = intercept(server, field, async (request, answer) => {
    asked.resolve()
    await stopped.promise
    return answer(request)
  })
  const stopFault = () => {
    letThrough()
    stopped.resolve()
  }
  return { hangs: asked.promise, stopFault }
}

/** Collects the operations that phones request from now on. The functions above accept them. */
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

/** One part of a request with files is the operation. Uploads of a file have none. */
const readVariables = ({ body }: ServerRequest) =>
  JSON.parse(
    decode(body)
      .split('\r\n')
      .find(line => line.startsWith('{')) ?? '{}',
  ).variables

const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes)
const encode = (value: unknown) => new TextEncoder().encode(JSON.stringify(value))
