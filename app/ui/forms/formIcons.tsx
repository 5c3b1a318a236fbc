import {
  FormCargoIcon,
  FormCartIcon,
  FormConfigurationIcon,
  FormInspectionIcon,
  FormRelayIcon,
  FormTowTruckIcon,
  FormTruckIcon,
  FormWarehouseIcon,
  FormWeighStationIcon,
  type IconProps,
} from 'app/ui/components/Icons'

const formIcons = new Map([
  ['cargo', FormCargoIcon],
  ['cart', FormCartIcon],
  ['configuration', FormConfigurationIcon],
  ['inspection', FormInspectionIcon],
  ['relay', FormRelayIcon],
  ['towTruck', FormTowTruckIcon],
  ['truck', FormTruckIcon],
  ['warehouse', FormWarehouseIcon],
  ['weighStation', FormWeighStationIcon],
])

/** Returns the icon that a form template names, or undefined if there is no such icon. */
export function iconNameToIconElem(name: string | null | undefined, props?: IconProps) {
  const Icon = formIcons.get(name ?? '')
  return Icon && <Icon {...props} />
}
