/*
 * Runs a program as a child process and exchanges commands and answers with it over Node's IPC
 * channel. Each command gets a new id, under which a callback waits until the answer with the same
 * id arrives or the process closes. Starting is complete once the program has answered a first
 * command, and killing once the process has closed.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Answer, Command, PhoneState } from './phone'

const longestAnswerMs = 120_000

/** A phone in its own process, which can lose power at any moment. */
export class PhoneProcess {
  private child?: ChildProcess
  private readonly waiting = new Map<number, (answer?: Answer) => void>()
  private lastId = 0

  constructor(
    private readonly program: string,
    private readonly folder: string,
    private readonly apiUrl: string,
    private readonly nodeOptions: readonly string[] = [],
  ) {}

  async start(environment: Record<string, string> = {}) {
    const child = spawn(process.execPath, [...this.nodeOptions, this.program], {
      env: {
        ...process.env,
        APP_DATA_FOLDER: this.folder,
        API_URL: this.apiUrl,
        APPDEBUG: 'no',
        USE_MOCK_BACKEND: 'no',
        ...environment,
      },
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    })
    this.child = child
    child.on('message', (answer: Answer) => {
      this.waiting.get(answer.id)?.(answer)
      this.waiting.delete(answer.id)
    })
    child.on('close', () => {
      // Without an answer, tell resolves with undefined, so no caller has to wait for the timeout
      // after the process is gone.
      for (const settle of this.waiting.values()) settle()
      this.waiting.clear()
    })
    // The phone handles messages only after its startup, so this also waits until it is running.
    // There is no state if the process closes before that.
    if (!(await this.getState())) throw new Error('the phone does not start')
  }

  /** Runs a command on the phone. Resolves with undefined if the phone is switched off first. */
  async tell(name: Command['name'], value = 0): Promise<Answer | undefined> {
    const { child } = this
    if (!child?.connected) return undefined
    const id = ++this.lastId
    child.send({ id, name, value } satisfies Command)
    return new Promise((resolve, reject) => {
      const message = `the phone hangs at ${name}, see ${this.folder}/documents/logs.txt`
      const timer = setTimeout(() => reject(new Error(message)), longestAnswerMs)
      this.waiting.set(id, answer => {
        // A timer left behind would keep this process alive for up to two minutes after the
        // answer.
        clearTimeout(timer)
        resolve(answer)
      })
    })
  }

  async getState() {
    return (await this.tell('getState'))?.result as PhoneState | undefined
  }

  async kill() {
    if (!this.child?.connected) return
    // Listens before sending the signal, so that the event can't be missed. The listener added by
    // start runs first, so the waiting commands are settled by the time this resolves.
    const closed = once(this.child, 'close')
    this.child.kill('SIGKILL')
    await closed
  }
}
