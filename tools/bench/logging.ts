/*
 * Measures what one log call costs, as a multiple of building a similar line with a template
 * string. The root category gets a handler that formats each record into memory, so no output is
 * timed, and every variant runs through the same best-of-three loop.
 */
import { configureCategories, formatRecord, getLogger, type LogRecord } from 'app/core/logging'

const count = 300_000

/** Compares log calls with formatting the same line by hand. */
export async function bench(report: (line: string) => void) {
  const logger = getLogger('app.bench')
  const lines: string[] = []
  const handle = (record: LogRecord) => {
    // Overwriting a single slot keeps the text reachable without an array that grows over the
    // 300,000 calls of a round.
    lines[0] = formatRecord(record)
  }
  configureCategories({ root: { level: 'INFO', handlers: [{ handle }] } })

  const byHand = measure(index => {
    lines[0] = `${new Date().toISOString()} INFO app.bench saved log=${index}`
  })
  const compare = (name: string, run: (index: number) => void) => {
    const time = measure(run)
    report(`${name}: ${time.toFixed(0)} ns, ${(time / byHand).toFixed(2)} times a line by hand`)
  }
  compare('disabled', () => logger.debug('saved log'))
  compare('plain message', index => logger.info(`saved log=${index}`))
  compare('message with a secret', index => logger.info(`user=${index} token=abcdef.ghi`))
  configureCategories({})
}

/** Returns the nanoseconds per call in the best of three rounds. */
function measure(run: (index: number) => void) {
  const rounds = [1, 2, 3].map(() => {
    const start = performance.now()
    for (let index = 0; index < count; index++) run(index)
    // Milliseconds times 1e6 are nanoseconds: a round of 150 ms gives 150 * 1e6 / 300,000 = 500 ns
    // a call.
    return ((performance.now() - start) * 1e6) / count
  })
  return Math.min(...rounds)
}
