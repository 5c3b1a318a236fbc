/*
 * Shows one report out of the list in the store, with paging to its neighbors. Ids select the
 * report, and its status selects title, text and next step: editing or mechanic review while
 * support review is pending, the final signature while the follow-up is pending, and no step once
 * it is resolved. Edits and signatures go through the store, navigation through the callbacks.
 */
import { setSignature } from 'app/actions/signature'
import type { InspectionRoutes } from 'app/actions/ui/routes'
import { beginDVIREdit } from 'app/actions/vehicleInspection'
import type { DVIR } from 'app/models/ModelRegistry'
import { DVIRStatus } from 'app/models/vehicleInspection/dvirConstants'
import { getReporterId, matchDVIR } from 'app/models/vehicleInspection/dvirLists'
import { describeFailure } from 'app/ui/components/describeFailure'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton } from 'app/ui/components/headerButtons'
import { NavBarPencilIcon } from 'app/ui/components/Icons'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Text } from 'react-native'
import { DVIRContent } from './DVIRContent'
import { FollowupForm } from './FollowupForm'
import { ReportPager } from './ReportPager'

/**
 * Shared, so that the selector returns the same reference while there is no list.
 */
const none: readonly DVIR[] = []

interface ReviewPreviousDVIRProps extends RouteParams<InspectionRoutes, 'ReviewPreviousDVIR'> {
  onBack: () => unknown
  onEdit: () => unknown
  onMechanic: (DVIRRemoteId: string | null, DVIRId: number | null) => unknown
  onFinalSignature: () => unknown
  onFinish: () => unknown
}

/** Shows a report, and offers the next step that it is waiting for. */
export function ReviewPreviousDVIR({
  DVIRRemoteId = null,
  DVIRId = null,
  onBack,
  onEdit,
  onMechanic,
  onFinalSignature,
  onFinish,
}: ReviewPreviousDVIRProps) {
  const dispatch = useAppDispatch()
  const dvirs = useAppSelector(state => state.wizard.vehicleInspection?.DVIRScrollList ?? none)
  // Compared with the report's author below, so that EDIT is enabled only for the driver who
  // reported it.
  const userId = useAppSelector(state => state.user && getReporterId(state.user))
  // Keeps ids instead of an index, so the same report stays in view if the list changes: when [A,
  // B, C] becomes [B, C], C moves from index 2 to 1 and is found again. The route's ids only set
  // the start; paging changes this state without navigation.
  const [{ remoteId, id }, setShown] = useState({ remoteId: DVIRRemoteId, id: DVIRId })
  const index = dvirs.findIndex(dvir => matchDVIR(dvir, remoteId, id))
  const dvir = index < 0 ? undefined : dvirs[index]
  const { prompt, showNotice } = useNotice()

  // A signature that was drawn but not sent must not be left in the store for the next form.
  const goBack = () => {
    dispatch(setSignature(null))
    return onBack()
  }
  // If the ids match no report, there is only an empty screen with a way back. This return has to
  // follow the hooks, because React needs them in the same order on each render.
  if (!dvir) return <FormScreen header={{ left: backButton(goBack), title }}>{null}</FormScreen>

  const { status } = dvir
  const isReviewed = status !== DVIRStatus.PENDING_SUPPORT_REVIEW
  // Without defects there is nothing for the next driver to accept, so the status alone does not
  // bring up the form.
  const isMissingDriver = status === DVIRStatus.PENDING_FOLLOWUP_REVIEW && dvir.defects.length > 0
  const text = texts[status]
  const show = (dvir: DVIR) => setShown({ remoteId: dvir.remoteId, id: dvir.id })
  const edit = () => {
    dispatch(beginDVIREdit(dvir))
    return onEdit()
  }

  return (
    <FormScreen
      header={{
        left: backButton(goBack),
        title: titles[status] ?? title,
        right: !isReviewed && {
          text: 'EDIT',
          icon: <NavBarPencilIcon />,
          color: Colors.goldColor,
          disabled: dvir.reportingUserRemoteId !== userId,
          onPress: edit,
        },
      }}
      above={<ReportPager dvirs={dvirs} index={index} onShow={show} />}
    >
      {text && <Text style={screenStyles.text}>{text}</Text>}
      <DVIRContent dvir={dvir} />
      {!isReviewed && (
        <WideButton
          text={'MECHANIC/SUPPORT\nREVIEW'}
          height={56 * scaleFactor}
          rightIcon={<FontAwesomeIcon name="chevron-right" size={14 * scaleFactor} />}
          onPress={() => onMechanic(dvir.remoteId, dvir.id)}
        />
      )}
      {isMissingDriver && (
        <FollowupForm
          // The key clears the remarks when another report is shown.
          key={index}
          dvir={dvir}
          onSignature={onFinalSignature}
          onFinish={onFinish}
          onFailure={error => showNotice({ text: describeFailure(error), buttonText: 'BACK' })}
        />
      )}
      {prompt}
    </FormScreen>
  )
}

const title = 'REVIEW\nPREVIOUS DVIR'

/**
 * A status without an entry, such as RESOLVED, falls back to the general title, and has no text
 * either.
 */
const titles: Record<string, string | undefined> = {
  [DVIRStatus.PENDING_SUPPORT_REVIEW]: 'DVIR PENDING\nREVIEW',
  [DVIRStatus.PENDING_FOLLOWUP_REVIEW]: 'FINAL DRIVER\nSIGNATURE',
}

const texts: Record<string, string | undefined> = {
  [DVIRStatus.PENDING_SUPPORT_REVIEW]:
    'Waiting for mechanic or carrier/fleet support to confirm fixes for the reported defects. If a mechanic or carrier support is present, press "REVIEW" to add their signature.',
  [DVIRStatus.PENDING_FOLLOWUP_REVIEW]:
    'Please review the following reported defects and sign if it is safe to operate this vehicle.',
}
