/*
 * Sets the cost of a dispatch that wakes a waiting task against one in a plain Redux store, and
 * weighs an idle task in memory. Each measurement with tasks has a store and runner of its own
 * from `connect`. Node has to run with `--expose-gc`, or `gc` is undefined.
 */
import { actionType } from 'app/core/store'
import { createTaskRunner, delay, race, take } from 'app/core/tasks'
import { applyMiddleware, createStore } from 'redux'

const ACTION = { type: actionType('bench/ACTION') }
const actions = 300_000
const idleTasks = 20_000

/** Compares the task runner with a store without tasks. */
export async function bench(report: (line: string) => void) {
  const plain = measure(createStore(count).dispatch)
  const takes = measureTask(function* () {
    while (true) yield* take(ACTION.type)
  })
  const races = measureTask(function* () {
    // The action wins unless it takes 60 s to come, so each dispatch also ends one delay and
    // starts the next.
    while (true) yield* race({ action: take(ACTION.type), timeout: delay(60_000) })
  })
  report(`takes: ${perSecond(takes)}, ${(takes / plain).toFixed(1)} times a dispatch without tasks`)
  report(`races of an action and a delay: ${perSecond(races)}, ${(races / takes).toFixed(1)} takes`)
  report(`idle task: ${(measureIdleTask() / 1000).toFixed(1)} kB`)
}

const count = (state = 0) => state + 1

function connect() {
  const runner = createTaskRunner({ context: {} as never, onError: console.error })
  const { dispatch } = createStore(count, applyMiddleware(runner.middleware))
  return { run: runner.run, dispatch }
}

function measureTask(body: () => Generator) {
  const { run, dispatch } = connect()
  const task = run(body)
  const milliseconds = measure(dispatch)
  // The measured bodies loop forever, so only cancelling ends them.
  task.cancel()
  return milliseconds
}

function measure(dispatch: (action: typeof ACTION) => unknown) {
  const start = performance.now()
  for (let i = 0; i < actions; i++) dispatch(ACTION)
  return (performance.now() - start) / actions
}

function measureIdleTask() {
  const { run } = connect()
  gc!()
  const before = process.memoryUsage().heapUsed
  // The array keeps the tasks reachable during the second collection. They are cancelled after the
  // reading, or their memory might be gone by then.
  const tasks = Array.from({ length: idleTasks }, () =>
    run(function* () {
      yield* take(ACTION.type)
    }),
  )
  gc!()
  const bytes = (process.memoryUsage().heapUsed - before) / idleTasks
  for (const task of tasks) task.cancel()
  return bytes
}

/**
 * Turns the time of one dispatch into a rate: 0.002 ms gives 500,000/s.
 */
function perSecond(milliseconds: number) {
  return `${Math.round(1000 / milliseconds).toLocaleString('en-US')}/s`
}
