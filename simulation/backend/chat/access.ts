/*
 * Decides who may use the chat and provides each driver's channel with the dispatcher. A driver is
 * admitted with a random token that is valid for an hour, and `findToken` later turns the header
 * of a request back into the stored row. The channel is found by a name made from the driver's ID,
 * so opening it repeatedly leads to the same one.
 */
import { TOKEN_PREFIX } from 'app/services/chat/backend/protocol'
import { digestSecret } from '../secrets'
import type { ChatTokenRow, DriverRow } from '../tables'
import type { ChatServer } from './ChatServer'
import { DISPATCHER } from './people'

/** In milliseconds. */
const TOKEN_LIFE = 3_600_000

/** Returns a new token. If the driver's carrier has messaging, also opens a dispatcher channel. */
export function admitToChat(chat: ChatServer, driver: DriverRow) {
  const { db } = chat
  // Expired tokens are removed whenever somebody is admitted, which keeps the table from growing
  // without end.
  for (const { id } of db.chatTokens.filter(hasExpired)) db.chatTokens.delete(id)
  if (hasMessaging(chat, driver)) openDispatcherChannel(chat, driver)
  const token = `${TOKEN_PREFIX}${crypto.randomUUID()}`
  const expires_at = new Date(Date.now() + TOKEN_LIFE).toISOString()
  // Stores only the digest, so the token itself can't be read from the database later.
  db.chatTokens.save({ id: digestSecret(token), driver_id: driver.id, expires_at })
  return token
}

export function findToken({ db }: ChatServer, authorization: string | null) {
  const token = /^Bearer (.+)$/.exec(authorization ?? '')?.[1]
  const row = token && db.chatTokens.get(digestSecret(token))
  return row && !hasExpired(row) ? row : undefined
}

export const getTimeLeft = ({ expires_at }: ChatTokenRow) =>
  Math.max(0, Date.parse(expires_at) - Date.now())

/** Returns the channel that the driver shares with the dispatcher alone. Creates it if needed. */
export function openDispatcherChannel(chat: ChatServer, driver: DriverRow) {
  const { name, unique_name } = nameDispatcherChannel(driver)
  return (
    chat.db.channels.find(channel => channel.unique_name === unique_name) ??
    chat.createChannel(name, [DISPATCHER, driver.id], unique_name)
  )
}

export function nameDispatcherChannel({ id, first_name, last_name, email }: DriverRow) {
  // Missing parts are skipped: with only the last name "Lee" the channel is "Dispatch: Lee", and
  // with neither name it shows the email.
  const name = [first_name, last_name].filter(Boolean).join(' ') || email
  return { name: `Dispatch: ${name}`, unique_name: `dispatcher-${id}` }
}

const hasMessaging = ({ db }: ChatServer, { carrier_id }: DriverRow) =>
  db.carriers.get(carrier_id)?.feature_flags?.includes('twilio_driver_support_channel') ?? false

const hasExpired = (token: ChatTokenRow) => getTimeLeft(token) === 0
