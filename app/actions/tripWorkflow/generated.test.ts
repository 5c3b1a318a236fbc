/*
 * Plays random sequences of actions on two simulated phones that share a trip, and checks what
 * must hold at the end in whatever order things happened. The first test acts as the backend
 * itself and hands events back and forth. The second uses the simulated server, with networks that
 * go off and a trip that the office cancels midway. The seed determines the random choices, so a
 * failing sequence can be repeated by its number.
 */
import { END_CONNECT } from 'app/actions/device/types'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { createResponse } from 'app/models/forms/ActiveForm'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { isOnTrip } from 'app/models/tripWorkflow/currentStep'
import { demoDriver } from 'simulation/backend/seed'
import { refuse } from 'simulation/testing/faults'
import { startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { openTrip } from 'simulation/testing/openTrip'
import { createRandom } from 'simulation/testing/random'
import { expect, test } from 'vitest'
import { autoArriveAtDestination, completeTask, endTrip, startTrip } from '.'

test.each([1, 2, 3, 4, 5])(
  'two phones and the backend end up with the same events, seed %i',
  async seed => {
    const random = createRandom(seed)
    const phones = [await openTrip(), await openTrip()]
    // The backend is modelled as a trip state and the hash of its latest event, and each exchange
    // replaces both.
    let head = 'E1'
    let backend = phones[0].getTrip().state!
    // The phone merges the backend's events before it hands over its own, so that these follow the
    // current head. Without an answer, the backend has the events but the phone still counts them
    // as unsent, as after a lost response.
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
        // The prefix L and the running number make each recorded event recognizable in the final
        // count.
        count++
        await phone.record(`L${count}`, { type: 'TASK_COMPLETED', taskId: `task-${count}` })
      }
    }
    // One round isn't enough: the first phone would miss whatever the second delivers after it.
    for (const phone of [...phones, ...phones]) await exchange(phone, true)

    const order = backend.getEvents(head).map(event => event.hash)
    // The exact length reveals lost events as well as duplicates.
    expect(order.filter(hash => hash.startsWith('L'))).toHaveLength(count)
    for (const phone of phones) {
      expect(phone.getTrip()).toMatchObject({ localEventHash: head, remoteEventHash: head })
      // Taken before the reload, so that the state built up step by step is compared with the one
      // restored afterwards.
      const applied = phone.getTrip().state!
      await phone.reload()
      for (const state of [applied, phone.getTrip().state!]) {
        expect(state.getEvents(head).map(event => event.hash)).toEqual(order)
        expect(state.outcome.tasks.size).toBe(count)
      }
    }
  },
)

type Phone = Awaited<ReturnType<typeof startPhoneOf>>

const sync = ({ dispatch }: Phone) => dispatch(forceSync(Object.values(SyncResources)))

/** Does what the trip requires next. */
async function goOn({ dispatch, getState }: Phone) {
  // Without an active step, all steps are complete and only the end of the trip remains. A drive
  // is started and completed in one go, and at a stop the first ready task is completed.
  const { activeStepIndex, steps } = getState().tripWorkflow.activeWorkflow!.progress!
  const step = steps[activeStepIndex ?? -1]
  if (!step) await dispatch(endTrip())
  else if (step.type === 'drive') await dispatch(autoArriveAtDestination())
  else await dispatch(completeTask(step.readyTaskIds[0]))
}

test.each([1, 2, 3, 4, 5, 6])(
  'the next trip can start and no form is lost, whenever the office cancels a trip, seed %i',
  async seed => {
    const random = createRandom(seed)
    const first = await startLoggedInPhone()
    const { driver, office, server } = first
    const second = await startPhoneOf(server)
    const codriver_email = 'codriver@korvanta.example'
    await second.dispatch(login({ ...demoDriver, email: codriver_email }))
    await second.dispatch(markUserAsLoggedIn())
    const phones = [first, second]
    // The order matters: the first phone needs a sync to have the trip in its queue, and the
    // second can only see it as active once the first has started it.
    const startNext = async () => {
      const { id } = await office.dispatchTrip({ ...driver, codriver_email })
      await sync(first)
      await first.dispatch(startTrip(first.getState().tripWorkflow.tripQueue[0].id!))
      await sync(second)
      for (const { getState } of phones)
        expect(getState().tripWorkflow.activeWorkflow).toMatchObject({ remoteId: id })
      return id
    }
    const id = await startNext()
    // Drives can't be recorded without a connected device and a vehicle that has a remote ID.
    for (const { dispatch } of phones) {
      dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'eld-1' }), success: true })
      dispatch({ type: SET_VEHICLE, vehicle: new Vehicle({ remoteId: 'truck-1' }) })
    }

    const notes: string[] = []
    // Falls within the 25 steps below, so the trip is canceled in each run.
    const cancelledAt = random.number(0, 24)
    for (let step = 0; step < 25; step++) {
      if (step === cancelledAt) {
        await office.cancelTrip({ id })
        const code = random.pick(['InsufficientPermissions', 'InvalidRequest', 'ValidationError'])
        // Refuses only requests that mention the canceled trip, so the events of the next trip
        // still get through.
        refuse(server, 'save_trip_workflow_events', code, variables =>
          JSON.stringify(variables).includes(`"${id}"`),
        )
      }
      const phone = random.pick(phones)
      const action = random.pick(['switch', 'sync', 'report', 'go on', 'go on', 'go on'])
      if (action === 'switch') phone.network.isOff = !phone.network.isOff
      // A sync may fail while the network is off, and the phone has to carry on regardless.
      if (action === 'sync') await sync(phone).catch(() => {})
      // A phone that has learned of the cancellation has no trip to work on, but it can still
      // switch its network and sync.
      if (!isOnTrip(phone.getState().tripWorkflow.activeWorkflow)) continue
      if (action === 'go on') await goOn(phone)
      if (action !== 'report') continue
      // The period keeps "note 1." from being found inside "note 12." in the search at the end.
      const note = `note ${step}.`
      const responses = { note: createResponse('text', note) }
      await phone.dispatch(completeTask('accident', { name: 'Accident', responses }))
      notes.push(note)
    }
    for (const { network } of phones) network.isOff = false
    await sync(second)
    // Also checks that the canceled trip doesn't block the next one on either phone.
    await startNext()

    // A note counts as kept if it is in the canceled trip's events on the server or among a
    // phone's unsent messages, where returned forms go.
    const returned = phones.flatMap(phone => phone.getState().messages.unsentMessages)
    const kept = JSON.stringify([server.db.trips.get(id)!.events, returned])
    expect(notes.filter(note => !kept.includes(note))).toEqual([])
  },
  30_000,
)
