import { getLogger } from 'app/core/logging'

/** From bottom to top. All except `screen` are blocks in the middle of the window. */
export const ranks = ['screen', 'prompt', 'busy', 'question'] as const
export type Rank = (typeof ranks)[number]

export interface RankQueue<Inputs> {
  /** The first one is the head. Only the head is drawn. */
  readonly modals: readonly { readonly id: number; readonly inputs: Inputs }[]
  /**
   * False while the head waits for a block of another rank, because both would show through each
   * other.
   */
  readonly isDrawn: boolean
  /** ID of the head once it has finished entering. */
  readonly showingModalId: number | null
  /** ID of the head while it is leaving. */
  readonly hidingModalId: number | null
  /**
   * ID of the head if it was removed while entering. It leaves as soon as it has finished entering.
   */
  readonly willHideModalId: number | null
}

type Queues<Inputs> = Readonly<Record<Rank, RankQueue<Inputs>>>

export interface ModalState<Inputs> {
  readonly queues: Queues<Inputs>
  readonly visible: boolean
  readonly showBackdrop: boolean
  /** True while the last blocks are leaving. */
  readonly hiding: boolean
}

const logger = getLogger('app.ui.components.Modal')

const emptyQueue = {
  modals: [],
  isDrawn: false,
  showingModalId: null,
  hidingModalId: null,
  willHideModalId: null,
}

/** Shows one modal per rank at a time, in the order in which they were added. */
export class ModalQueue<Inputs> {
  private state: ModalState<Inputs> = {
    queues: { screen: emptyQueue, prompt: emptyQueue, busy: emptyQueue, question: emptyQueue },
    visible: false,
    showBackdrop: false,
    hiding: true,
  }
  private lastId = 0
  private readonly listeners = new Set<() => void>()

  getState = () => this.state

  subscribe = (listener: () => void) => {
    this.listeners.add(listener)
    return () => {
      this.listeners.delete(listener)
    }
  }

  enqueue(rank: Rank, inputs: Inputs) {
    const id = ++this.lastId
    this.change(rank, { modals: [...this.state.queues[rank].modals, { id, inputs }] })
    return id
  }

  /** Replaces the inputs of a modal that is still queued. */
  update(id: number, inputs: Inputs) {
    const rank = this.findRank(id)
    if (!rank) return
    const { modals } = this.state.queues[rank]
    this.change(rank, { modals: modals.map(modal => (modal.id === id ? { id, inputs } : modal)) })
  }

  /** Closes a modal that is shown. A modal that is still waiting is never drawn. */
  remove(id: number) {
    const rank = this.findRank(id)
    if (!rank) return
    const { modals, isDrawn, showingModalId } = this.state.queues[rank]
    if (id === showingModalId) {
      logger.trace(`starting teardown of active modal=${id}`)
      this.change(rank, { hidingModalId: id })
    } else if (isDrawn && id === modals[0].id) {
      logger.trace(`marking for hide current modal=${id}`)
      this.change(rank, { willHideModalId: id })
    } else {
      logger.trace(`removing pending modal=${id}`)
      this.change(rank, { modals: modals.filter(modal => modal.id !== id) })
    }
  }

  /** Call this when the head has finished entering. */
  shown(rank: Rank) {
    const { modals, willHideModalId } = this.state.queues[rank]
    const { id } = modals[0]
    logger.trace(`showing modal=${id}`)
    this.change(rank, { showingModalId: id, hidingModalId: willHideModalId, willHideModalId: null })
  }

  /** Call this when the head has left. */
  hidden(rank: Rank) {
    const { modals, hidingModalId } = this.state.queues[rank]
    logger.trace(`finished showing modal=${hidingModalId}`)
    this.change(rank, { ...emptyQueue, modals: modals.filter(modal => modal.id !== hidingModalId) })
  }

  private findRank(id: number) {
    return ranks.find(rank => this.state.queues[rank].modals.some(modal => modal.id === id))
  }

  private change(rank: Rank, changes: Partial<RankQueue<Inputs>>) {
    const queues = drawHeads({
      ...this.state.queues,
      [rank]: { ...this.state.queues[rank], ...changes },
    })
    const { screen, ...blocks } = queues
    const showBackdrop = isCovered(queues, 'screen')
    this.state = {
      queues,
      visible: showBackdrop || screen.modals.length > 0,
      showBackdrop,
      hiding: Object.values(blocks).every(isHiding),
    }
    for (const listener of this.listeners) listener()
  }
}

/** Returns true if there is a modal of a higher rank. */
export const isCovered = (queues: Queues<unknown>, rank: Rank) =>
  ranks.slice(ranks.indexOf(rank) + 1).some(higher => queues[higher].modals.length > 0)

/**
 * Draws the head of each rank. A block only enters when no other block is leaving or covering it.
 */
function drawHeads<Inputs>(queues: Queues<Inputs>): Queues<Inputs> {
  const { screen, ...blocks } = queues
  const isLeaving = Object.values(blocks).some(
    ({ hidingModalId, willHideModalId }) => (hidingModalId ?? willHideModalId) !== null,
  )
  const draw = (rank: Rank) => {
    const queue = queues[rank]
    const mayEnter = rank === 'screen' || !(isLeaving || isCovered(queues, rank))
    return { ...queue, isDrawn: queue.isDrawn || (queue.modals.length > 0 && mayEnter) }
  }
  return {
    screen: draw('screen'),
    prompt: draw('prompt'),
    busy: draw('busy'),
    question: draw('question'),
  }
}

function isHiding({ modals, hidingModalId }: RankQueue<unknown>) {
  return modals.length === 0 || (modals.length === 1 && hidingModalId !== null)
}
