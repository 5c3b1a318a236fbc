/*
 * Checks what remains of a task after it ends: the recorded answers, the message to the
 * dispatcher, and the stop and trip that the event belongs to. The tests run the real actions on a
 * simulated trip and read the result through the trip's latest local event. Only messaging is
 * mocked, so its calls can be counted.
 */
import { SET_CARRIER } from 'app/actions/profile/types'
import { driverActions } from 'simulation/testing/driverActions'
import { openTrip } from 'simulation/testing/openTrip'
import { expect, test, vi } from 'vitest'
import { cancelActiveTask, completeTask, startTask, updateActiveTripWorkflow } from '.'

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be hoisted as well to exist
 * when the factory runs. It returns a thunk because the result is dispatched.
 */
const sendMessage = vi.hoisted(() => vi.fn(() => async () => {}))
vi.mock('app/actions/messaging', () => ({ sendMessage }))

test.each([
  ['waits', false],
  ['cancels too late', true],
])('answers are recorded and the dispatcher is notified if the driver %s', async (_, cancels) => {
  // Both cases share the mock, so calls from the previous one must not count.
  sendMessage.mockClear()
  const { dispatch, getState, getTrip } = await openTrip({ remoteId: 'trip-1' })
  const complete = async () => {
    await dispatch(startTask('report-weight'))
    const timestamp = Temporal.Instant.from('2024-01-15T14:00Z')
    const fee = { type: 'int', value: 12, defaultValue: null, timestamp, pristine: false }
    const completion = dispatch(
      completeTask('report-weight', { name: 'Weight', responses: { fee } }),
    )
    // By now completeTask has read the open form from the state, so closing the task no longer
    // affects the record.
    if (cancels) await dispatch(cancelActiveTask())
    await completion
    expect(getState().tripWorkflow.activeTaskId).toBeNull()
    return getTrip().state!.events.get(getTrip().localEventHash!)!
  }
  expect((await complete()).properties).toEqual({
    name: 'Weight',
    responses: [
      {
        type: 'int',
        name: 'fee',
        value: 12,
        default_value: null,
        created_at: '2024-01-15T14:00:00.000Z',
        pristine: false,
      },
    ],
  })
  // The form has been recorded, but the carrier gets the messaging flag only below.
  expect(sendMessage).not.toHaveBeenCalled()

  const carrier = getState().carrier!.clone({ featureFlags: ['twilio_driver_support_channel'] })
  dispatch({ type: SET_CARRIER, carrier })
  const { hash } = await complete()
  // The text has the title of the opened task, "Report Weight", and not the submitted name
  // "Weight".
  expect(sendMessage).toHaveBeenCalledExactlyOnceWith(null, {
    text: 'Form "Report Weight" has been completed.',
    attributes: {
      workflow_id: 'trip-1',
      workflow_event_hash: hash,
      workflow_event_type: 'TASK_COMPLETED',
    },
  })
})

test('a form belongs to the stop where it was opened, even if the co-driver drives on', async () => {
  const { dispatch, getState, getTrip, record } = await openTrip()
  const { Departed, ...others } = driverActions
  const names = Object.keys(others) as (keyof typeof others)[]
  // Actions are replayed in the order of their keys: those at 1 to 4 lead to the stop, and those
  // at 5 to 7 follow while the form is open.
  for (const name of names.slice(1, 5)) await record(name, others[name])
  await dispatch(startTask('task-4'))
  // The driver is asked about times outside this stop's arrival window.
  expect(getState().tripWorkflow.activeForm!.waypoint).toMatchObject({ id: 'wp-1' })
  for (const name of names.slice(5, 8)) await record(name, others[name])
  await dispatch(completeTask('task-4'))
  expect(getTrip().state!.events.get(getTrip().localEventHash!)!.waypointId).toBe('wp-1')
})

test.each([
  ['on another trip', false],
  ['without a trip', true],
])("a form that was opened %s isn't recorded on the next trip", async (_, isDefault) => {
  const { dispatch, getState, getTrip, saveTrip } = await openTrip({ isDefault })
  await dispatch(startTask('report-weight'))
  const next = await saveTrip({ remoteId: 'trip-2', status: 'ACTIVE' })
  await dispatch(
    updateActiveTripWorkflow(updater => {
      // Replaces the active trip while the form is still open, so the form's origin no longer
      // matches it.
      updater.workflow = next
    }),
  )
  await dispatch(completeTask('report-weight', { name: 'Weight', responses: {} }))
  const { activeTaskId, defaultWorkflow } = getState().tripWorkflow
  expect(activeTaskId).toBeNull()
  expect(getTrip()).toMatchObject({ remoteId: 'trip-2', localEventHash: null })
  // Without a trip, the form was opened on the default workflow, which takes the event. In the
  // other case there is no default workflow.
  expect(defaultWorkflow?.unsentEvents.length).toBe(isDefault ? 1 : undefined)
})
