import { setTimeout as sleep } from 'node:timers/promises'
import { fcmMessageReceived } from 'app/actions/app'
import { END_CONNECT } from 'app/actions/device/types'
import { findNextMessage, sendMessage } from 'app/actions/messaging'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import {
  cancelActiveTask,
  completeTask,
  completeTripConfigTask,
  openTask,
} from 'app/actions/tripWorkflow'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { beginNewDVIR } from 'app/actions/vehicleInspection'
import { describeError } from 'app/core/errors'
import { createResponse } from 'app/models/forms/ActiveForm'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { Device, FcmMessage, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { listIssueTasks } from 'app/models/tripWorkflow/issueTasks'
import { files } from 'app/platform/files'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import type { BackendServer } from 'simulation/backend/BackendServer'
import type { Notice } from 'simulation/backend/Call'
import { demoDriver } from 'simulation/backend/seed'
import { copyDataFolder } from 'simulation/testing/application'
import { openInspections } from 'simulation/testing/inspections'
import { startPhoneOf } from 'simulation/testing/office'
import { fileReceipt } from 'simulation/testing/papers'
import type { Random } from 'simulation/testing/random'
import { makeFast } from 'simulation/testing/startInTruck'
import { type Button, listButtons } from './listButtons'

type Phone = Awaited<ReturnType<typeof startPhoneOf>>

const { DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS } = SyncResources
const paperwork = [SyncResources.UPLOAD_DOCUMENTS, SyncResources.UPLOAD_DVIRS]

/** A driver in a truck who does one thing after another on the trip screen. */
export class TripDriver {
  /** The driver's texts that the phone has saved. Photos of forms and receipts show the same text. */
  readonly written = {
    forms: [] as string[],
    receipts: [] as string[],
    inspections: [] as string[],
    messages: [] as string[],
  }
  private phone!: Phone
  private isWaiting = false
  private textCount = 0
  /** Increases with each restart, because work from before a restart doesn't count. */
  private startCount = 0

  constructor(
    readonly email: string,
    private readonly server: BackendServer,
    private readonly note: (text: string) => void,
  ) {
    server.addListener('notice', ({ data, installId }: Notice) => {
      const { installId: own } = this.phone?.getState().app.appInstall ?? {}
      if (installId !== own || this.phone.network.isOff) return
      this.phone.dispatch(fcmMessageReceived(new FcmMessage({ data: { ...data } })))
    })
  }

  get network() {
    return this.phone.network
  }
  get state() {
    return this.phone.getState()
  }

  /** True if there is a trip, but neither an open form nor a button to press. */
  get isStuck() {
    const { activeTaskId, tripQueue } = this.state.tripWorkflow
    const hasTrip = getActiveTrip(this.state) !== null || tripQueue.length > 0
    return hasTrip && activeTaskId === null && listButtons(this.state).length === 0
  }

  /** True if no earlier trip prevents the next one from starting. */
  get isFree() {
    const { activeWorkflow } = this.state.tripWorkflow
    return !activeWorkflow || activeWorkflow.isDefault
  }

  get hasUnsentWork() {
    const { sync, tripWorkflow } = this.state
    const { activeWorkflow, defaultWorkflow } = tripWorkflow
    const resources = [...sync.resources, ...sync.lazyResources, ...sync.failedResources]
    return (
      [activeWorkflow, defaultWorkflow].some(workflow => workflow?.hasUnsentEvents) ||
      paperwork.some(resource => resources.includes(resource)) ||
      findNextMessage(this.state) !== null
    )
  }

  async start() {
    await this.startPhone()
    await this.phone.dispatch(login({ ...demoDriver, email: this.email }))
    await this.phone.dispatch(markUserAsLoggedIn())
    this.getIn()
  }

  /** Restarts the phone. If it suddenly loses power, work in progress is lost. */
  async restart({ isSudden }: { isSudden: boolean }) {
    const { folder, network } = this.phone
    this.startCount++
    const kept = isSudden ? copyDataFolder(folder) : folder
    await this.phone.end()
    await this.startPhone(kept, network.isOff)
    this.getIn()
  }

  sync() {
    return this.phone.dispatch(
      forceSync([DOWNLOAD_TRIP_WORKFLOWS, UPLOAD_TRIP_WORKFLOW_EVENTS, ...paperwork]),
    )
  }

  /** Does one thing, unless the previous one still covers the screen. Failures are only noted. */
  async doSomething(random: Random) {
    if (this.isWaiting) return
    const { startCount } = this
    this.isWaiting = true
    try {
      await this.choose(random)
    } catch (error) {
      this.note(`${this.email} hears: ${describeError(error)}`)
    } finally {
      if (startCount === this.startCount) this.isWaiting = false
    }
  }

  /** Does the next thing on the trip. Returns false if there is nothing to press. */
  async goOn() {
    if (this.state.tripWorkflow.activeTaskId !== null) {
      await this.fillIn()
      return true
    }
    const [button] = listButtons(this.state)
    const { localEventHash } = this.state.tripWorkflow.activeWorkflow ?? {}
    try {
      if (button) await this.press(button)
    } catch (error) {
      // If the phone can't show a task, the driver gets an error, too, but the task is recorded.
      if (localEventHash === this.state.tripWorkflow.activeWorkflow?.localEventHash) throw error
    }
    return button !== undefined
  }

  private async choose(random: Random) {
    const { activeTaskId, activeWorkflow } = this.state.tripWorkflow
    if (activeTaskId !== null && random.number(0, 5) === 0) {
      await this.phone.dispatch(cancelActiveTask())
    } else if (activeTaskId !== null) {
      await this.fillIn()
    } else if (random.number(0, 4) === 0) {
      await this.write(random.pick(['receipts', 'inspections', 'messages'] as const))
    } else if (activeWorkflow && random.number(0, 3) === 0) {
      const form = random.pick(listIssueTasks(activeWorkflow))
      if (form) await this.press({ name: `FORM ${form.title}`, action: () => openTask(form) })
    } else {
      const button = random.pick(listButtons(this.state))
      if (button) await this.press(button)
    }
  }

  private async press({ name, action }: Button) {
    this.note(`${this.email} presses ${name}`)
    await this.phone.dispatch(action())
  }

  /** Submits the open form, inspection or trip configuration. */
  private async fillIn() {
    const { startCount, state } = this
    const { activeForm, activeTaskId: taskId } = state.tripWorkflow
    const text = `Note ${this.email} ${++this.textCount}.`
    const path = `${files.temporary}/${crypto.randomUUID()}.jpg`
    await files.write(path, text)
    const responses = {
      note: createResponse('text', text),
      ...(activeForm?.form && { photo: createResponse('file', new PickedPhoto(path)) }),
    }
    const submission = { name: 'Form', responses }
    const complete = activeForm?.tripConfig ? completeTripConfigTask : completeTask
    this.note(`${this.email} fills in ${taskId}: ${text}`)
    await this.phone.dispatch(complete(taskId!, submission))
    // Other tasks end up in the log and in inspections.
    if (activeForm?.form && startCount === this.startCount) this.written.forms.push(text)
  }

  private async write(kind: 'receipts' | 'inspections' | 'messages') {
    const { phone, startCount } = this
    const text = `Note ${this.email} ${++this.textCount}.`
    this.note(`${this.email} writes ${kind}: ${text}`)
    // If a driver creates two inspections in the same millisecond, the backend treats the second one
    // as a repeated upload. The same applies to receipts. Only tests are that fast.
    await sleep(2)
    if (kind === 'receipts') await phone.dispatch(fileReceipt(text))
    if (kind === 'messages') await phone.dispatch(sendMessage(null, { text }))
    if (kind === 'inspections') {
      const { begin, finish } = openInspections(phone)
      phone.dispatch(beginNewDVIR())
      // The backend doesn't know this truck yet.
      await begin(new Vehicle({ vin: '-1FUJA6CK14LM94383', cmvPowerUnitNumber: 'PL-900' }))
      await finish(text)
    }
    if (startCount === this.startCount) this.written[kind].push(text)
  }

  private async startPhone(folder?: string, isOff = false) {
    this.phone = await startPhoneOf(this.server, folder, { isOff })
    await makeFast(this.phone)
    this.isWaiting = false
  }

  private getIn() {
    const { dispatch } = this.phone
    dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'eld-1' }), success: true })
    dispatch({ type: SET_VEHICLE, vehicle: new Vehicle({ remoteId: 'truck-1' }) })
  }
}
