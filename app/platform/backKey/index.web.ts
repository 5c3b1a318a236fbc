import type { BackKey } from './types'

const listeners: (() => void)[] = []
let steps = 0
let holds = 0
let isMoving = false

const getPosition = (): number => history.state?.step ?? 0

/** A press that is to lead nowhere needs an entry too, or it leaves the application. */
const getTarget = () => steps + holds

/** Gives the browser as many entries to go back to as there are steps. */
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
  // By then the screens have followed. A press that led nowhere gets its entry back.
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
