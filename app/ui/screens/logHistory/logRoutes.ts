/*
 * Wires the screens that change a day's log to stack actions, for use by more than one navigator.
 * logExits supplies the callbacks that open these screens from a day, and logRoutes supplies the
 * screens and says where each one leads next. The caller passes its own stack actions, so that
 * pushes and pops happen on the right stack.
 */
import type { StackActions } from 'app/actions/ui/createStackActions'
import type { LogRoutes } from 'app/actions/ui/routes'
import type { IssueType } from 'app/reducers/wizard/reviewLog'
import type { AsyncAction } from 'app/types'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { ChangePastDutyStatus } from 'app/ui/screens/shared/changePastDutyStatus/ChangePastDutyStatus'
import { ApplyDrivingTime } from 'app/ui/screens/shared/eldDriving/ApplyDrivingTime'
import { EditEldDriving } from 'app/ui/screens/shared/eldDriving/EditEldDriving'
import { FindLocation } from 'app/ui/screens/shared/FindLocation'
import { SearchForCoDrivers } from 'app/ui/screens/shared/SearchForCoDrivers'
import { SelectCoDriver } from 'app/ui/screens/shared/SelectCoDriver'
import { sharedRoutes } from 'app/ui/screens/shared/sharedRoutes'
import { SignLog } from 'app/ui/screens/shared/signature/SignLog'
import { ReviewIssues } from './reviewIssues/ReviewIssues'

type LogStack = Pick<StackActions<LogRoutes>, 'push' | 'pop'>

/**
 * Name ties these options to the route names that the caller's popTo accepts.
 */
interface LogRoutesOptions<Name> {
  /** The screen that shows the day. */
  home: Name
  /** The screen to return to after signing. If missing, that's the previous screen. */
  afterSigning?: Name
  /**
   * Passed on as a route parameter to ApplyDrivingTime. logExits takes the same flag separately,
   * so a caller has to give it to both functions.
   */
  forToday?: boolean
}

/**
 * Returns the screens that change a day's log. They are part of two stacks: the one with today's
 * log, and the log history.
 */
export const logRoutes = <Name extends string>(
  { push, pop, popTo }: LogStack & { popTo: (routeName: Name) => AsyncAction },
  { home, afterSigning, forToday }: LogRoutesOptions<Name>,
) => {
  const openVehicleSearch = () => push('SearchForVehicle')
  return {
    ...sharedRoutes({ pop }),
    ReviewIssues: connectScreen(() => ReviewIssues, { onCancel: pop, onFinish: pop }),
    ChangePastDutyStatus: connectScreen(
      () => ChangePastDutyStatus,
      { onCancel: pop, onUpdate: pop, onVehicle: openVehicleSearch },
      ['vehicleSearch'],
    ),
    EditEldDriving: connectScreen(() => EditEldDriving, {
      onCancel: pop,
      onUpdate: pop,
      // Hands on the sequence number it receives, so that the next screen works on the same event.
      onApplyDriving: sequenceNo => push('ApplyDrivingTime', { sequenceNo, forToday }),
    }),
    ApplyDrivingTime: connectScreen(
      () => ApplyDrivingTime,
      {
        onCancel: pop,
        // This screen is opened from EditEldDriving, so a single pop would show the edit screen
        // again. Going to home closes both.
        onApply: () => popTo(home),
        onChangeCoDriver: () => push('SelectCoDriver'),
      },
      ['coDriverInformation'],
    ),
    SelectCoDriver: connectScreen(() => SelectCoDriver, { onCancel: pop, onUpdate: pop }),
    SearchForCoDrivers: connectScreen(() => SearchForCoDrivers, { onBack: pop, onConfirm: pop }),
    FindLocation: connectScreen(() => FindLocation, { onCancel: pop, onSave: pop }),
    SignLog: connectScreen(
      () => SignLog,
      {
        onCancel: pop,
        // In the log history this skips the reviewed day and shows the list. Without afterSigning,
        // a plain pop returns to whichever screen opened SignLog.
        onAgree: () => (afterSigning ? popTo(afterSigning) : pop()),
        onVehicle: openVehicleSearch,
        onSignature: () => push('CreateSignature'),
      },
      ['vehicleSearch', 'signature'],
    ),
  }
}

/** Returns the callbacks that lead from a day's log to other screens. */
export const logExits = ({ push, pop }: LogStack, { forToday }: { forToday?: boolean } = {}) => ({
  onBack: pop,
  onSign: (logDate: string) => push('SignLog', { logDate }),
  // Adding and editing share one screen. A null sequence number means that there is no existing
  // event to change.
  onAdd: () => push('ChangePastDutyStatus', { sequenceNo: null, forToday }),
  onEdit: (sequenceNo: number) => push('ChangePastDutyStatus', { sequenceNo, forToday }),
  onEditEldDriving: (sequenceNo: number) => push('EditEldDriving', { sequenceNo, forToday }),
  // The issue type travels with the route, so the one review screen can serve each kind of issue.
  onReview: (logIssueType: IssueType) => push('ReviewIssues', { logIssueType, forToday }),
})
