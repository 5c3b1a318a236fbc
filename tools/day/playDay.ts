import { editHeaderFields, findVehicle } from 'app/actions/dailyLog'
import {
  disconnect,
  finishManagementMode,
  removeAutoConnectDevice,
  startManagementMode,
} from 'app/actions/device'
import {
  generateReports,
  generateTextReports,
  transferReportsToFMCSA,
} from 'app/actions/dotInspection'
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
import { DVIRDefect } from 'app/models/inspection/DVIRParts'
import { connectModule } from 'simulation/testing/connectModule'
import { openInspections, signature } from 'simulation/testing/inspections'
import { fileReceipt } from 'simulation/testing/papers'
import type { DriversPhone } from './DriversPhone'
import type { Day } from './openDay'
import type { Times } from './planDay'

/** What the drivers have done, each time with a text of its own. */
export interface Doings {
  notes: string[]
  messages: string[]
  receipts: string[]
  inspections: string[]
  tripId: string
}

/** What becomes of the trip. */
export const tripSteps = [
  'TRIP_STARTED',
  'TASK_COMPLETED task-1',
  'TASK_COMPLETED task-2',
  'ROUTE_STARTED',
  'ROUTE_COMPLETED wp-1',
  'TASK_COMPLETED report-weight wp-1',
  'TASK_COMPLETED task-4 wp-1',
  'TASK_COMPLETED task-5 wp-1',
  'ROUTE_STARTED wp-1',
  'ROUTE_COMPLETED wp-2',
  'TASK_COMPLETED task-7 wp-2',
  'TRIP_COMPLETED',
]

const offDuty = { dutyStatus: 1, useType: 0 }
const sleeper = { dutyStatus: 2, useType: 0 }
const onDuty = { dutyStatus: 4, useType: 0 }

/** Two drivers and a truck from before dawn to the next morning. */
export async function playDay(day: Day, times: Times) {
  const { coDriver, driver, module, office, passTo } = day
  const doings: Doings = {
    notes: [],
    messages: [],
    receipts: [],
    inspections: [],
    tripId: '',
  }

  const choose = async (phone: DriversPhone, status: typeof onDuty, note: string) => {
    await phone.act(recordStatus(status, note, 'Depot'))
    doings.notes.push(note)
  }
  const write = async (phone: DriversPhone, text: string) => {
    await phone.act(sendMessage(null, { text }))
    doings.messages.push(text)
  }
  const photograph = async (phone: DriversPhone, note: string) => {
    await phone.act(fileReceipt(note))
    doings.receipts.push(note)
  }
  const inspect = async (phone: DriversPhone, note: string) => {
    await phone.do(async ({ dispatch, getState }) => {
      const { begin, finish } = openInspections({ dispatch, getState })
      dispatch(beginNewDVIR())
      await begin(getState().vehicle!)
      dispatch(updateDefectInWorkingDVIR(new DVIRDefect({ unit: 'Horns', notes: note })))
      await finish(note)
    })
    doings.inspections.push(note)
  }

  await driver.start()
  await coDriver.start()
  await driver.logIn()
  await coDriver.logIn()
  await driver.do(({ services }) => connectModule(services))
  for (const phone of [driver, coDriver]) {
    const { date } = phone.getState().dailyLogs.today!
    await phone.act(editHeaderFields(date, { shippingInfo: 'BOL 40117', trailerInfo: '53-118' }))
  }
  await choose(driver, onDuty, 'Early start')
  await inspect(driver, 'Before the trip')

  const { id } = await office.dispatchTrip({
    driver_email: driver.email,
    codriver_email: coDriver.email,
  })
  doings.tripId = id
  await passTo(times.dawn + 10)
  const [trip] = driver.getState().tripWorkflow.tripQueue
  await driver.act(startTrip(trip!.id!))
  for (const task of ['task-1', 'task-2']) await driver.act(completeTask(task))
  await driver.act(startDriving())
  await office.writeMessage({ driver_email: driver.email, text: 'Dock 4 is open' })

  await passTo(times.pickup + 1)
  await driver.act(arriveAtDestination())
  await write(driver, 'At gate 17 of Bluestem')
  await passTo(times.pickup + 6)
  await coDriver.act(completeTask('report-weight'))
  for (const task of ['task-4', 'task-5']) await driver.act(completeTask(task))
  await driver.act(startDriving())

  await passTo(times.dropoff + 1)
  await driver.act(arriveAtDestination())
  await driver.act(completeTask('task-7'))
  await passTo(times.dropoff + 6)
  await driver.act(endTrip())
  await write(driver, 'Nothing left for Cold Creek')

  await passTo(times.morning + 10)
  module.loseLink(3 * 60_000)
  await passTo(times.morning + 20)
  driver.network.isOff = true

  await passTo(times.break + 1)
  await choose(driver, offDuty, 'Breakfast')
  await photograph(driver, 'Diesel in Cameron')
  await write(driver, 'No network here')
  await office.writeMessage({ driver_email: driver.email, text: 'Where are you?' })
  await passTo(times.afternoon - 5)
  driver.network.isOff = false
  await choose(driver, onDuty, 'Tires looked at')

  await passTo(times.change + 2)
  const { connectedTo } = driver.getState().device
  await driver.do(async ({ dispatch }) => dispatch(startManagementMode()))
  await driver.act(disconnect(connectedTo!))
  await driver.act(removeAutoConnectDevice(connectedTo!))
  await driver.act(finishManagementMode())
  await choose(driver, sleeper, 'Good night')
  await coDriver.do(({ services }) => connectModule(services))
  await choose(coDriver, onDuty, 'My turn')
  await inspect(coDriver, 'After the change')

  await passTo(times.parked + 2)
  await choose(coDriver, offDuty, 'Supper')
  await photograph(coDriver, 'Diesel in Osceola')
  await passTo(times.parked + 10)
  for (const phone of [driver, coDriver]) await phone.switchOff()
  await passTo(times.night - 10)
  for (const phone of [driver, coDriver]) await phone.start()
  await passTo(times.night - 5)
  await choose(coDriver, onDuty, 'Over midnight')

  await passTo(times.end + 5)
  for (const phone of [driver, coDriver]) {
    const reported = phone.getState().dailyLogs.today!.date
    await phone.do(async ({ dispatch }) => dispatch(addWizard('dotInspection')))
    await phone.act(generateReports({ today: reported, numberOfDays: 7, comment: 'window' }))
    await phone.act(generateTextReports())
    await phone.act(transferReportsToFMCSA('email'))
  }
  for (const phone of [driver, coDriver]) {
    await phone.do(async ({ dispatch, getState }) => {
      const [yesterday] = getState().dailyLogs.all.slice(-2)
      const choice = findVehicle(getState())
      await dispatch(certifyDailyLog(yesterday!.date, signature.signatureData, choice))
    })
  }
  await choose(coDriver, offDuty, 'Done')
  return doings
}
