import { spawnSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { actionType } from 'app/core/store'
import {
  actionChannel,
  all,
  type Channel,
  call,
  callInThread,
  delay,
  detach,
  eventChannel,
  flush,
  getServices,
  interrupt,
  join,
  kill,
  put,
  putResolve,
  race,
  setErrorHandler,
  shield,
  type TaskHandle,
  take,
  takeEvery,
  thread,
  waitForInterrupt,
} from 'app/core/tasks'
import { createTestRunner } from 'simulation/testing/taskRunner'
import { parseSync } from 'vite'
import { expect, test } from 'vitest'

const A = actionType('A')

// If the linter reports nothing, it calls the suppression unnecessary, which fails the test.
test('the linter reports every operation without `yield*`', () => {
  const noop = () => {}
  const task = {} as TaskHandle
  const channel = {} as Channel<string>

  // biome-ignore lint/nursery/noFloatingPromises: meant
  actionChannel(A)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  all([take(A)])
  // biome-ignore lint/nursery/noFloatingPromises: meant
  call(async () => {})
  // biome-ignore lint/nursery/noFloatingPromises: meant
  callInThread(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  delay(1)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  detach(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  eventChannel(() => noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  flush(channel)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  getServices()
  // biome-ignore lint/nursery/noFloatingPromises: meant
  interrupt(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  join(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  kill(task)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  put({ type: A })
  // biome-ignore lint/nursery/noFloatingPromises: meant
  putResolve(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  race({ a: take(A) })
  // biome-ignore lint/nursery/noFloatingPromises: meant
  setErrorHandler(null)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  shield(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  take(A)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  takeEvery(A, noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  thread(noop)
  // biome-ignore lint/nursery/noFloatingPromises: meant
  waitForInterrupt()

  const args = ['lint', '--error-on-warnings', import.meta.filename]
  const { status, stderr } = spawnSync('node_modules/.bin/biome', args, { encoding: 'utf8' })
  expect(status, stderr).toBe(0)
}, 30_000)

// The linter can't report these, because a generator doesn't look like a promise.
test('every task body is run with `yield*`', () => {
  const sources = readdirSync('app', { recursive: true, encoding: 'utf8' })
    .filter(file => /\.tsx?$/.test(file))
    .map(file => ({ file, code: readFileSync(`app/${file}`, 'utf8') }))
    .filter(({ code }) => code.includes('function*'))
  const findNames = (code: string, pattern: RegExp) =>
    [...code.matchAll(pattern)].map(([, name]) => name)
  const exported = sources.flatMap(({ code }) => findNames(code, /^export function\* (\w+)/gm))

  const forgotten = sources.flatMap(({ file, code }) => {
    const bodies = [...exported, ...findNames(code, /^function\* (\w+)/gm)]
    return listNodes(parseSync(file, code).program)
      .filter(({ type }) => ignoresType.test(type))
      .flatMap(node => Object.values(node))
      .filter(child => child?.type === 'CallExpression' && bodies.includes(child.callee.name))
      .map(({ callee }) => `${callee.name} in ${file}`)
  })
  expect(forgotten).toEqual([])
})

/** Code that accepts any value. In most other places, the type check reports a missing `yield*`. */
const ignoresType = /(Expression|If|Return|While)Statement$|(Logical|Unary)Expression$/

// biome-ignore lint/suspicious/noExplicitAny: the fields depend on the type of the node
type Node = Record<string, any>
const listNodes = (value: unknown): Node[] =>
  value && typeof value === 'object' ? [value, ...Object.values(value).flatMap(listNodes)] : []

test('a `yield` that should be a `yield*` fails the task', async () => {
  const { run } = createTestRunner()
  const task = run(function* watch() {
    yield take(A)
  })
  await expect(task.done).rejects.toThrow('watch has a yield that should be a yield*')
})
