/*
 * Links the document lists, the form and the vehicle search into one stack. New and existing
 * documents share the Document route, and only the forReview parameter tells them apart.
 */
import { showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, popTo, push } from 'app/actions/ui/documentsNavigation'
import type { DocumentsRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { PagedForm } from 'app/ui/screens/shared/pagedForm'
import { SearchForVehicle } from 'app/ui/screens/shared/SearchForVehicle'
import { Documents } from './Documents'

const screens: Screens<DocumentsRoutes> = {
  Documents: connectScreen(() => Documents, {
    onShowMenu: showMainMenu,
    onNew: () => push('Document'),
    onDocument: () => push('Document', { forReview: true }),
  }),
  Document: connectScreen(
    () => PagedForm,
    {
      onCancel: pop,
      // Creates a new object for every submission, which is how Documents notices it and shows the
      // created documents. Canceling only pops, so the list stays as it was.
      onSubmit: () => popTo('Documents', { submission: {} }),
      onVehicle: () => push('SearchForVehicle'),
    },
    ['vehicleSearch'],
  ),
  SearchForVehicle: connectScreen(() => SearchForVehicle, { onBack: pop, onConfirm: pop }),
}

export function DocumentsNavigator() {
  return <StackNavigator navName="documents" screens={screens} />
}
