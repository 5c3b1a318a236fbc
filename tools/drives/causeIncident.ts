/*
 * Carries out one planned incident on the phone and its module, and lets the incident's seconds
 * pass where the case needs them. Callers must go on with the returned phone, because killedPhone
 * ends the old one and starts another on a copy of its files.
 */
import { addEldEvent } from 'app/actions/dailyLog'
import { getCurrentStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn, markUserAsLoggedOut } from 'app/actions/profile'
import { EventCode, EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import { ELDEvents } from 'app/models/ModelRegistry'
import { demoDriver } from 'simulation/backend/seed'
import { copyDataFolder } from 'simulation/testing/application'
import { advanceTime } from 'simulation/testing/clock'
import { startAgain, type startInTruck } from 'simulation/testing/startInTruck'
import type { Incident } from './planDrive'

export type Phone = Awaited<ReturnType<typeof startInTruck | typeof startAgain>>

/** Lets the incident happen. Returns the phone that the driver has from then on. */
export async function causeIncident(phone: Phone, { kind, seconds }: Incident): Promise<Phone> {
  const { dispatch, getState, module } = phone
  switch (kind) {
    case 'lostLink':
      module.loseLink(1000 * seconds)
      return phone
    case 'lostLinkAndStatus':
      module.loseLink(1000 * seconds)
      // This is half of the outage: with 60 seconds, the status is chosen after 30, while the link
      // is still lost.
      await advanceTime({ milliseconds: 500 * seconds })
      // The phone may not have noticed the lost connection yet.
      if (!getState().device.connectedTo) await phone.choose('on duty')
      return phone
    case 'killedPhone': {
      // Copied before the phone ends, so the next one doesn't see anything written while ending.
      const folder = copyDataFolder(phone.folder)
      await phone.end()
      await advanceTime({ seconds })
      return startAgain({ folder }, module)
    }
    case 'logOut':
      await dispatch(markUserAsLoggedOut())
      await advanceTime({ seconds })
      await dispatch(login(demoDriver))
      await dispatch(markUserAsLoggedIn())
      return phone
    case 'typedDriving':
      // A vehicle that isn't known yet doesn't count as standing, so nothing is typed then.
      if (getState().vehicle?.isInMotion === false) await typeDriving(phone)
      return phone
    default:
      // The truck may have left while the phone was off.
      if (getState().vehicle?.isInMotion !== false) return phone
      // The remaining kinds are themselves the statuses to choose.
      await phone.choose(kind)
      await advanceTime({ seconds })
      // The next start of the engine may have ended the special use.
      if (getCurrentStatus(getState()).useType !== EventCode.UseTypeChange.Normal)
        await phone.choose('on duty')
      return phone
  }
}

/**
 * The origin DriverEdit matters: compareDrive doesn't accept such driving as recorded, and lets it
 * excuse missing seconds only during a lost connection.
 */
const typeDriving = ({ dispatch, getState }: Phone) =>
  dispatch(
    addEldEvent(
      new ELDEvents.DutyStatusChange({
        eventCode: EventCode.DutyStatusChange.Driving,
        eventDateTime: getLogNow(getState()),
        eventRecordOrigin: EventRecordOrigin.DriverEdit,
        locationDescription: 'Depot',
      }),
      getState().dailyLogs.today!.date,
    ),
  )
