/*
 * Builds one object that is both the HTTP client and the set of backend operations. Each operation
 * is a function that takes the client first; binding it here leaves callers with only the other
 * arguments.
 */
import { HttpClient, type HttpClientOptions } from './HttpClient'
import { type Operations, operations } from './operations'
import type { Backend } from './types'

/**
 * With `never[]`, functions with any types of further parameters fit this type, but they can't be
 * called through it with ordinary arguments. Here they are only bound.
 */
type Operation = (client: HttpClient, ...args: never[]) => unknown

/** Creates the client for the backend at `apiUrl`. */
export function createHttpBackend(options: HttpClientOptions): HttpClient & Backend {
  const client = new HttpClient(options)
  const bound = Object.entries<Operation>(operations).map(([name, operation]) => [
    name,
    operation.bind(null, client),
  ])
  // This adds the operations to the client itself and not to a copy, so the bound functions and
  // the caller share one client. An operation named like a member of `HttpClient` would hide that
  // member.
  return Object.assign(client, Object.fromEntries(bound) as Operations)
}
