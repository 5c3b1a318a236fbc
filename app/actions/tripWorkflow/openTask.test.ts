/*
 * Checks what openTask leaves behind when a task can't start. A task that the phone can't show is
 * skipped, with the reason in an unsent event, while a missing truck leaves the trip's events
 * untouched. Each case opens its own simulated trip.
 */
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { openTrip } from 'simulation/testing/openTrip'
import { expect, test } from 'vitest'
import { openTask } from '.'

const { Config1 } = testTripWorkflowConfigs

const showing = (element: string) => ({
  properties: {
    name: 'a',
    template: `<Form title="A" totalPages="1"><Page pageNumber="1">${element}</Page></Form>`,
  },
})

// The first two rows fail at the type check in createActiveForm, the last two in the form's
// template.
test.each([
  [{ type: 'stamp' }, 'unsupported task type=stamp'],
  [{ type: null }, 'unsupported task type=null'],
  [showing('<Stamp name="a"/>'), 'unsupported element type=Stamp'],
  [showing('<TextInput name="a">'), 'Opening and ending tag mismatch'],
])("the office can read why a phone can't show a task with %j", async (values, reason) => {
  const task = Config1.findTask('task-4')!.clone({ atWaypointIds: [], ...values })
  const trip = await openTrip({ config: Config1.clone({ tasks: [task] }) })
  const { dispatch, getState, getTrip, getUnsent } = trip
  await expect(dispatch(openTask(task))).rejects.toThrow("Please tell your carrier's office.")
  expect(getTrip().progress!.readyDriveStepIndex).toBe(1)
  const properties = { reason: expect.stringContaining(`[system-message] ${reason}`) }
  expect(getUnsent()).toMatchObject([{ type: 'TASK_SKIPPED', taskId: task.id, properties }])
  expect(getState().tripWorkflow.activeTaskId).toBeNull()
})

// The vehicle check comes before the form is built, so its error isn't an UnusableTaskError and
// openTask only rethrows it.
test("a task that requires an unknown truck isn't skipped", async () => {
  const { dispatch, getUnsent } = await openTrip()
  await expect(dispatch(openTask(Config1.findTask('task-2')!))).rejects.toThrow('requires vehicle')
  expect(getUnsent()).toEqual([])
})
