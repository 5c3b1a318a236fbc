import {
  FmcsaTransferProtocols,
  generateReports,
  generateTextReports,
  setComment,
  transferReportsToFMCSA,
} from 'app/actions/dotInspection'
import { assert } from 'app/core/assert'
import { toError } from 'app/core/errors'
import { Field, Form } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { inspectionComments, iOSfoldToAscii, optional } from 'app/models/forms/validators'
import type { State } from 'app/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { cancelButton } from 'app/ui/components/headerButtons'
import { NavBarSendIcon } from 'app/ui/components/Icons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Text } from 'react-native'
import { useStore } from 'react-redux'
import { CheckedChoice } from './CheckedChoice'

const logger = getLogger('app.ui.screens.DOTInspection.SendLogs')

const FORM = 'inspectionForm'

/** Sent with today. */
const numberOfDays = 7

const choices = [
  { value: FmcsaTransferProtocols.WebServices, text: 'WEB SERVICES', icon: 'cloud-upload' },
  { value: FmcsaTransferProtocols.Email, text: 'EMAIL FMCSA', icon: 'envelope' },
] as const

interface SendLogsProps {
  onCancel: () => unknown
  onSend: () => unknown
}

/** Has the logs sent to the regulator, with the comment that the officer gives. */
export function SendLogs({ onCancel, onSend }: SendLogsProps) {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const [protocol, setProtocol] = useState<(typeof choices)[number]['value']>(choices[0].value)
  const { prompt, showNotice } = useNotice()
  const submit = useSubmit(FORM)

  const transfer = async (comment: string) => {
    dispatch(setComment(comment))
    const { today } = store.getState().dailyLogs
    assert(today, 'There are no logs yet.')
    logger.debug(
      `Generating reports for past ${numberOfDays} days and today with comment "${comment}"`,
    )
    await dispatch(generateReports({ today: today.date, numberOfDays, comment }))
    await dispatch(generateTextReports())
    await dispatch(transferReportsToFMCSA(protocol))
    return store.getState().wizard.dotInspection?.fmcsaTransactionId
  }

  const send = async ({ comments }: typeof initialValues) => {
    try {
      const id = await transfer(comments.trim())
      if (!id) return showNotice({ text: 'Daily log report transfer to FMCSA failed.' })
      showNotice({
        text: `Success! You have transferred your daily log report for today and the past ${numberOfDays} days to FMCSA. Please keep the transaction id "${id}" for your reference.`,
        icon: sentIcon,
        buttonText: 'OK',
        onClose: onSend,
      })
    } catch (error) {
      showNotice({ text: toError(error).message })
    }
  }

  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'TRANSFER TO FMCSA',
        right: {
          text: 'SEND',
          icon: <NavBarSendIcon />,
          color: Colors.goldColor,
          onPress: submit,
        },
      }}
    >
      <CheckedChoice
        question="Method of delivery?"
        choices={choices}
        chosen={protocol}
        onChange={setProtocol}
      />
      <Form name={FORM} initialValues={initialValues} onSubmit={send}>
        <TitledBlock title="OUTPUT FILE COMMENT">
          <Field
            name="comments"
            component={MultilineTextInput}
            validate={validateComment}
            normalize={iOSfoldToAscii}
            placeholder="Type something here..."
          />
        </TitledBlock>
        <FormErrors />
      </Form>
      <Text style={screenStyles.text}>
        An officer at roadside will often provide you with an output file comment to type in above.
        This is usually, but not always, the officer's badge number with a two digit federal/state
        code in front (e.g. us5555, ny5555). Check with the officer if you are supposed to include
        an output file comment/badge number.
      </Text>
      {prompt}
    </FormScreen>
  )
}

const initialValues = { comments: '' }
const validateComment = [optional(inspectionComments())]

const sentIcon = (
  <FontAwesomeIcon
    name="paper-plane"
    size={Math.round(28 * scaleFactor)}
    color={Colors.goldColor}
  />
)
