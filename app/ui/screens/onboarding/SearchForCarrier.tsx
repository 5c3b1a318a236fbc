import { searchForCarriers, sendCarrierRequest } from 'app/actions/carrierSelection'
import { Field, Form, submitForm } from 'app/core/forms'
import type { Carrier } from 'app/models/ModelRegistry'
import { search } from 'app/models/validators'
import { FormErrors } from 'app/ui/components/FormErrors'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { TextInputWithIcon } from 'app/ui/components/TextInputWithIcon'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Keyboard, StyleSheet, Text, View } from 'react-native'
import { CarrierList } from './CarrierList'
import { useJoinNotice } from './useJoinNotice'

const FORM = 'carrierSearchForm'

const none: readonly Carrier[] = []

interface SearchForCarrierProps {
  onBack: () => unknown
  onRequest: (carrier: Carrier) => unknown
  onAcceptedRequest: () => unknown
}

/** Finds a carrier by name or DOT number, and asks it to take the driver in. */
export function SearchForCarrier({ onBack, onRequest, onAcceptedRequest }: SearchForCarrierProps) {
  const dispatch = useAppDispatch()
  const carriers = useAppSelector(state => state.wizard.carrierSelection?.foundCarriers ?? none)
  const isSearching = useAppSelector(
    state => state.wizard.carrierSelection?.isRequestingCarrierSearch ?? false,
  )
  const [hasSearched, setHasSearched] = useState(false)
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const selected = carriers.find(({ remoteId }) => remoteId === selectedId)
  const { prompt, explainFailure } = useJoinNotice(onAcceptedRequest)

  const submit = () => dispatch(submitForm(FORM))

  const searchCarriers = async ({ searchPattern }: { searchPattern: string }) => {
    Keyboard.dismiss()
    setSelectedId(null)
    await dispatch(searchForCarriers(searchPattern))
    setHasSearched(true)
  }

  const request = async () => {
    try {
      await dispatch(sendCarrierRequest(selected!))
    } catch (error) {
      return explainFailure(error)
    }
    return onRequest(selected!)
  }

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'SEARCH FOR\nYOUR CARRIER',
        right: doneButton('REQUEST', request, { disabled: !selected }),
      }}
    >
      <CarrierList
        carriers={carriers}
        selectedId={selectedId}
        onSelect={setSelectedId}
        refreshing={isSearching}
        onRefresh={submit}
        emptyText={hasSearched ? 'No search results found...' : 'Search results will show up here.'}
        header={
          <Form name={FORM} initialValues={{ searchPattern: '' }} onSubmit={searchCarriers}>
            <View style={styles.form}>
              <Text style={screenStyles.text}>
                Search for and select your carrier, and we will send a message to the fleet manager
                to add you to their list of authorized drivers.
              </Text>
              <Text style={screenStyles.text}>
                If you can't find your carrier, contact them directly and ask them to add you to
                their fleet.
              </Text>
              <TitledBlock title="SEARCH CARRIERS" titleMarginTop={10} titleMarginBottom={3}>
                <Field
                  name="searchPattern"
                  component={TextInputWithIcon}
                  validate={[search()]}
                  placeholder="Enter carrier's name or DOT #"
                  autoCorrect={false}
                  icon={<FontAwesomeIcon name="search" />}
                  iconLabel="Search"
                  onIconPress={submit}
                  onSubmitEditing={submit}
                />
              </TitledBlock>
              <FormErrors />
            </View>
          </Form>
        }
      />
      {prompt}
    </Screen>
  )
}

const styles = StyleSheet.create({
  form: { gap: 10 * scaleFactor, paddingBottom: 6 * scaleFactor },
})
