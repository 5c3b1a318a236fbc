import { type CurrentStatus, getCurrentStatus } from 'app/actions/eld'
import { EventCode } from 'app/models/log/eldEventCodes'
import { useAppSelector } from 'app/ui/hooks/store'
import { useState } from 'react'
import { shallowEqual } from 'react-redux'

const { Driving, OnDuty } = EventCode.DutyStatusChange

/** A truck that is still driving this long after the driver's choice isn't just being parked. */
const maxParkingMs = 10 * 60_000

/**
 * Holds the status that the driver has chosen but not recorded yet. It is replaced if the drive
 * continues or another status is recorded. Only the end of a drive doesn't replace it, because many
 * drivers choose OFF DUTY before they turn off the engine.
 */
export function useStatusChoice() {
  const recorded = useAppSelector(getCurrentStatus, shallowEqual)
  const [choice, setChoice] = useState({ recorded, status: recorded, timeMs: 0, isRefused: false })
  const choose = (status: CurrentStatus) =>
    setChoice({ recorded, status, timeMs: Date.now(), isRefused: false })
  const continuesDriving = useAppSelector(
    ({ vehicle }) =>
      recorded.dutyStatus === Driving &&
      vehicle?.isInMotion &&
      Date.now() - choice.timeMs > maxParkingMs,
  )

  if (choice.recorded !== recorded || continuesDriving) {
    const hasDriveEnded = choice.recorded.dutyStatus === Driving && recorded.dutyStatus === OnDuty
    const isChosen = choice.status !== choice.recorded
    if (isChosen && hasDriveEnded) setChoice({ ...choice, recorded })
    else choose(recorded)
  }

  const refuse = () => setChoice(current => ({ ...current, isRefused: true }))
  return { status: choice.status, recorded, isRefused: choice.isRefused, choose, refuse }
}
