/*
 * Collects a delivery method and an optional comment, then transfers the reports of today and the
 * past days to FMCSA. SEND submits the form, whose handler stores the comment, runs the transfer
 * and shows a notice about the outcome. A transfer that is done or still pending leaves the screen
 * when its notice closes. After a failure the screen stays open with its input, so the driver can
 * try again.
 */
import {
  FmcsaTransferProtocols,
  setComment,
  transferReportsToFMCSA,
} from 'app/actions/dotInspection'
import { toError } from 'app/core/errors'
import { Field, Form } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { inspectionComments, iOSfoldToAscii, optional } from 'app/models/forms/validators'
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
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
import { CheckedChoice } from './CheckedChoice'

const logger = getLogger('app.ui.screens.DOTInspection.SendLogs')

/**
 * Ties the SEND button in the header to the form below it, so useSubmit and Form must get the same
 * name.
 */
const FORM = 'inspectionForm'

/** How many past days to send, in addition to today. */
const numberOfDays = 7

/**
 * The const assertion keeps each value's literal type, from which the protocol state takes its own
 * type. The first entry is the default method.
 */
const choices = [
  { value: FmcsaTransferProtocols.WebServices, text: 'WEB SERVICES', icon: 'cloud-upload' },
  { value: FmcsaTransferProtocols.Email, text: 'EMAIL FMCSA', icon: 'envelope' },
] as const

interface SendLogsProps {
  onCancel: () => unknown
  onSend: () => unknown
}

/** Sends the logs to FMCSA, with the comment that the officer asks for. */
export function SendLogs({ onCancel, onSend }: SendLogsProps) {
  const dispatch = useAppDispatch()
  // Kept outside the form, so it isn't among the submitted values. The send function reads it from
  // the current render.
  const [protocol, setProtocol] = useState<(typeof choices)[number]['value']>(choices[0].value)
  const { prompt, showNotice } = useNotice()
  const submit = useSubmit(FORM)

  const send = async ({ comments }: typeof initialValues) => {
    // Validation has already seen the untrimmed text. Here "us5555 " becomes "us5555", both for
    // the store and for the transfer.
    const comment = comments.trim()
    dispatch(setComment(comment))
    logger.debug(
      `Generating reports for past ${numberOfDays} days and today with comment "${comment}"`,
    )
    try {
      // There are three outcomes without an exception: a failure, a transaction id, or neither,
      // which means that the transfer is still pending.
      const { transactionId, failure } = await dispatch(
        transferReportsToFMCSA({ comment, numberOfDays, protocol }),
      )
      // Has no onClose, so closing this notice doesn't call onSend and the form remains.
      if (failure) return showNotice({ text: 'Daily log report transfer to FMCSA failed.' })
      showNotice({
        text: transactionId
          ? `Success! You have transferred your daily log report for today and the past ${numberOfDays} days to FMCSA. Please keep the transaction id "${transactionId}" for your reference.`
          : 'Your logs have not reached FMCSA yet. The phone keeps trying. In the meantime, you can show them on this phone.',
        icon: transactionId ? sentIcon : waitingIcon,
        buttonText: 'OK',
        onClose: onSend,
      })
    } catch (error) {
      // Shows the error's own message, such as the server's refusal. Since the error is caught
      // here, the submit itself doesn't fail.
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

/**
 * Defined outside the component, so each render passes the same objects to the form. The type of
 * send's argument also comes from initialValues, so a new field must be added here.
 */
const initialValues = { comments: '' }
const validateComment = [optional(inspectionComments())]

const noticeIcon = (name: FontAwesomeName) => (
  <FontAwesomeIcon name={name} size={Math.round(28 * scaleFactor)} color={Colors.goldColor} />
)
/**
 * Both icons are built while the module loads, so they must stay below noticeIcon, which can't be
 * called before its definition.
 */
const sentIcon = noticeIcon('paper-plane')
const waitingIcon = noticeIcon('clock-o')
