/*
 * Fills the chat with demo conversations: one channel between each driver and the dispatcher, then
 * two group channels. Each conversation is a list of lines whose ages in minutes become timestamps
 * relative to the time of seeding, so the messages look recent whenever the backend starts.
 * addChannel turns such a list into message rows and a channel row that share one channel ID.
 */
import { nameDispatcherChannel } from '../chat/access'
import { DISPATCHER } from '../chat/people'
import type { Database } from '../Database'
import type { ChannelRow, ChatMessageRow, DriverRow } from '../tables'
import { describeLoads } from './loads'

/** The author, how many minutes ago they wrote, and the text. */
export type Line = [author: string, minutesAgo: number, text: string, format?: 'pre']

/** Adds messages between the drivers and their dispatcher. */
export function seedChat(db: Database, drivers: readonly DriverRow[]) {
  // The cast hides that the order matters: the texts below address the drivers by name, so the
  // list has to start with Dana, Marcus and Priya.
  const [dana, marcus, priya] = drivers.map(({ id }) => id) as [string, string, string]
  const ownLines: Line[][] = [
    [
      [DISPATCHER, 1510, 'Hi Dana, how did it go in Wichita?'],
      [dana, 1496, 'Unloaded by 2, no damage. Heading back empty.'],
      [DISPATCHER, 1494, 'Perfect. Drop the trailer in row C when you are in.'],
      [dana, 1230, 'Parked in C14. See you tomorrow.'],
      [DISPATCHER, 35, 'Good morning! PL-101 is fueled and ready for you.'],
    ],
    [
      [marcus, 1405, 'The left mud flap of PL-102 is torn.'],
      [DISPATCHER, 1398, 'Thanks, the shop will change it tonight.'],
    ],
    [[DISPATCHER, 2890, 'Welcome on board, Priya! Write to me here whenever you need something.']],
  ]
  // The index pairs a driver with their lines, so a fourth driver would need a fourth entry in
  // ownLines.
  for (const [index, driver] of drivers.entries()) {
    addChannel(db, nameDispatcherChannel(driver), [driver.id], ownLines[index])
  }

  const yard = { name: 'Prairie Lantern Drivers', unique_name: null }
  addChannel(
    db,
    yard,
    [dana, marcus, priya],
    [
      [DISPATCHER, 3020, 'The scale on I-70 at Odessa is open again.'],
      [marcus, 3011, 'Just rolled over it, five minutes of waiting.'],
      [priya, 2840, 'Does anybody have a spare load strap? Mine is worn through.'],
      [dana, 2833, 'Two in my side box, PL-101. Take one.'],
      [priya, 2829, 'Lifesaver, thanks!'],
      [DISPATCHER, 1620, 'The yard gets new gravel on Friday. Please park along the north fence.'],
      [marcus, 1604, 'Will do.'],
    ],
  )
  const board = { name: 'Load Board', unique_name: null }
  addChannel(db, board, [dana, marcus], describeLoads(dana, marcus))
}

function addChannel(
  db: Database,
  names: Pick<ChannelRow, 'name' | 'unique_name'>,
  driverIds: readonly string[],
  lines: readonly Line[],
) {
  const channel_id = db.createId()
  // A message's index is its position in the list, so lines have to run from the oldest to the
  // newest.
  const messages = lines.map(([author, minutesAgo, text, format], index): ChatMessageRow => {
    const sent_at = timeAgo(minutesAgo)
    const attributes = format ? { format } : {}
    return { id: crypto.randomUUID(), channel_id, index, author, text, sent_at, attributes }
  })
  // Messages of the last hour are new to the drivers.
  const read_index = lines.findLastIndex(([, minutesAgo]) => minutesAgo > 60)
  // In Dana's own channel, the last of five lines is 35 minutes old. Her read_index is therefore 3
  // and message 4 is unread, while the dispatcher's is 4.
  const members = [DISPATCHER, ...driverIds].map(identity => ({
    id: db.createId(),
    identity,
    read_index: identity === DISPATCHER ? lines.length - 1 : read_index,
  }))
  // The channel is as old as its first line, so the list can't be empty.
  db.channels.save({ id: channel_id, created_at: timeAgo(lines[0][1]), ...names, members })
  db.append('chatMessages', messages)
}

const timeAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()
