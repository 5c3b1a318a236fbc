import { getLogger } from 'app/core/logging'

/** Later ranks lie over earlier ones. */
const ranks = ['screen', 'prompt', 'busy'] as const
export type Rank = (typeof ranks)[number]

export interface RankQueue<Inputs> {
  /** The first is the head, the only one that is drawn. */
  readonly modals: readonly { readonly id: number; readonly inputs: Inputs }[]
  /** The head, once it has entered. */
  readonly showingModalId: number | null
  /** The head, while it leaves. */
  readonly hidingModalId: number | null
  /** The head, when it was removed while entering and is to leave as soon as it has entered. */
  readonly willHideModalId: number | null
}

export interface ModalState<Inputs> {
  readonly queues: Readonly<Record<Rank, RankQueue<Inputs>>>
  readonly visible: boolean
  readonly showBackdrop: boolean
  /** The last prompt and the last busy modal are on their way out. */
  readonly hiding: boolean
}

const logger = getLogger('app.ui.components.Modal')

const emptyQueue = {
  modals: [],
  showingModalId: null,
  hidingModalId: null,
  willHideModalId: null,
}

/** Shows one modal of each rank at a time, in the order in which they came. */
export class ModalQueue<Inputs> {
  private state: ModalState<Inputs> = {
    queues: { screen: emptyQueue, prompt: emptyQueue, busy: emptyQueue },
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

  /** Lets a shown modal leave; one that still waits is never drawn. */
  remove(id: number) {
    const rank = this.findRank(id)
    if (!rank) return
    const { modals, showingModalId } = this.state.queues[rank]
    if (id === showingModalId) {
      logger.trace(`starting teardown of active modal=${id}`)
      this.change(rank, { hidingModalId: id })
    } else if (id === modals[0].id) {
      logger.trace(`marking for hide current modal=${id}`)
      this.change(rank, { willHideModalId: id })
    } else {
      logger.trace(`removing pending modal=${id}`)
      this.change(rank, { modals: modals.filter(modal => modal.id !== id) })
    }
  }

  /** The head has entered. */
  shown(rank: Rank) {
    const { modals, willHideModalId } = this.state.queues[rank]
    const { id } = modals[0]
    logger.trace(`showing modal=${id}`)
    this.change(rank, { showingModalId: id, hidingModalId: willHideModalId, willHideModalId: null })
  }

  /** The head has left. */
  hidden(rank: Rank) {
    const { modals, hidingModalId } = this.state.queues[rank]
    logger.trace(`finished showing modal=${hidingModalId}`)
    this.change(rank, { ...emptyQueue, modals: modals.filter(modal => modal.id !== hidingModalId) })
  }

  private findRank(id: number) {
    return ranks.find(rank => this.state.queues[rank].modals.some(modal => modal.id === id))
  }

  private change(rank: Rank, changes: Partial<RankQueue<Inputs>>) {
    const queues = { ...this.state.queues, [rank]: { ...this.state.queues[rank], ...changes } }
    const { screen, prompt, busy } = queues
    const showBackdrop = prompt.modals.length > 0 || busy.modals.length > 0
    this.state = {
      queues,
      visible: showBackdrop || screen.modals.length > 0,
      showBackdrop,
      hiding: isHiding(prompt) && isHiding(busy),
    }
    for (const listener of this.listeners) listener()
  }
}

function isHiding({ modals, hidingModalId }: RankQueue<unknown>) {
  return modals.length === 0 || (modals.length === 1 && hidingModalId !== null)
}
