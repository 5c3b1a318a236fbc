/*
 * Puts together the screen on which a driver answers requested changes one at a time. `useReview`
 * holds the position and the decisions, and this component passes its results to the navigation,
 * the graphs, the description and the buttons. Each step shows either a header field or an issue
 * about events, and `field` tells which. Decisions go to the store as they are made, but
 * `answerIssues` is dispatched only when the driver presses FINISH.
 */
import { answerIssues } from 'app/actions/reviewLog'
import type { LogRoutes } from 'app/actions/ui/routes'
import { ChangeRequestError } from 'app/models/log/ChangeRequestError'
import { describeFailure } from 'app/ui/components/describeFailure'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { Spacer } from 'app/ui/components/Spacer'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import { useAppDispatch } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { formatLogDate } from 'app/ui/screens/shared/logDay'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { DecisionButtons } from './DecisionButtons'
import { EventIssue, isOutdated } from './EventIssue'
import { HeaderFieldIssue } from './HeaderFieldIssue'
import { IssueNavigation } from './IssueNavigation'
import { findObstacle, getRequesterName, issueTexts } from './issueTexts'
import { RulerStrip } from './RulerStrip'
import { useReview } from './useReview'

interface ReviewIssuesProps extends RouteParams<LogRoutes, 'ReviewIssues'> {
  onCancel: () => unknown
  /**
   * Called once the answers have gone through, and also from the notice about a request that can
   * no longer be answered.
   */
  onFinish: () => unknown
}

/** Lets the driver accept or reject changes that others want in a log, and previews the result. */
export function ReviewIssues({
  logIssueType,
  forToday = false,
  onCancel,
  onFinish,
}: ReviewIssuesProps) {
  const dispatch = useAppDispatch()
  const { isLandscape } = useWindowShape()
  const { prompt, showNotice } = useNotice()
  const review = useReview(logIssueType)
  const { logDate, day, field, issue, request } = review
  const texts = issueTexts[logIssueType]
  // While a header field is under review, `issue` can be undefined, because the fields come before
  // the issues in the list. The check of `field` must therefore come first: `findObstacle` uses
  // the `in` operator, which throws on undefined.
  const obstacle = field ? null : findObstacle(issue, review.isLosingDriving)
  // Gives either the warning text or false, and false renders nothing.
  const conflict = !field && isOutdated(issue, day) && texts.conflict
  // An obstacle hides the conflict text, since a warning about the effects of accepting is
  // pointless when accepting is impossible. Only the obstacle takes away the accept button. A
  // conflict leaves the choice to the driver.
  const warning = obstacle ?? conflict

  const finish = async () => {
    try {
      // Must be awaited before `onFinish`, so that a failure keeps the screen open with its
      // notice.
      await dispatch(answerIssues(logIssueType))
    } catch (error) {
      // A request that has become impossible is closed now and no longer listed. Leave the screen.
      const isClosed = error instanceof ChangeRequestError
      // After any other error the notice closes without leaving, so the driver can press FINISH
      // again.
      return showNotice({ text: describeFailure(error), onClose: isClosed ? onFinish : undefined })
    }
    return onFinish()
  }

  return (
    <Screen
      header={{
        left: cancelButton(onCancel),
        title: texts.screenTitle,
        right: doneButton('FINISH', finish),
      }}
    >
      <IssueNavigation
        title={formatLogDate(logDate, 'dddd, MMMM D, YYYY')}
        onPrevious={review.showPrevious}
        onNext={review.showNext}
      />
      <ScrollView contentContainerStyle={styles.content}>
        {!field && (
          <RulerStrip
            days={review.preview}
            logDate={logDate}
            forToday={forToday}
            issues={review.issues}
            issueType={logIssueType}
            selected={issue}
          />
        )}
        <View style={isLandscape ? styles.columns : screenStyles.column}>
          <View style={[styles.section, isLandscape && styles.half]}>
            {field ? (
              <HeaderFieldIssue log={review.log} field={field.field} value={field.value} />
            ) : (
              <EventIssue issue={issue} day={day} />
            )}
            {!field && issue.requestComment ? (
              <TitledBlock title="NOTE FROM EDIT REQUEST">
                <Text style={screenStyles.text}>{issue.requestComment}</Text>
              </TitledBlock>
            ) : null}
          </View>
          {!isLandscape && <Spacer height={scaleFactor} color={Colors.dividerColor} />}
          <View style={[styles.section, isLandscape && styles.half]}>
            <Text role="heading" style={[screenStyles.text, CommonStyles.sansBold]}>
              {texts.title}
            </Text>
            <Text style={screenStyles.text}>
              {texts.describe(getRequesterName(request.changeRequest))}
            </Text>
            {warning && <Text style={[screenStyles.text, styles.warning]}>{warning}</Text>}
            <DecisionButtons
              status={review.status}
              canAccept={!obstacle}
              onDecide={review.decide}
            />
          </View>
        </View>
      </ScrollView>
      {prompt}
    </Screen>
  )
}

/**
 * In landscape both sections take `half`, and their equal `flex` splits the row evenly. In
 * portrait they are stacked with a divider between them.
 */
const styles = StyleSheet.create({
  content: { paddingTop: 8 * scaleFactor },
  columns: { flexDirection: 'row', padding: 14 * scaleFactor, gap: 24 * scaleFactor },
  section: { gap: 10 * scaleFactor },
  half: { flex: 1 },
  warning: { color: Colors.yellowColor },
})
