import type { StackActions } from 'app/actions/ui/createStackActions'
import type { SharedRoutes } from 'app/actions/ui/routes'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { SearchForVehicle } from './SearchForVehicle'
import { CreateSignature } from './signature/CreateSignature'

/** The screens on which the driver picks a vehicle or signs, for logs and inspections alike. */
export const sharedRoutes = ({ pop }: Pick<StackActions<SharedRoutes>, 'pop'>) => ({
  SearchForVehicle: connectScreen(() => SearchForVehicle, { onBack: pop, onConfirm: pop }),
  CreateSignature: connectScreen(() => CreateSignature, { onCancel: pop, onConfirm: pop }),
})
