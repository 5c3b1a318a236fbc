import { deepStrictEqual } from 'node:assert'
import { messagePageSize } from 'app/models/messaging/messagingConstants'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import type { ChatMessageRow } from 'simulation/backend/tables'
import type { PhoneProcess } from '../phones/PhoneProcess'

/**
 * The office must have each message of the driver once, and those of a phone in their order. The phone
 * must have what was written last in each channel, without a hole.
 */
export async function checkMessages(
  { chat, db }: BackendServer,
  written: readonly string[],
  phone: PhoneProcess,
) {
  const channels = chat.getChannelsOf(findDemoDriver(db).id)
  const arrived = channels.flatMap(channel => chat.getMessages(channel.id)).filter(isNumbered)
  const texts = arrived.map(message => message.text)
  deepStrictEqual(texts.length, new Set(texts).size, 'messages arrived twice')
  deepStrictEqual(
    written.filter(text => !texts.includes(text)),
    [],
    'messages are gone',
  )
  deepStrictEqual(arrived.filter(isLate), [], 'messages arrived in another order')
  const strayed = arrived.filter(({ text, channel_id }) => {
    const isFirst = channel_id === channels[0].id
    return !text.endsWith(channel_id) && !(isFirst && text.endsWith('the first channel'))
  })
  deepStrictEqual(strayed, [], 'messages arrived in another channel')

  const shown = (await phone.tell('getMessages'))?.result as [id: string, texts: string[]][]
  const newest = channels.map(({ id }, index) => {
    const count = Math.max(messagePageSize, shown[index]?.[1].length ?? 0)
    const messages = chat.getMessages(id).slice(-count)
    return [id, messages.map(message => message.text)]
  })
  deepStrictEqual(shown, newest, 'the phone has other messages')
}

const isNumbered = ({ text }: ChatMessageRow) => text.startsWith('Message ')
const getNumber = ({ text }: ChatMessageRow) => Number(/\d+/.exec(text))

/** One that was written later on the same phone stands before it. */
const isLate = (message: ChatMessageRow, position: number, all: readonly ChatMessageRow[]) =>
  all
    .slice(0, position)
    .some(
      other =>
        other.channel_id === message.channel_id &&
        other.attributes.app_install_id === message.attributes.app_install_id &&
        getNumber(other) > getNumber(message),
    )
