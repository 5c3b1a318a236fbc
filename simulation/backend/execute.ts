/*
 * Runs GraphQL operations against the resolvers of all subjects. The schema is built once, when
 * the module loads, by attaching each subject's functions to the fields that the schema text
 * declares. An operation is then parsed, validated and executed with the `Call` as its context,
 * which is how resolvers reach the database and the driver. Errors thrown by resolvers are
 * translated into the codes that the client knows.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import {
  buildSchema,
  execute,
  type GraphQLError,
  type GraphQLObjectType,
  parse,
  validate,
} from 'graphql'
import { accounts } from './accounts'
import type { Call } from './Call'
import { carriers } from './carriers'
import { changeRequests } from './changeRequests'
import { dailyLogs } from './dailyLogs'
import { documents } from './documents'
import { dvirs } from './dvirs'
import { lookup } from './lookup'
import { reports } from './reports'
import type { Subject } from './resolvers'
import { schemaText } from './schema'
import { trips } from './trips'
import { vehicles } from './vehicles'

const logger = getLogger('app.services.backend.mock')

/**
 * Has to stand above `schema`, because `createSchema` reads it while the module loads.
 */
const subjects: Subject[] = [
  lookup,
  accounts,
  carriers,
  vehicles,
  dailyLogs,
  changeRequests,
  dvirs,
  trips,
  documents,
  reports,
]
const schema = createSchema()

export interface Operation {
  query: string
  variables?: Record<string, unknown>
}

interface GraphQLAnswer {
  data?: unknown
  errors?: readonly object[]
}

/** Fails if the document doesn't fit the schema. Other errors are part of the answer. */
export async function executeOperation(
  { query, variables }: Operation,
  call: Call,
): Promise<GraphQLAnswer> {
  if (typeof query !== 'string') throw new SyntaxError('there is no query')
  const document = parse(query)
  // Only the first mistake is thrown. Nothing has been executed by then.
  const [mistake] = validate(schema, document)
  if (mistake) throw mistake
  const { data, errors } = await execute({
    schema,
    document,
    variableValues: variables,
    contextValue: call,
  })
  // An answer can hold both errors and data, as other fields may have been resolved.
  return errors ? { data, errors: errors.map(describeError) } : { data }
}

function describeError({ message, path, originalError }: GraphQLError) {
  if (originalError instanceof BackendError) {
    // The error's remaining own fields go to the client too, so details that a resolver attaches
    // aren't lost.
    const { name, xrid, code, ...fields } = originalError
    return { ...fields, message, path, code }
  }
  // Without an original error, the input didn't fit the schema.
  const code = originalError ? BackendError.InternalError : BackendError.ValidationError
  logger.error(`${code} at ${path?.join('.')}: ${message}`)
  return { message, path, code }
}

function createSchema() {
  const schema = buildSchema(schemaText)
  // Fields without a function here fall back on GraphQL's default, which reads the property of the
  // same name from the row. A name that the schema lacks makes the start fail.
  const fieldsOf = (type: string) => (schema.getType(type) as GraphQLObjectType).getFields()
  for (const { mutations = {}, types = {} } of subjects) {
    for (const [name, mutate] of Object.entries(mutations)) {
      // Mutations get their `input` argument directly, whereas the other resolvers get the parent
      // row and all arguments.
      fieldsOf('Mutation')[name].resolve = (_, { input }, call) => mutate(input as never, call)
    }
    for (const [type, resolvers] of Object.entries(types)) {
      for (const [name, resolve] of Object.entries(resolvers)) {
        fieldsOf(type)[name].resolve = (row, args, call) =>
          resolve(row as never, args as never, call)
      }
    }
  }
  return schema
}
