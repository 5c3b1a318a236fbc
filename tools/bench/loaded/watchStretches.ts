import { readFile } from 'node:fs/promises'
import { SourceMap } from 'node:module'
import { join } from 'node:path'
import type { CDPSession, Page } from 'playwright-core'

/** A stretch of time in which the page was blocked. */
export interface Stretch {
  ms: number
  /** How much of the time the page used the processor. */
  workMs: number
  /** The code that took most of the time, with shares. */
  cause: string
}

const longMs = 50

/** Records long stretches from now on. `folder` contains the app with its source maps. */
export async function watchStretches(page: Page, folder: string) {
  const session = await page.context().newCDPSession(page)
  const events: TraceEvent[] = []
  session.on('Tracing.dataCollected', ({ value }) => {
    for (const event of value as object[] as TraceEvent[])
      if (event.dur || event.args.name) events.push(event)
  })
  await session.send('Profiler.enable')
  await session.send('Profiler.setSamplingInterval', { interval: 1000 })
  await session.send('Profiler.start')
  const includedCategories = ['devtools.timeline', 'disabled-by-default-devtools.timeline']
  await session.send('Tracing.start', {
    traceConfig: { includedCategories, excludedCategories: ['*'] },
  })
  /** Stops recording. Returns the longest stretch first. */
  return async function takeStretches(): Promise<Stretch[]> {
    const end = new Promise(resolve => session.once('Tracing.tracingComplete', resolve))
    await session.send('Tracing.end')
    await end
    const profile = await stopProfile(session)
    await session.detach()
    const moments = await findSources(profile, folder)
    return findOwnEvents(events)
      .filter(({ name, dur }) => name === 'RunTask' && dur >= 1000 * longMs)
      .sort((a, b) => b.dur - a.dur)
      .map(({ ts, dur, tdur = dur }) => {
        const within = moments.filter(({ time }) => time >= ts && time <= ts + dur)
        const cause = describeParts(within.map(({ source }) => source))
        return { ms: dur / 1000, workMs: tdur / 1000, cause }
      })
  }
}

/** All times are in microseconds. */
interface TraceEvent {
  name: string
  pid: number
  tid: number
  ts: number
  dur: number
  /** The time on the processor. */
  tdur?: number
  args: { name?: string }
}

type Profile = Awaited<ReturnType<typeof stopProfile>>
type ProfileNode = Profile['nodes'][number]

const stopProfile = async (session: CDPSession) => (await session.send('Profiler.stop')).profile

/** Returns the events of the page's own thread. The browser's hidden pages do very little. */
function findOwnEvents(events: readonly TraceEvent[]) {
  const threads = events.filter(({ args }) => args.name === 'CrRendererMain')
  const eventsOf = threads.map(({ pid, tid }) =>
    events.filter(event => event.pid === pid && event.tid === tid && event.dur),
  )
  return eventsOf.reduce((most, some) => (some.length > most.length ? some : most), [])
}

/** Lists the files and packages that ran, with their shares. The rest is work of the browser. */
function describeParts(sources: readonly string[]) {
  const counts = new Map<string, number>()
  for (const source of sources) counts.set(source, (counts.get(source) ?? 0) + 1)
  return [...counts]
    .sort(([, a], [, b]) => b - a)
    .slice(0, 3)
    .map(([source, count]) => `${source} ${((100 * count) / sources.length).toFixed(0)} %`)
    .join(', ')
}

/** Finds the source of each sample: a file of the app or, if there is none, a package. */
async function findSources(
  { nodes, samples = [], timeDeltas = [], startTime }: Profile,
  folder: string,
) {
  const callers = new Map(
    nodes.flatMap(node => (node.children ?? []).map(id => [id, node] as const)),
  )
  const sources = new Map<number, string>()
  for (const node of nodes) {
    const files: string[] = []
    for (let at: ProfileNode | undefined = node; at; at = callers.get(at.id)) {
      if (at.callFrame.url) files.push(await findFile(at.callFrame, folder))
    }
    const own = files.find(file => file.startsWith('app/'))
    sources.set(node.id, own ?? files[0]?.replace(/^((?:@[^/]+\/)?[^/]+).*/, '$1') ?? 'browser')
  }
  let time = startTime
  return samples.map((id, index) => {
    time += timeDeltas[index]
    return { time, source: sources.get(id)! }
  })
}

async function findFile(
  { url, lineNumber, columnNumber }: ProfileNode['callFrame'],
  folder: string,
) {
  const map = await readMap(join(folder, new URL(url).pathname))
  const entry = map?.findEntry(lineNumber, columnNumber)
  const file = (entry && 'originalSource' in entry && entry.originalSource) || url
  return file.replace(/^.*\/(?:node_modules\/|(?=app\/))/, '')
}

const maps = new Map<string, Promise<SourceMap | undefined>>()

function readMap(file: string) {
  const map =
    maps.get(file) ??
    readFile(`${file}.map`, 'utf8').then(
      text => new SourceMap(JSON.parse(text)),
      () => undefined,
    )
  maps.set(file, map)
  return map
}
