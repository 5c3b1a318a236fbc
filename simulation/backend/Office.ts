import { assert } from 'app/core/assert'
import { pick } from 'app/core/pick'
import { TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { changeDriver } from './accounts'
import { addChangeRequest } from './changeRequests'
import { ChatDesk } from './chat/ChatDesk'
import { addTrip, type NewTrip, requestPlan, saveTrip } from './dispatchTrips'
import { manager } from './manager'
import type { CarrierRequestRow, DriverRow } from './tables'

/** What the carriers' staff does at the office, for developers and tests. */
export class Office extends ChatDesk {
  getAccounts() {
    return this.call.db.drivers
      .all()
      .map(driver => pick(driver, ['id', 'email', 'created_at', 'first_name', 'last_name']))
  }

  /** Returns the requests of drivers who want to join a carrier, or the invitations of carriers. */
  getCarrierRequests(by: CarrierRequestRow['by']) {
    return this.call.db.carrierRequests
      .filter(request => request.by === by)
      .map(request => pick(request, ['carrier_id', 'driver_email', 'status']))
  }

  /** Invites a driver. The status "DELETE" withdraws the invitation. */
  async inviteDriver({ carrier_id, driver_email, status = 'PENDING' }: CarrierRequestInput) {
    const { db } = this.call
    const invitation = db.carrierRequests.find(
      request =>
        request.by === 'carrier' &&
        request.carrier_id === carrier_id &&
        request.driver_email === driver_email,
    )
    if (status === 'DELETE') {
      if (invitation) db.carrierRequests.delete(invitation.id)
    } else {
      assert(db.carriers.get(carrier_id), `there is no carrier ${carrier_id}`)
      const id = invitation?.id ?? db.createId()
      const request = { id, carrier_id, driver_email, status }
      db.carrierRequests.save({ ...request, by: 'carrier', comment: null })
    }
    await db.save()
  }

  /** Answers a driver who wants to join. "ACCEPTED" makes the driver a member of the carrier. */
  async answerDriver({ carrier_id, driver_email, status }: Required<CarrierRequestInput>) {
    const { db } = this.call
    const request = db.carrierRequests.find(
      row =>
        row.by === 'driver' && row.carrier_id === carrier_id && row.driver_email === driver_email,
    )
    if (!request) return
    db.carrierRequests.save({ ...request, status })
    if (status === 'ACCEPTED') await this.updateDriver({ driver_email, carrier_id })
    await db.save()
  }

  /** Changes settings that only the carrier may change, such as `allow_yard_move`. */
  async updateDriver({ driver_email, ...changes }: { driver_email: string } & Partial<DriverRow>) {
    const driver = this.findDriver(driver_email)
    changeDriver(this.call, driver, changes)
    this.call.notifyDriver(driver, 'Driver')
    await this.call.db.save()
  }

  /** Asks the driver to accept a change of a day's log. */
  async requestChange({ driver_email, date, type, payload, comment = null }: ChangeInput) {
    const { id } = addChangeRequest(this.call, this.findDriver(driver_email), {
      min_date: date,
      type,
      payload,
      requested_by_actor: manager,
      request_comment: comment,
      lock_instance_id: null,
    })
    await this.call.db.save()
    return { id }
  }

  getTrips() {
    const { db } = this.call
    return db.trips.all().map(({ id, status, driver_ids }) => ({
      id,
      status,
      driver_emails: driver_ids.map(driverId => db.drivers.get(driverId)!.email),
    }))
  }

  /** Sends a trip to one or two drivers. Without a payload, it's a trip on a simulated drive. */
  async dispatchTrip({ driver_email, codriver_email, ...trip }: TripInput) {
    const emails = [driver_email, codriver_email].filter(email => email !== undefined)
    const drivers = emails.map(email => this.findDriver(email))
    const { id } = addTrip(this.call, drivers, trip)
    await this.call.db.save()
    return { id }
  }

  /** Requests another plan. Without a payload, it has another fuel stop before the last stop. */
  async changeTrip({ id, payload }: { id: string; payload?: object }) {
    const { requested_config } = requestPlan(this.call, this.findTrip(id), payload)
    await this.call.db.save()
    return pick(requested_config!, ['version'])
  }

  async cancelTrip({ id }: { id: string }) {
    saveTrip(this.call, { ...this.findTrip(id), status: TripWorkflowStatus.Canceled })
    await this.call.db.save()
  }

  /** Notifies the phone that the driver is locked to of a changed resource, such as "DailyLog". */
  async notify({ driver_email, resource }: { driver_email: string; resource: string }) {
    this.call.notifyDriver(this.findDriver(driver_email), resource)
  }

  private findTrip(id: string) {
    const trip = this.call.db.trips.get(id)
    assert(trip, `there is no trip ${id}`)
    return trip
  }
}

interface CarrierRequestInput {
  carrier_id: string
  driver_email: string
  status?: string
}

interface ChangeInput {
  driver_email: string
  date: string
  type: string
  payload: unknown
  comment?: string | null
}

interface TripInput extends NewTrip {
  driver_email: string
  codriver_email?: string
}
