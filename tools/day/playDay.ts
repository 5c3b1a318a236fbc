/*
 * Performs the drivers' side of the day at fixed offsets from the planned stretches, while the
 * truck follows its legs on its own. The first driver works through the trip and later hands the
 * module to the co-driver, who drives past midnight before both sign and log out. Actions go
 * through insist, which lets time pass after a failure, so planned repairs can happen before the
 * next attempt. What the drivers entered is collected in driverActions and returned for comparison
 * with the records.
 */
import { editHeaderFields, findVehicle } from 'app/actions/dailyLog'
import {
  disconnectIfConnected,
  finishManagementMode,
  removeAutoConnectDevice,
  startManagementMode,
} from 'app/actions/device'
import { transferReportsToFMCSA } from 'app/actions/dotInspection'
import { certifyDailyLog, recordStatus } from 'app/actions/eld'
import { sendMessage } from 'app/actions/messaging'
import {
  arriveAtDestination,
  completeTask,
  endTrip,
  startDriving,
  startTrip,
} from 'app/actions/tripWorkflow'
import { beginNewDVIR, updateDefectInWorkingDVIR } from 'app/actions/vehicleInspection'
import { addWizard } from 'app/actions/wizard'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import type { DailyLog } from 'app/models/ModelRegistry'
import { DVIRDefect } from 'app/models/vehicleInspection/DVIRParts'
import type { AsyncAction } from 'app/types'
import { connectModule } from 'simulation/testing/connectModule'
import { openInspections, signature } from 'simulation/testing/inspections'
import { fileReceipt } from 'simulation/testing/papers'
import type { DriverActions } from './compareRecords'
import type { DriversPhone } from './DriversPhone'
import type { Day } from './openDay'
import type { Times } from './planDay'

/** The events that the trip consists of at the end. */
export const tripSteps = [
  'TRIP_STARTED',
  'TASK_COMPLETED task-1',
  'TASK_COMPLETED task-2',
  'ROUTE_STARTED',
  'ROUTE_COMPLETED',
  'TASK_COMPLETED report-weight',
  'TASK_COMPLETED task-4',
  'TASK_COMPLETED task-5',
  'ROUTE_STARTED',
  'ROUTE_COMPLETED',
  'TASK_COMPLETED task-7',
  'TRIP_COMPLETED',
]

const offDuty = { dutyStatus: 1, useType: 0 }
const sleeper = { dutyStatus: 2, useType: 0 }
const onDuty = { dutyStatus: 4, useType: 0 }

