/*
 * Builds the table of an inspection's screens and wires each screen's callbacks to moves on the
 * stack. The caller supplies the stack's actions and the action that ends a new report, so each
 * stack can decide where a new inspection leads. Creating and editing start on different screens
 * and meet at CheckDefects, while SignDVIR has one exit for a new report and another for an
 * updated one. Reports are passed between screens as a pair of ids, not as objects.
 */
import type { StackActions } from 'app/actions/ui/createStackActions'
import type { InspectionRoutes } from 'app/actions/ui/routes'
import type { WizardName } from 'app/reducers/wizard'
import type { AsyncAction } from 'app/types'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { sharedRoutes } from 'app/ui/screens/shared/routes'

/** The screens of an inspection, which two stacks have. */
export const inspectionRoutes = (
  { push, pop, popTo, pushOrPop }: StackActions<InspectionRoutes>,
  finishNew: () => AsyncAction,
  wizards: readonly WizardName[] = [],
) => ({
  ...sharedRoutes({ pop }),
  ReviewPreviousDVIR: connectScreen(() => Placeholder, {
    onBack: pop,
    onEdit: () => push('EditDVIR'),
    onMechanic: (DVIRRemoteId, DVIRId) => push('MechanicInspectionStart', { DVIRRemoteId, DVIRId }),
    onFinalSignature: () => push('CreateSignature'),
    onFinish: pop,
  }),
  CreateDVIR: connectScreen(
    () => Placeholder,
    {
      onCancel: pop,
      onVehicle: () => push('SearchForVehicle', { forDVIR: true }),
      onContinue: () => push('ReviewVehicleDVIRs'),
    },
    wizards,
  ),
  EditDVIR: connectScreen(() => Placeholder, {
    onCancel: pop,
    onVehicle: () => push('SearchForVehicle', { forDVIR: true }),
    // An edit goes straight to the defects, whereas a new report passes through ReviewVehicleDVIRs
    // first.
    onContinue: () => push('CheckDefects'),
  }),
  ReviewVehicleDVIRs: connectScreen(() => Placeholder, {
    onBack: pop,
    onContinue: () => push('CheckDefects'),
    onReview: (DVIRRemoteId, DVIRId) =>
      push('ReviewPreviousDVIR', { DVIRRemoteId, DVIRId, fromHistoryScreen: false }),
  }),
  CheckDefects: connectScreen(() => Placeholder, {
    onCancel: pop,
    onContinue: () => push('SignDVIR'),
    onVehicle: vehicleNumber => push('AddTractorDefects', { vehicleNumber }),
    onTrailer: trailerNumber => push('AddTrailerDefects', { trailerNumber }),
  }),
  AddTractorDefects: connectScreen(() => Placeholder, {
    onBack: pop,
    onDefect: defect => push('AddDefect', { defect }),
  }),
  AddTrailerDefects: connectScreen(() => Placeholder, {
    onBack: pop,
    // Both defect lists open the same AddDefect screen, whose pop returns to whichever list lies
    // below it.
    onDefect: defect => push('AddDefect', { defect }),
  }),
  AddDefect: connectScreen(() => Placeholder, { onBack: pop, onAdd: pop }),
  SignDVIR: connectScreen(() => Placeholder, {
    onBack: pop,
    onFinishNew: finishNew,
    onFinishUpdate: () => pushOrPop('ReviewPreviousDVIR'),
    onSignature: () => push('CreateSignature'),
  }),
  MechanicInspectionStart: connectScreen(() => Placeholder, {
    onCancel: pop,
    onBegin: (DVIRRemoteId, DVIRId) => push('MechanicSignDVIR', { DVIRRemoteId, DVIRId }),
  }),
  MechanicSignDVIR: connectScreen(() => Placeholder, {
    onCancel: pop,
    // Finishing has to leave two screens, this one and MechanicInspectionStart. A single pop would
    // show the start screen again.
    onFinish: () => popTo('ReviewPreviousDVIR'),
    // A mechanic signs here, so the driver's saved signature must neither be offered nor replaced.
    onSignature: () => push('CreateSignature', { requireName: true, allowSavingSignature: false }),
  }),
})
