/*
 * Builds a fixed chat history from the table of loads further down. Each row of that table becomes
 * eight messages between the system, the dispatcher and one driver, and four closing messages
 * follow the last load. The row's position decides nearly everything else: the load number, the
 * driver, the time and the phrase taken from each list.
 */
import { DISPATCHER, SYSTEM } from '../chat/people'
import type { Line } from './chat'

/** Returns a hundred messages about two weeks of loads, which two drivers hauled in turns. */
export function describeLoads(first: string, second: string): Line[] {
  const lines = loads.flatMap((load, index): Line[] => {
    // The two skipped items are the pick-up and delivery times, which appear only in the posted
    // sheet.
    const [from, , to, , goods, pounds, door] = load
    // Numbers rise by 13 per row, from PL-48207 and PL-48220 up to PL-48350 for the twelfth.
    const number = `PL-${48_207 + index * 13}`
    const driver = index % 2 ? second : first
    // Each list wraps at its own length, so row 7 gets `accepting[2]`, `arriving[3]` and
    // `sending[1]`. The lists must not be empty.
    const pick = (texts: readonly string[]) => texts[index % texts.length]
    // The latest load was delivered yesterday.
    const start = (loads.length - index) * 1440 + 620
    return [
      [SYSTEM, start, `Load ${number} was added to the board.`],
      [DISPATCHER, start - 1, describeLoad(number, load), 'pre'],
      [driver, start - 9 - index, pick(accepting)],
      [driver, start - 95, `${pick(arriving)} ${from}.`],
      [DISPATCHER, start - 92, `${pick(sending)} ${door}.`],
      [driver, start - 150, `Loaded, ${pounds} lb of ${goods}. ${pick(leaving)}`],
      [driver, start - 470, `${pick(delivering)} ${to}.`],
      [DISPATCHER, start - 466, pick(thanking)],
    ]
  })
  // Twelve loads with eight lines each, plus these four, make the hundred. Their numbers stay
  // below 1590, the lowest one of the last load.
  return [
    ...lines,
    [SYSTEM, 910, 'The board is empty.'],
    [DISPATCHER, 905, 'That was the last one for this week. Two weeks without a late delivery!'],
    [first, 880, 'Great. Is the Omaha run on for Monday?'],
    [DISPATCHER, 871, 'It is. Pick up at 07:00, I will post the details here on Sunday night.'],
  ]
}

type Load = readonly [
  from: string,
  pickUp: string,
  to: string,
  delivery: string,
  goods: string,
  pounds: string,
  door: number,
]

/**
 * The text is sent as written, so indenting the template's lines would indent the message.
 */
const describeLoad = (
  number: string,
  [from, pickUp, to, delivery, goods, pounds]: Load,
) => `LOAD     ${number}
PICK UP  ${pickUp} ${from}
DELIVER  ${delivery} ${to}
GOODS    ${goods}
WEIGHT   ${pounds} lb`

/**
 * Oldest first. Inserting a row changes the number, driver and phrases of all rows after it, and
 * moves the rows before it back by 1440.
 */
const loads: readonly Load[] = [
  ['Lawrence, KS', '07:30', 'Joplin, MO', '14:00', 'paper rolls', '38,400', 12],
  ['Topeka, KS', '06:45', 'Des Moines, IA', '15:30', 'tires', '24,150', 3],
  ['St. Joseph, MO', '08:00', 'Tulsa, OK', '16:00', 'pet food', '41,900', 7],
  ['Sedalia, MO', '07:00', 'Wichita, KS', '14:30', 'washing machines', '19,700', 2],
  ['Olathe, KS', '09:15', 'Springfield, MO', '14:45', 'drywall', '43,200', 21],
  ['Columbia, MO', '06:30', 'Omaha, NE', '14:00', 'bottled water', '44,050', 5],
  ['Emporia, KS', '07:45', 'St. Louis, MO', '16:30', 'flour', '42,600', 9],
  ['Kansas City, MO', '08:30', 'Salina, KS', '13:00', 'garden tools', '17,350', 14],
  ['Independence, MO', '07:15', 'Fort Smith, AR', '15:45', 'glass jars', '31,800', 4],
  ['Ottawa, KS', '06:00', 'Lincoln, NE', '12:30', 'car batteries', '40,500', 16],
  ['Liberty, MO', '08:15', 'Rolla, MO', '13:45', 'office chairs', '14,900', 8],
  ['Moberly, MO', '07:30', 'Hays, KS', '16:15', 'canned corn', '43,750', 1],
]

const accepting = [
  'I take it.',
  'That one is mine. Pre-trip is done, leaving in ten minutes.',
  'Copy, on my way.',
  'Got it. Is it live loading or a drop trailer?',
  'OK, rolling.',
]
/**
 * These are sentence openings. The place or door and the full stop are added by `describeLoads`,
 * as in "Checked in at Lawrence, KS."
 */
const arriving = ['Checked in at', 'At the gate in', 'I am here, the shipper in', 'Just arrived in']
const sending = ['They want you at door', 'You have door', 'Back into door']
const leaving = [
  'Seal is on.',
  'Scaled it, all axles are legal.',
  'Took a little longer, but the ETA still holds.',
  'Two straps and a load bar, nothing will move.',
  'Heading out.',
]
const delivering = ['Delivered in', 'Empty in', 'Papers signed, all done in']
const thanking = [
  'Thank you! Have a good night.',
  'Nice, half an hour early.',
  'Great work. Bring the trailer home.',
  'Thanks. Send me the signed bill of lading when you park.',
]
