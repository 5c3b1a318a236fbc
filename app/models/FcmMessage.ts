import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { toInstant } from 'app/core/time/instant'
import { Model, Types } from './RecordBase'

const logger = getLogger('app.models.fcmMessage')

/** A push message in the form that the phone delivers it. */
interface ReceivedMessage {
  messageId?: string | null
  /** Seconds since the epoch. On iOS, the fraction is finer than milliseconds. */
  sentTime?: number | null
  data?: Readonly<Record<string, unknown>> | null
}

export class FcmMessage extends Model.createType({
  name: 'FcmMessage',
  fields: {
    id: Types.STR(),
    sentAt: Types.DATETIME(),
    data: Types.OBJECT({ default: () => ({}) }),
  },
}) {
  /** Returns null if the message can't be read. */
  static fromMessage({ messageId, sentTime, data }: ReceivedMessage): FcmMessage | null {
    try {
      return new FcmMessage({
        id: messageId,
        sentAt: sentTime ? toInstant(Math.round(sentTime * 1000)) : null,
        data: data?.format === 'app-envelope-1' ? readBody(data.body) : (data ?? {}),
      })
    } catch (error) {
      logger.warn(`dropped the unreadable push message ${messageId}, error=${describeError(error)}`)
      return null
    }
  }
}

function readBody(body: unknown) {
  const payload = JSON.parse(String(body))
  assert(payload && typeof payload === 'object', 'its body is no object')
  return payload as Record<string, unknown>
}
