// Makes assets/notification.wav, the chime of a new message: node tools/makeChime.mjs
import { writeFileSync } from 'node:fs'

const rate = 22_050
const seconds = 1.1
/** D6 and A6: far above the rumble of a diesel, and where small speakers are loudest. */
const notes = [
  { start: 0, hertz: 1174.66 },
  { start: 0.14, hertz: 1760 },
]
/** The partials of a bell. Each one fades faster than the one below it. */
const partials = [
  { ratio: 1, level: 1, decay: 0.3 },
  { ratio: 2, level: 0.5, decay: 0.16 },
  { ratio: 3, level: 0.2, decay: 0.08 },
]
const attack = 0.004
const fade = 0.1
const peak = 0.95

const samples = Float64Array.from({ length: rate * seconds }, (_, index) => {
  const time = index / rate
  const sum = notes.reduce((total, note) => total + strike(note.hertz, time - note.start), 0)
  // Round off the peaks, so that the rest can be louder.
  return Math.tanh(0.6 * sum) * Math.min(1, (seconds - time) / fade)
})

function strike(hertz, time) {
  if (time < 0) return 0
  const tone = partials.reduce(
    (total, { ratio, level, decay }) =>
      total + level * Math.exp(-time / decay) * Math.sin(2 * Math.PI * hertz * ratio * time),
    0,
  )
  return tone * Math.min(1, time / attack)
}

const highest = samples.reduce((high, sample) => Math.max(high, Math.abs(sample)), 0)
const file = Buffer.alloc(44 + samples.length * 2)
file.write('RIFF', 0)
file.writeUInt32LE(file.length - 8, 4)
file.write('WAVEfmt ', 8)
file.writeUInt32LE(16, 16)
file.writeUInt16LE(1, 20)
file.writeUInt16LE(1, 22)
file.writeUInt32LE(rate, 24)
file.writeUInt32LE(rate * 2, 28)
file.writeUInt16LE(2, 32)
file.writeUInt16LE(16, 34)
file.write('data', 36)
file.writeUInt32LE(samples.length * 2, 40)
samples.forEach((sample, index) => {
  file.writeInt16LE(Math.round((sample / highest) * peak * 32_767), 44 + index * 2)
})
writeFileSync(new URL('../assets/notification.wav', import.meta.url), file)
