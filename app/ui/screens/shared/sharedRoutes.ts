import type { StackActions } from 'app/actions/ui/createStackActions'
import type { SharedRoutes } from 'app/actions/ui/routes'
import { connectScreen } from 'app/ui/navigation/connectScreen'
import { SearchForVehicle } from './SearchForVehicle'
import { CreateSignature } from './signature/CreateSignature'

/** Returns the screens for picking a vehicle and for signing, which logs and inspections share. */
export const sharedRoutes = ({ pop }: Pick<StackActions<SharedRoutes>, 'pop'>) => ({
  SearchForVehicle: connectScreen(() => SearchForVehicle, { onBack: pop, onConfirm: pop }),
  CreateSignature: connectScreen(() => CreateSignature, { onCancel: pop, onConfirm: pop }),
})
