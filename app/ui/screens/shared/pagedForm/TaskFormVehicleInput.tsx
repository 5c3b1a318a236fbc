/*
 * Shows the chosen vehicle and starts the search for another one. The search puts its result in
 * the store, not in the field, so the field that asked must fetch it from there. A ref shared by
 * the page's controls remembers which field that is.
 */
import { setSelectedVehicle } from 'app/actions/vehicleSearch'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { getMarkColor } from 'app/ui/forms/fields'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { VehicleField } from 'app/ui/screens/shared/VehicleField'
import { use, useEffect } from 'react'
import { PagedFormContext } from './PagedFormContext'
import { controlStyles } from './styles'
import { useTaskFormField } from './TaskFormField'

interface TaskFormVehicleInputProps {
  attributes: FormElement<'VehicleInput'>['attributes']
}

/** Opens the vehicle search, and uses the vehicle that the driver confirms there. */
export function TaskFormVehicleInput({ attributes }: TaskFormVehicleInputProps) {
  const { name, placeholder } = attributes
  const dispatch = useAppDispatch()
  const { forReview, onVehicle, searchingField } = use(PagedFormContext)
  const { field, report } = useTaskFormField<{ displayName?: string }>({ name })
  const found = useAppSelector(state => state.wizard.vehicleSearch?.selectedVehicle)

  // Has no dependency list because a change of the ref causes no render, so the check runs after
  // each one.
  useEffect(() => {
    // Every vehicle field sees the same result, and only the one that opened the search may take
    // it.
    if (!found || searchingField.current !== name) return
    // Cleared before the field is written, so the render that follows does not write the vehicle
    // again.
    searchingField.current = null
    const { remoteId, cmvPowerUnitNumber: displayName } = found
    const vehicle = { remoteId, displayName: displayName ?? undefined, type: 'Vehicle' }
    field.onChange(vehicle)
    report(vehicle)
  })

  return (
    <VehicleField
      powerUnitNumber={field.value?.displayName ?? null}
      isConnected={false}
      label={attributes.title ?? undefined}
      placeholder={placeholder ?? undefined}
      markColor={getMarkColor({ field })}
      disabled={forReview || !onVehicle || field.submitting}
      viewStyle={controlStyles.control}
      onPress={() => {
        // The result of an earlier search must not answer this field.
        dispatch(setSelectedVehicle(null))
        // Set after the old result is cleared, so that only a later choice can match this field.
        searchingField.current = name
        return onVehicle?.()
      }}
    />
  )
}
