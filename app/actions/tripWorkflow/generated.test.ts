import { openTrip } from 'simulation/testing/openTrip'
import { createRandom } from 'simulation/testing/random'
import { expect, test } from 'vitest'

test.each([1, 2, 3, 4, 5])(
  'two phones and the back-end end with the same events (%i)',
  async seed => {
    const random = createRandom(seed)
    const phones = [await openTrip(), await openTrip()]
    let head = 'E1'
    let backend = phones[0].getTrip().state!
    async function exchange(phone: (typeof phones)[0], isAnswered: boolean) {
      await phone.merge(head, backend.getEvents(head, phone.getTrip().remoteEventHash))
      backend = backend.addEvents(phone.getUnsent())
      head = phone.getTrip().localEventHash!
      if (isAnswered) await phone.markSent(head)
    }

    let count = 0
    for (let step = 0; step < 40; step++) {
      const phone = random.pick(phones)
      if (random.number(0, 2) === 0) {
        await exchange(phone, random.number(0, 2) > 0)
      } else {
        count++
        await phone.record(`L${count}`, { type: 'TASK_COMPLETED', taskId: `task-${count}` })
      }
    }
    for (const phone of [...phones, ...phones]) await exchange(phone, true)

    const order = backend.getEvents(head).map(event => event.hash)
    expect(order.filter(hash => hash.startsWith('L'))).toHaveLength(count)
    for (const phone of phones) {
      expect(phone.getTrip()).toMatchObject({ localEventHash: head, remoteEventHash: head })
      const applied = phone.getTrip().state!
      await phone.reload()
      for (const state of [applied, phone.getTrip().state!]) {
        expect(state.getEvents(head).map(event => event.hash)).toEqual(order)
        expect(state.outcome.tasks.size).toBe(count)
      }
    }
  },
)
