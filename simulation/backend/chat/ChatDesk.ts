/*
 * Carries out what the dispatcher does in the chat on behalf of one call, by delegating to that
 * call's ChatServer. A channel ID or a driver's email first goes through `find`, which also waits
 * for the stored messages and yields the channel row that ChatServer then works on. Changes to
 * channels, members, messages and read positions are made in memory first and then written with
 * `db.save()`.
 */
import { assert } from 'app/core/assert'
import { pick } from 'app/core/pick'
import type { ChatMessageAttributes } from 'app/models/messaging/Messaging'
import type { Call } from '../Call'
import { takeLast } from '../resolvers'
import { openDispatcherChannel } from './access'
import { DISPATCHER } from './people'

/** Where the drivers' dispatcher reads and writes messages. */
export class ChatDesk {
  constructor(protected readonly call: Call) {}

  /** Returns all channels with their latest messages, oldest first. */
  async getChannels({ count = 50 }: { count?: number } = {}) {
    const { chat, db } = this.call
    await chat.load()
    return db.channels.all().map(channel => ({
      ...pick(channel, ['id', 'name']),
      members: channel.members.map(member => {
        // A member's identity may belong to nobody in the database. The empty object then leaves
        // out the names and makes `is_online` false instead of failing.
        const { online, attributes } = chat.getPerson(member.identity) ?? {}
        return {
          ...pick(member, ['identity', 'read_index']),
          ...pick(attributes ?? {}, ['role', 'first_name', 'last_name']),
          is_online: online === true,
          is_typing: chat.isTyping(channel, member.identity),
        }
      }),
      messages: takeLast(chat.getMessages(channel.id), count),
    }))
  }

  /** Writes a message. The author "system" is for messages that no person has written. */
  async writeMessage({ text, attributes, author = DISPATCHER, ...place }: MessageInput) {
    // `find` has to finish before `write` runs, because the new message's index follows from the
    // messages loaded so far.
    const { index } = this.call.chat.write(await this.find(place), author, text, attributes)
    await this.call.db.save()
    return { index }
  }

  async setTyping({ is_typing = true, ...place }: ChannelInput & { is_typing?: boolean }) {
    // The typing state is a timer in ChatServer, which ends by itself after TYPING_TIME unless
    // this is called again.
    this.call.chat.setTyping(await this.find(place), DISPATCHER, is_typing)
  }

  /** Marks messages as read, up to this index or all. */
  async readMessages({
    index = 'all',
    ...place
  }: ChannelInput & { index?: number | 'all' | null }) {
    // Null is passed on and marks everything as unread. Only a missing index becomes "all".
    this.call.chat.read(await this.find(place), DISPATCHER, index)
    await this.call.db.save()
  }

  async createChannel({ name, driver_emails }: { name: string; driver_emails: string[] }) {
    // Looks up all drivers before creating anything, so that one unknown email doesn't leave a
    // half-filled channel behind.
    const drivers = driver_emails.map(email => this.findDriver(email).id)
    const { id } = this.call.chat.createChannel(name, [DISPATCHER, ...drivers])
    await this.call.db.save()
    return { id }
  }

  async removeChannel({ channel }: { channel: string }) {
    this.call.chat.removeChannel(await this.find({ channel }))
    await this.call.db.save()
  }

  async addMember({ channel, driver_email }: Required<ChannelInput>) {
    // Only the channel ID goes to `find`. With the email as well, it would pick the driver's own
    // dispatcher channel instead.
    this.call.chat.addMember(await this.find({ channel }), this.findDriver(driver_email).id)
    await this.call.db.save()
  }

  async removeMember({ channel, driver_email }: Required<ChannelInput>) {
    this.call.chat.removeMember(await this.find({ channel }), this.findDriver(driver_email).id)
    await this.call.db.save()
  }

  /** Turns the dispatcher's automatic reading and answering on or off. */
  async setDispatcher({ is_quiet }: { is_quiet: boolean }) {
    this.call.chat.isDispatcherQuiet = is_quiet
    await this.call.db.save()
  }

  protected findDriver(email: string) {
    const driver = this.call.findDriverByEmail(email)
    assert(driver, `there is no account for ${email}`)
    return driver
  }

  private async find({ channel: id, driver_email }: ChannelInput) {
    const { chat, db } = this.call
    await chat.load()
    // The email wins if both are given, and it creates the dispatcher channel if there is none
    // yet. An ID only finds existing channels.
    const channel = driver_email
      ? openDispatcherChannel(chat, this.findDriver(driver_email))
      : db.channels.get(id)
    assert(channel, `there is no channel ${id}`)
    return channel
  }
}

/** A driver's address means the channel that the driver shares with the dispatcher alone. */
interface ChannelInput {
  channel?: string
  driver_email?: string
}

interface MessageInput extends ChannelInput {
  text: string
  attributes?: ChatMessageAttributes
  author?: string
}
