// Simulates a truck with an ELD module, for an app without a real one:
// npm run simulator -- [drive] [port]
import 'app/polyfills'
import { createInterface } from 'node:readline'
import { type Drive, drives, play } from 'simulation/truck/drives'
import { PtModule } from 'simulation/truck/PtModule'
import type { EventCode } from 'simulation/truck/ptRecords'
import { Truck } from 'simulation/truck/Truck'
import { listen } from './listen'

/**
 * The drive and the port may come in either order: the first wish made only of digits is the port,
 * and the first that differs from it names the drive.
 */
const wishes = process.argv.slice(3)
const wantedPort = wishes.find(wish => /^\d+$/.test(wish))
/**
 * The drive that still waits for its start. An unknown name leaves it undefined, and then nothing
 * plays until a name is typed.
 */
let next = findDrive(wishes.find(wish => wish !== wantedPort) ?? 'trip')

const texts: Readonly<Record<EventCode, string>> = {
  BL1: 'A phone is connected.',
  BL0: 'The phone is gone.',
  EN1: 'The engine starts.',
  EN0: 'The engine stops.',
  TR1: 'The truck starts to move.',
  TR0: 'The truck stands.',
}
const module = new PtModule(new Truck([], Date.now()))
module.addListener('connection', isConnected => {
  if (isConnected && next) void begin(next)
})
module.addListener('event', ({ code, time }) =>
  console.log(`${new Date(time).toLocaleTimeString()} ${texts[code]}`),
)

const { port } = await listen({
  modules: [module],
  port: Number(wantedPort ?? 1939),
  host: process.env.HOST,
})
console.log(`The module "PT30 ${module.serialNumber}" waits at localhost:${port}.`)
console.log('In the application choose it at CONNECT YOUR ELD. It can play these drives:\n')
for (const [name, { description }] of Object.entries(drives))
  console.log(`  ${name.padEnd(10)}${description}`)
console.log('\nType the name of one to begin it at once.')
// A drive with a `minutesAgo` other than 0 doesn't wait for a phone. Typed names are read only
// after it has been played.
if (next?.minutesAgo) await begin(next)
else if (next) console.log('The first begins when a phone connects.')

createInterface(process.stdin).on('line', name => {
  const drive = findDrive(name)
  if (drive) void begin(drive)
})

function findDrive(name: string) {
  // A map finds only the drives themselves. Indexing the object with "constructor" would return an
  // inherited function instead of undefined.
  const drive = new Map<string, Drive>(Object.entries(drives)).get(name)
  if (!drive) console.log(`There is no drive "${name}".`)
  return drive
}

async function begin(drive: Drive) {
  // Cleared before playing, so that a phone that connects again doesn't start the first drive
  // anew. A typed drive cancels the waiting one in the same way.
  next = undefined
  console.log(`The truck ${drive.description}.`)
  await play(module, drive)
}