/** Plays a day of two drivers and a truck, from before dawn until the next morning. */
export async function playDay(day: Day, times: Times) {
  const { coDriver, driver, module, office, advanceTimeTo } = day
  const driverActions: DriverActions & { wasGuided: boolean } = {
    notes: [],
    messages: [],
    receipts: [],
    inspections: [],
    tripId: '',
    /** True if the map guided the driver to the first stop. */
    wasGuided: false,
  }

  /** Retries until the action works, as drivers do. */
  const insist = async <T>(phone: DriversPhone, action: () => Promise<T>): Promise<T> => {
    // The wait uses advanceTimeTo, which also runs the incidents that fall due. The 300th failure
    // is thrown, after 299 waits of a minute, so a lasting fault ends the day instead of looping
    // forever.
    for (let attempt = 1; ; attempt++) {
      try {
        // Needed before each attempt, because a mishap may have switched the phone off in the
        // meantime.
        await phone.recover()
        return await action()
      } catch (error) {
        day.note(`${phone.email} has to try again: ${describeError(error)}`)
        if (attempt === 300) throw error
        await advanceTimeTo(day.getMinute() + 1)
      }
    }
  }
  const act = <T>(phone: DriversPhone, action: AsyncAction<T>) =>
    insist(phone, () => phone.act(action))
  // The text is added only after the action has succeeded, and once however many attempts it took.
  // The helpers below keep their lists in the same way.
  const choose = async (phone: DriversPhone, status: typeof onDuty, note: string) => {
    await act(phone, recordStatus(status, note, 'Depot'))
    driverActions.notes.push(note)
  }
  const write = async (phone: DriversPhone, text: string) => {
    await act(phone, sendMessage(null, { text }))
    driverActions.messages.push(text)
  }
  const photograph = async (phone: DriversPhone, note: string) => {
    await act(phone, fileReceipt(note))
    driverActions.receipts.push(note)
  }
  const connect = (phone: DriversPhone) =>
    insist(phone, () => phone.do(({ services }) => connectModule(services)))
  const inspect = async (phone: DriversPhone, note: string) => {
    // The whole inspection is one action for insist, so a failure at any point starts again with a
    // new DVIR.
    await insist(phone, () =>
      phone.do(async ({ dispatch, getState }) => {
        const { begin, finish } = openInspections({ dispatch, getState })
        dispatch(beginNewDVIR())
        await begin(getState().vehicle!)
        dispatch(updateDefectInWorkingDVIR(new DVIRDefect({ unit: 'Horns', notes: note })))
        await finish(note)
      }),
    )
    driverActions.inspections.push(note)
  }

  await driver.start()
  await coDriver.start()
  await driver.logIn()
  await coDriver.logIn()
  await connect(driver)
  for (const phone of [driver, coDriver]) {
    // Read once, outside the retries, so that each attempt edits the same log.
    const { date } = phone.getState().dailyLogs.today!
    await act(phone, editHeaderFields(date, { shippingInfo: 'BOL 40117', trailerInfo: '53-118' }))
  }
  await choose(driver, onDuty, 'Early start')
  await inspect(driver, 'Before the trip')

  const { id } = await office.dispatchTrip({
    driver_email: driver.email,
    codriver_email: coDriver.email,
  })
  driverActions.tripId = id
  await advanceTimeTo(times.dawn + 10)
  await insist(driver, async () => {
    const { activeWorkflow, tripQueue } = driver.getState().tripWorkflow
    // The first attempt may have worked, but its response was lost.
    if (!activeWorkflow) await driver.act(startTrip(tripQueue[0].id!))
  })
  // From here on, the order of tasks and drives has to match tripSteps.
  for (const task of ['task-1', 'task-2']) await act(driver, completeTask(task))
  await act(driver, startDriving())
  await office.writeMessage({ driver_email: driver.email, text: 'Dock 4 is open' })

  await advanceTimeTo(times.toPickup + 2)
  // The drive to the pickup lasts 5 minutes, so the truck is still on its way after 2.
  driverActions.wasGuided = driver.getState().mapping.isNavigating

  await advanceTimeTo(times.pickup + 1)
  await act(driver, arriveAtDestination())
  await write(driver, 'At gate 17 of Bluestem')
  await advanceTimeTo(times.pickup + 6)
  // This step is done on the other phone, but tripSteps still expects it before task-4.
  await act(coDriver, completeTask('report-weight'))
  for (const task of ['task-4', 'task-5']) await act(driver, completeTask(task))
  await act(driver, startDriving())

  await advanceTimeTo(times.dropoff + 1)
  await act(driver, arriveAtDestination())
  await act(driver, completeTask('task-7'))
  await advanceTimeTo(times.dropoff + 6)
  await act(driver, endTrip())
  await write(driver, 'Nothing left for Cold Creek')

  await advanceTimeTo(times.morning + 10)
  // The shortest morning drive is 30 minutes, so the lost link, from minute 10 to 13, and the loss
  // of the network at minute 20 both fall into it.
  module.loseLink(3 * 60_000)
  await advanceTimeTo(times.morning + 20)
  driver.network.isOff = true

  await advanceTimeTo(times.break + 1)
  // The status, the receipt and the message are entered while the network is off, unless the
  // repair of a noNetwork mishap has turned it on early.
  await choose(driver, offDuty, 'Breakfast')
  await photograph(driver, 'Diesel in Cameron')
  await write(driver, 'No network here')
  await office.writeMessage({ driver_email: driver.email, text: 'Where are you?' })
  // The shortest break is 18 minutes, so this is at least 13 minutes into it, and the new status
  // is chosen before the truck leaves.
  await advanceTimeTo(times.afternoon - 5)
  driver.network.isOff = false
  await choose(driver, onDuty, 'Tires looked at')

  await advanceTimeTo(times.change + 2)
  // Both phones use the same module, so the driver's phone lets go of it before the co-driver's
  // connects.
  await insist(driver, () => driver.do(leaveModule))
  await choose(driver, sleeper, 'Good night')
  await connect(coDriver)
  await choose(coDriver, onDuty, 'My turn')
  await inspect(coDriver, 'After the change')

  await advanceTimeTo(times.parked + 2)
  await choose(coDriver, offDuty, 'Supper')
  await photograph(coDriver, 'Diesel in Osceola')
  await advanceTimeTo(times.parked + 10)
  // A mishap may have switched one of them off already.
  for (const phone of [driver, coDriver]) if (phone.isOn) await phone.switchOff()
  await advanceTimeTo(times.night - 10)
  for (const phone of [driver, coDriver]) await phone.recover()
  await advanceTimeTo(times.night - 5)
  // If the truck parks by 23:00, the night drive runs from 1410 to 1460, so it ends 20 minutes
  // into the next day and spans two logs.
  await choose(coDriver, onDuty, 'Over midnight')

  await advanceTimeTo(times.end + 5)
  for (const phone of [driver, coDriver]) {
    await insist(phone, () => phone.do(showOfficer))
    await insist(phone, () => phone.do(signYesterday))
  }
  await choose(coDriver, offDuty, 'Done')
  for (const phone of [driver, coDriver]) await insist(phone, () => phone.logOut())
  return driverActions
}

type Phone = Pick<DriversPhone['app'], 'dispatch' | 'getState'>

async function leaveModule({ dispatch, getState }: Phone) {
  // Read before disconnecting, while the list is untouched. On a repeated attempt the device may
  // already be removed, hence the check below.
  const [saved] = getState().device.autoConnectDevices
  dispatch(startManagementMode())
  await dispatch(disconnectIfConnected())
  if (saved) await dispatch(removeAutoConnectDevice(saved))
  await dispatch(finishManagementMode())
}

async function showOfficer({ dispatch, getState }: Phone) {
  // An earlier attempt may have added the wizard before its transfer failed.
  if (!getState().wizard.dotInspection) dispatch(addWizard('dotInspection'))
  await dispatch(transferReportsToFMCSA({ numberOfDays: 7, comment: 'window', protocol: 'email' }))
}

async function signYesterday({ dispatch, getState }: Phone) {
  // The last two logs are taken as yesterday's and today's. A failed check makes insist try again
  // a minute later.
  const [{ date }, today] = getState().dailyLogs.all.slice(-2) as [DailyLog, DailyLog]
  // If the phone's clock is behind, the day may not be over yet.
  assert(today.date === '2024-01-16', 'the log of the day may still change')
  await dispatch(certifyDailyLog(date, signature.signatureData, findVehicle(getState())))
}
