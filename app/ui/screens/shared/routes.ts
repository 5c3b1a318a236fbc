import type { StackActions } from 'app/actions/ui/createStackActions'
import type { SharedRoutes } from 'app/actions/ui/routes'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { SearchForVehicle } from './SearchForVehicle'

/** The screens on which the driver picks a vehicle or signs, for logs and inspections alike. */
export const sharedRoutes = ({ pop }: Pick<StackActions<SharedRoutes>, 'pop'>) => ({
  SearchForVehicle: connectScreen(() => SearchForVehicle, { onBack: pop, onConfirm: pop }),
  CreateSignature: connectScreen(() => Placeholder, { onCancel: pop, onConfirm: pop }),
})
