import { BackendError } from 'app/models/BackendError'
import type { Credentials } from './credentials'
import type { HttpClient, RunOptions } from './HttpClient'
import { type Answer, type Fields, type GraphQLRequest, object } from './selection'

interface SendOptions extends RunOptions {
  /** Messages for the driver by error code. They replace the standard ones. */
  messages?: Readonly<Record<string, string>>
}

type Send<F extends Fields> = (
  credentials: Credentials | null,
  variables: object,
  options?: SendOptions,
) => Promise<Answer<F>>

/** All GraphQL requests of the app, so that a test can check them against the schema. */
export const requests: GraphQLRequest<unknown>[] = []

/**
 * Creates an operation that reads data. `call` gets a function that sends the query, then the
 * caller's arguments.
 */
export function query<F extends Fields, A extends unknown[], R>(
  variables: string,
  fields: F,
  call: (ask: Send<F>, ...args: A) => Promise<R>,
) {
  const request = createRequest(`query MyQuery${variables && `(${variables})`}`, fields)
  return (client: HttpClient, ...args: A) => call(sendBy(client, request), ...args)
}

/** Creates an operation that changes data. `inputType` is the type of its one variable, `input`. */
export function mutation<F extends Fields, A extends unknown[], R>(
  name: string,
  inputType: string,
  fields: F,
  call: (send: Send<F>, ...args: A) => Promise<R>,
) {
  const request = createRequest(`mutation MyMutation($input: ${inputType}!)`, {
    response: object(fields, `${name}(input: $input)`),
  })
  return (client: HttpClient, ...args: A) => {
    const send = sendBy(client, request)
    return call(
      async (credentials, input, options) => {
        const { response } = await send(credentials, { input }, options)
        return response
      },
      ...args,
    )
  }
}

function createRequest<F extends Fields>(head: string, fields: F): GraphQLRequest<Answer<F>> {
  const data = object(fields)
  const request = { text: `${head} ${data.selection}`, data }
  requests.push(request)
  return request
}

const sendBy =
  <F extends Fields>(client: HttpClient, request: GraphQLRequest<Answer<F>>): Send<F> =>
  async (credentials, variables, { messages = {}, ...options } = {}) => {
    try {
      return await client.run(credentials, request, variables, options)
    } catch (error) {
      if (error instanceof BackendError) error.message = messages[error.code] ?? error.message
      throw error
    }
  }
