import { type CurrentStatus, getCurrentStatus } from 'app/actions/eld'
import { EventCode } from 'app/models/log/eldEventCodes'
import { useAppSelector } from 'app/ui/hooks/store'
import { useState } from 'react'
import { shallowEqual } from 'react-redux'

const { Driving, OnDuty } = EventCode.DutyStatusChange

/**
 * Holds the status that the driver has chosen but not recorded yet. It is replaced if the truck
 * drives off or another status is recorded. Only the end of a drive doesn't replace it, because
 * many drivers choose OFF DUTY before they turn off the engine.
 */
export function useStatusChoice() {
  const recorded = useAppSelector(getCurrentStatus, shallowEqual)
  const isMoving = useAppSelector(state => state.vehicle?.isInMotion ?? false)
  const [choice, setChoice] = useState({ recorded, isMoving, status: recorded, isRefused: false })
  const choose = (status: CurrentStatus) =>
    setChoice({ recorded, isMoving, status, isRefused: false })

  if (choice.recorded !== recorded || choice.isMoving !== isMoving) {
    const hasDriveEnded = choice.recorded.dutyStatus === Driving && recorded.dutyStatus === OnDuty
    const isReplaced = choice.recorded !== recorded && !hasDriveEnded
    const hasDrivenOff = isMoving && !choice.isMoving
    const isChosen = choice.status !== choice.recorded
    if (isReplaced || hasDrivenOff || !isChosen) choose(recorded)
    else setChoice({ ...choice, recorded, isMoving })
  }

  const refuse = () => setChoice(current => ({ ...current, isRefused: true }))
  return { status: choice.status, recorded, isRefused: choice.isRefused, choose, refuse }
}
