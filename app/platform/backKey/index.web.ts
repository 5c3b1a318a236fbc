import type { BackKey } from './types'

const listeners: (() => void)[] = []
let steps = 0
let holds = 0
let isMoving = false

const getPosition = (): number => history.state?.step ?? 0

/**
 * Returns how many history entries are needed. A press that should do nothing needs one too, or it
 * would leave the app.
 */
const getTarget = () => steps + holds

/** Adds or removes history entries until there are as many as needed. */
function align() {
  if (isMoving) return
  for (let position = getPosition(); position < getTarget(); ) {
    history.pushState({ step: ++position }, '')
  }
  const surplus = getPosition() - getTarget()
  if (surplus === 0) return
  isMoving = true
  history.go(-surplus)
}

addEventListener('popstate', () => {
  const isPress = !isMoving && getPosition() < getTarget()
  isMoving = false
  if (isPress && holds === 0) listeners.at(-1)?.()
  // By then, the screens have been updated. If the press did nothing, its history entry is
  // restored.
  setTimeout(align)
})

export const backKey = {
  listen(onBack) {
    listeners.push(onBack)
    return () => {
      listeners.splice(listeners.indexOf(onBack), 1)
    }
  },
  hold() {
    holds += 1
    align()
    return () => {
      holds -= 1
      align()
    }
  },
  setSteps(count) {
    steps = count
    align()
  },
} satisfies BackKey
