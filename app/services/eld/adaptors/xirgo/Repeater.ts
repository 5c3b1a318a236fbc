/** Runs a task repeatedly, with a pause after each run. */
export class Repeater {
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly run: () => void | Promise<void>,
    private readonly pauseMs: number,
  ) {}

  start(delayMs = this.pauseMs) {
    this.stop()
    const timer = setTimeout(async () => {
      await this.run()
      // Don't continue if the task was stopped or restarted during the run.
      if (this.timer === timer) this.start()
    }, delayMs)
    this.timer = timer
  }

  stop() {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}
