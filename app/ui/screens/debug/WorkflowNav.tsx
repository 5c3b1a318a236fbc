import { toggleHideNavigationMap } from 'app/actions/debug'
import type { FormConfig } from 'app/models/forms/TripWorkflowForm'
import { NavigationEngine } from 'app/services/navigation/NavigationEngine'
import { Button } from 'app/ui/components/Button'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { PickerWithIcon } from 'app/ui/forms/PickerWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { createMissingMaps } from 'simulation/missingMaps'
import {
  loadDummyForm,
  macroTestForms,
  OtherControlsForm,
  TestTaskForm,
  testTripForms,
} from 'simulation/testForms'
import { DebugScreen } from './DebugScreen'

interface WorkflowNavProps {
  onBack: () => unknown
  onForm: () => unknown
}

const wide = { width: 280 * scaleFactor, height: 44 * scaleFactor }

const choices = [
  {
    title: 'TRIP FORMS',
    hint: 'Select a Form',
    forms: [...Object.values(testTripForms), TestTaskForm, OtherControlsForm],
  },
  { title: 'MACROS', hint: 'Select a Macro', forms: macroTestForms },
]

/** Opens forms as the trips and papers of a carrier bring them, and changes what the map can do. */
export function WorkflowNav({ onBack, onForm }: WorkflowNavProps) {
  const dispatch = useAppDispatch()
  const { prompt, attempt } = useNotice()
  const isMapHidden = useAppSelector(state => state.debug.hideNavigationMap)
  const open = (form: FormConfig | undefined) =>
    form &&
    attempt(async () => {
      await dispatch(loadDummyForm(null, form))
      return onForm()
    })

  return (
    <DebugScreen title="Workflow & Nav" onBack={onBack}>
      <Button
        text={isMapHidden ? 'ALLOW MAP' : 'HIDE MAP'}
        {...wide}
        onPress={() => dispatch(toggleHideNavigationMap())}
      />
      <Button
        text="PHONE WITHOUT MAPS"
        {...wide}
        onPress={() =>
          dispatch(({ mapping: { sdk } }) => {
            if (sdk instanceof NavigationEngine) sdk.takeMaps(createMissingMaps())
          })
        }
      />
      {choices.map(({ title, hint, forms }) => (
        <TitledBlock key={title} title={title}>
          <PickerWithIcon
            icon={<IonIcon name="ios-arrow-down" />}
            itemValues={[
              { label: hint, value: '' },
              ...forms
                .filter(form => !form.autosubmit)
                .map(({ name }) => ({ label: name!, value: name! })),
            ]}
            onValueChange={value => open(forms.find(form => form.name === value))}
          />
        </TitledBlock>
      ))}
      {prompt}
    </DebugScreen>
  )
}
