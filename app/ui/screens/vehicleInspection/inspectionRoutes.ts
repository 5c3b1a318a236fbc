/*
 * Maps route names to the inspection screens and turns their callbacks into navigation actions of
 * the stack that is passed in. A new inspection goes through setup, previous reports, defects and
 * signature, while editing skips the previous reports. The two stacks differ in their actions, in
 * what follows a new report and in the wizards, which only the `CreateDVIR` route receives.
 */
import type { StackActions } from 'app/actions/ui/createStackActions'
import type { InspectionRoutes } from 'app/actions/ui/routes'
import type { WizardName } from 'app/reducers/wizard'
import type { AsyncAction } from 'app/types'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { sharedRoutes } from 'app/ui/screens/shared/sharedRoutes'
import { AddDefect } from './AddDefect'
import { AddTractorDefects, AddTrailerDefects } from './AddDefects'
import { CheckDefects } from './CheckDefects'
import { MechanicInspectionStart } from './MechanicInspectionStart'
import { MechanicSignDVIR } from './MechanicSignDVIR'
import { ReviewPreviousDVIR } from './ReviewPreviousDVIR'
import { ReviewVehicleDVIRs } from './ReviewVehicleDVIRs'
import { SetupDVIR } from './SetupDVIR'
import { SignDVIR } from './SignDVIR'

/** Returns the screens of an inspection, which are part of two stacks. */
export const inspectionRoutes = (
  { push, pop, popTo, pushOrPop }: StackActions<InspectionRoutes>,
  finishNew: () => AsyncAction,
  wizards: readonly WizardName[] = [],
) => ({
  ...sharedRoutes({ pop }),
  ReviewPreviousDVIR: connectScreen(() => ReviewPreviousDVIR, {
    onBack: pop,
    onEdit: () => push('EditDVIR'),
    // Both ids travel along to the mechanic's screens, since a report may be identified by either
    // of them.
    onMechanic: (DVIRRemoteId, DVIRId) => push('MechanicInspectionStart', { DVIRRemoteId, DVIRId }),
    onFinalSignature: () => push('CreateSignature'),
    onFinish: pop,
  }),
  CreateDVIR: connectScreen(
    () => SetupDVIR,
    {
      onCancel: pop,
      onVehicle: () => push('SearchForVehicle', { forDVIR: true }),
      onContinue: () => push('ReviewVehicleDVIRs'),
    },
    wizards,
  ),
  EditDVIR: connectScreen(() => SetupDVIR, {
    onCancel: pop,
    onVehicle: () => push('SearchForVehicle', { forDVIR: true }),
    // `EditDVIR` uses the same component as `CreateDVIR`, but goes straight to the defects. The
    // list of previous reports only matters to a new inspection.
    onContinue: () => push('CheckDefects'),
  }),
  ReviewVehicleDVIRs: connectScreen(() => ReviewVehicleDVIRs, {
    onBack: pop,
    onContinue: () => push('CheckDefects'),
    onReview: (DVIRRemoteId, DVIRId) =>
      push('ReviewPreviousDVIR', { DVIRRemoteId, DVIRId, fromHistoryScreen: false }),
  }),
  CheckDefects: connectScreen(() => CheckDefects, {
    onCancel: pop,
    onContinue: () => push('SignDVIR'),
    onVehicle: vehicleNumber => push('AddTractorDefects', { vehicleNumber }),
    onTrailer: trailerNumber => push('AddTrailerDefects', { trailerNumber }),
  }),
  AddTractorDefects: connectScreen(() => AddTractorDefects, {
    onBack: pop,
    // Tractor and trailer defects share the `AddDefect` screen. It pops when done, which leads
    // back to whichever list opened it.
    onDefect: defect => push('AddDefect', { defect }),
  }),
  AddTrailerDefects: connectScreen(() => AddTrailerDefects, {
    onBack: pop,
    onDefect: defect => push('AddDefect', { defect }),
  }),
  AddDefect: connectScreen(() => AddDefect, { onBack: pop, onAdd: pop }),
  SignDVIR: connectScreen(() => SignDVIR, {
    onBack: pop,
    onFinishNew: finishNew,
    // An update ends at the report itself, whereas the end of a new inspection is up to the
    // caller's `finishNew`.
    onFinishUpdate: () => pushOrPop('ReviewPreviousDVIR'),
    onSignature: () => push('CreateSignature'),
  }),
  MechanicInspectionStart: connectScreen(() => MechanicInspectionStart, {
    onCancel: pop,
    onBegin: (DVIRRemoteId, DVIRId) => push('MechanicSignDVIR', { DVIRRemoteId, DVIRId }),
  }),
  MechanicSignDVIR: connectScreen(() => MechanicSignDVIR, {
    onCancel: pop,
    // Goes back past `MechanicInspectionStart`. A plain pop would end on that screen, although the
    // mechanic has already signed.
    onFinish: () => popTo('ReviewPreviousDVIR'),
    // A mechanic signs here, so the driver's saved signature must neither be offered nor replaced.
    onSignature: () => push('CreateSignature', { requireName: true, allowSavingSignature: false }),
  }),
})
