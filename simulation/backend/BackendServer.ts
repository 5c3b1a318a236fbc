/*
 * Answers requests for chat, GraphQL and files from one database, without depending on how they
 * are transported. `answer` passes a request to `route`, which picks the handler by method and
 * path, and turns whatever is thrown into an answer with a matching status. Handlers that can
 * change data save it before their answer is returned. Credentials travel in a `Call`, which
 * checks them only when a handler asks who the sender is. `initialize` has to finish before the
 * first request, or the tables are still empty.
 */
import { Emitter } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { GraphQLError } from 'graphql'
import { Call, type Notice } from './Call'
import { ChatServer } from './chat/ChatServer'
import { startDispatcher } from './chat/dispatcher'
import { answerChat, ChatRefusal } from './chat/operations'
import { Database } from './Database'
import { executeOperation } from './execute'
import { saveFile } from './files'
import { readMultipart } from './multipart'
import { Office } from './Office'
import { seed } from './seed'

const logger = getLogger('app.services.backend.mock')

export interface ServerRequest {
  method: string
  /** For example, "/v1/ping". */
  path: string
  headers: Pick<Headers, 'get'>
  body: Uint8Array<ArrayBuffer>
  /** Aborted when the client no longer waits for the answer. */
  signal?: AbortSignal
}

interface ServerAnswer {
  status: number
  headers: Readonly<Record<string, string>>
  body: Uint8Array<ArrayBuffer>
}

/**
 * The backend itself, for development and tests. It answers in the same way whether it runs inside
 * the app or behind HTTP.
 */
export class BackendServer extends Emitter<{ notice: Notice }> {
  readonly db: Database
  readonly chat: ChatServer
  /** What the carriers' staff does. */
  readonly office: Office

  /** Keeps the data in this folder. */
  constructor(folder: string) {
    super()
    this.db = new Database(folder)
    this.chat = new ChatServer(this.db)
    // `createCall` passes on the database and the chat, so both must exist by now. The office acts
    // without credentials, but its notices reach the same listeners as those of requests.
    this.office = new Office(this.createCall(null))
    startDispatcher(this.chat)
  }

  async initialize({ reset = false } = {}) {
    if (reset) await this.db.clear()
    // Existing data is kept as it is. The seed is only used if the folder was empty, reset or
    // damaged.
    if (await this.db.load()) return
    seed(this.db)
    await this.db.save()
  }

  async answer(request: ServerRequest): Promise<ServerAnswer> {
    const answer = await this.route(request).catch(describeFailure)
    return {
      ...answer,
      headers: {
        ...answer.headers,
        'X-Request-ID': crypto.randomUUID(),
        Date: new Date().toUTCString(),
      },
    }
  }

  private async route(request: ServerRequest): Promise<ServerAnswer> {
    const { method, path, headers, body } = request
    const call = this.createCall(headers.get('Authorization'))
    const type = headers.get('Content-Type') ?? ''
    // "/v1/chat/send" gives "send". With a method other than POST, such a path ends in the default
    // case below as not found.
    const [, chatOperation] = /^\/v1\/chat\/(\w+)$/.exec(path) ?? []
    if (method === 'POST' && chatOperation) {
      const answer = await answerChat(this.chat, chatOperation, request)
      // Save before answering, so that nothing that a phone knows of can be lost.
      await this.db.save()
      return toJson(answer)
    }
    const [, folder, id] = /^\/v1\/(files|avatars)\/([^/]+)$/.exec(path) ?? []
    if (method === 'GET' && folder) return this.sendFile(decodeURIComponent(id!), call)
    switch (`${method} ${path}`) {
      case 'POST /v1/ping':
        return toJson({})
      case 'POST /v1/graphql':
        return toJson(await this.runOperation(type, body, call))
      case 'POST /v1/files': {
        const { id } = saveFile({ type, bytes: body }, call)
        await this.db.save()
        return toJson({ id })
      }
      default:
        throw new BackendError(BackendError.NodeNotFound)
    }
  }

  private async runOperation(type: string, body: Uint8Array, call: Call) {
    // Takes the boundary with or without quotes: both `boundary="abc"` and `boundary=abc` give
    // "abc". Other types of content are read as JSON.
    const boundary = /^multipart\/form-data; *boundary="?([^"]+)/.exec(type)?.[1]
    const operation = boundary
      ? readMultipart(body, boundary)
      : JSON.parse(new TextDecoder().decode(body))
    const answer = await executeOperation(operation, call)
    // Queries get here too, but saving writes nothing if no table has changed.
    await this.db.save()
    return answer
  }

  private async sendFile(id: string, call: Call): Promise<ServerAnswer> {
    const file = this.db.files.get(id)
    const owner = this.db.drivers.get(file?.driver_id)
    const driver = call.driver()
    // Without the check for null, two drivers who both have no carrier would count as colleagues.
    const isColleague = driver.carrier_id !== null && owner?.carrier_id === driver.carrier_id
    // A file of another carrier gets the same answer as one that doesn't exist. Drivers without a
    // carrier can still read their own files.
    if (!file || !(isColleague || owner?.id === driver.id))
      throw new BackendError(BackendError.NodeNotFound)
    return {
      status: 200,
      headers: { 'Content-Type': file.type },
      body: await this.db.readFile(id),
    }
  }

  private createCall(authorization: string | null) {
    return new Call(this.db, this.chat, authorization, notice => this.emit('notice', notice))
  }
}

const toJson = (value: unknown, status = 200): ServerAnswer => ({
  status,
  headers: { 'Content-Type': 'application/json' },
  body: new TextEncoder().encode(JSON.stringify(value)),
})

function describeFailure(error: unknown): ServerAnswer {
  const { message } = error as Error
  const status = getStatus(error)
  logger.log(status === 500 ? 'ERROR' : 'DEBUG', `refused a request, error=${describeError(error)}`)
  return toJson({ errors: [{ message }] }, status)
}

/**
 * Chat refusals bring their own status. A body that isn't valid JSON throws a `SyntaxError` and
 * gives 400, while unexpected errors give 500, which is also what makes `describeFailure` log them
 * as errors.
 */
function getStatus(error: unknown) {
  if (error instanceof ChatRefusal) return error.status
  if (BackendError.matchesCode(error, BackendError.InvalidClientCredentials)) return 401
  if (BackendError.matchesCode(error, BackendError.NodeNotFound)) return 404
  return error instanceof GraphQLError || error instanceof SyntaxError ? 400 : 500
}
