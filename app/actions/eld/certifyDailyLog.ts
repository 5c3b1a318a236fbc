import { updateDailyLogs, uploadLogs, type VehicleChoice } from 'app/actions/dailyLog'
import { EventRecordOrigin, EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import { ELDEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'

/** The event code of a certification has only one digit. */
const maxCertificationNo = 9

/** Records the driver's signature, which certifies that the day's log is true and complete. */
export const certifyDailyLog = (
  date: string,
  signatureData: string,
  { vehicleType, vehicle }: VehicleChoice,
): AsyncAction =>
  updateDailyLogs(updater => {
    const { eldEvents } = updater.getOrCreateDailyLogForDate(date)
    const earlier = eldEvents.filter(event => event.eventType === EventType.DriverCertification)
    updater.addEldEvent(
      date,
      new ELDEvents.DriverCertification({
        eventCode: Math.min(earlier.length + 1, maxCertificationNo),
        eventDateTime: Temporal.Now.instant(),
        eventRecordStatus: EventRecordStatus.Active,
        eventRecordOrigin: EventRecordOrigin.DriverEdit,
        vehicleInstanceId: updater.getOrCreateVehicleInstanceId(date, vehicleType, vehicle, false),
        signatureData,
      }),
    )
    updater.addSuccessAction(uploadLogs())
  })
