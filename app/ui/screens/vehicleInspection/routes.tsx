/*
 * Defines the navigation between the inspection routes for a stack whose actions are passed in.
 * `SearchForVehicle` has its own screen, and the other routes render `Placeholder`. Callbacks
 * return actions: push opens the next step, pop returns to the previous one, and the end of a new
 * inspection is left to `finishNew`. Only `CreateDVIR` receives the wizards.
 */
import type { NavigationAction, Params } from 'app/core/navigation'
import type { WizardName } from 'app/reducers/wizard'
import type { AsyncAction } from 'app/types'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { SearchForVehicle } from 'app/ui/screens/shared/SearchForVehicle'

/**
 * Limits the targets of the stack actions to known names, so a misspelled route doesn't compile.
 * The returned object isn't checked against this list, so a new route has to be added in both
 * places.
 */
type RouteName =
  | 'ReviewPreviousDVIR'
  | 'CreateDVIR'
  | 'EditDVIR'
  | 'SearchForVehicle'
  | 'ReviewVehicleDVIRs'
  | 'CheckDefects'
  | 'AddTractorDefects'
  | 'AddTrailerDefects'
  | 'AddDefect'
  | 'SignDVIR'
  | 'MechanicInspectionStart'
  | 'MechanicSignDVIR'
  | 'CreateSignature'

/**
 * What the caller's stack must provide. Route names are checked, but `params` has one general type
 * for all routes, so the compiler doesn't notice if a route gets the wrong parameters.
 */
interface StackActions {
  push: (routeName: RouteName, params?: Params) => NavigationAction
  pop: () => NavigationAction
  popTo: (routeName: RouteName) => AsyncAction
  pushOrPop: (routeName: RouteName) => AsyncAction
}

/** The screens of an inspection, which two stacks have. */
export const inspectionRoutes = (
  { push, pop, popTo, pushOrPop }: StackActions,
  finishNew: () => AsyncAction,
  wizards: readonly WizardName[] = [],
) => ({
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
      // A new inspection passes through the previous reports before the defects, while `EditDVIR`
      // below skips them.
      onContinue: () => push('ReviewVehicleDVIRs'),
    },
    wizards,
  ),
  EditDVIR: connectScreen(() => Placeholder, {
    onCancel: pop,
    onVehicle: () => push('SearchForVehicle', { forDVIR: true }),
    onContinue: () => push('CheckDefects'),
  }),
  SearchForVehicle: connectScreen(() => SearchForVehicle, {
    onBack: pop,
    onConfirm: pop,
  }),
  ReviewVehicleDVIRs: connectScreen(() => Placeholder, {
    onBack: pop,
    onContinue: () => push('CheckDefects'),
    // Opens a report on top of the list, so going back from it returns to the list and the
    // inspection can continue.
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
    // The same target as for trailers below. `AddDefect` pops both on back and on add, so the
    // driver returns to the list that opened it.
    onDefect: defect => push('AddDefect', { defect }),
  }),
  AddTrailerDefects: connectScreen(() => Placeholder, {
    onBack: pop,
    onDefect: defect => push('AddDefect', { defect }),
  }),
  AddDefect: connectScreen(() => Placeholder, { onBack: pop, onAdd: pop }),
  SignDVIR: connectScreen(() => Placeholder, {
    onBack: pop,
    onFinishNew: finishNew,
    // An updated report leads to its review, unlike a new one, which ends with `finishNew`.
    onFinishUpdate: () => pushOrPop('ReviewPreviousDVIR'),
    onSignature: () => push('CreateSignature'),
  }),
  MechanicInspectionStart: connectScreen(() => Placeholder, {
    onCancel: pop,
    // Hands on the ids that `MechanicInspectionStart` passes to its callback, so that the next
    // screen can tell which report to sign.
    onBegin: (DVIRRemoteId, DVIRId) => push('MechanicSignDVIR', { DVIRRemoteId, DVIRId }),
  }),
  MechanicSignDVIR: connectScreen(() => Placeholder, {
    onCancel: pop,
    // Two screens lie above the review at this point, so a single pop would only return to
    // `MechanicInspectionStart`.
    onFinish: () => popTo('ReviewPreviousDVIR'),
    // A mechanic signs here, so the driver's saved signature must neither be offered nor replaced.
    onSignature: () => push('CreateSignature', { requireName: true, allowSavingSignature: false }),
  }),
  CreateSignature: connectScreen(() => Placeholder, {
    onCancel: pop,
    onConfirm: pop,
  }),
})
