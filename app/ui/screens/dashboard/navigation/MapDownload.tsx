/*
 * Takes the driver from the offer to download maps, through the license agreement, to the running
 * download. The prompt and the progress card are separate components that share the mapping state,
 * and the parent owns the flag that opens the prompt. A new download starts after the agreement is
 * confirmed, while a paused one resumes straight from the prompt. Both the prompt's and the card's
 * buttons close the offer before they act, so the prompt doesn't reappear when the download state
 * changes.
 */
import { pauseDownload, resumeDownload, startDownload } from 'app/actions/mapping'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { WarningModal } from 'app/ui/components/WarningModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { EulaModal } from './EulaModal'

interface MapDownloadProps {
  /** True to offer the download if maps are missing. */
  isOffered: boolean
  /**
   * Must make isOffered false, because the prompt has no flag of its own to hide itself.
   */
  onClose: () => void
}

const advice = 'We recommend that you perform this over a Wi-Fi connection.'

/** Asks the driver to download the maps, and to accept their license agreement first. */
export function MapDownload({ isOffered, onClose }: MapDownloadProps) {
  const dispatch = useAppDispatch()
  const isNeeded = useAppSelector(state => state.mapping.isMapDownloadNeeded)
  const downloadState = useAppSelector(state => state.mapping.mapDownloadState)
  // Kept apart from isOffered, so the agreement can open after the prompt has closed. Cancelling
  // the agreement starts nothing and leaves the prompt closed until the parent offers it again.
  const [isAgreementShown, showAgreement] = useState(false)
  const isPaused = downloadState === 'paused'
  return (
    <>
      <WarningModal
        visible={isOffered && isNeeded && downloadState !== 'inProgress'}
        icon={
          <FontAwesomeIcon name="warning" size={32 * scaleFactor} color={Colors.errorTextColor} />
        }
        titleText={
          isPaused
            ? `Would you like to resume downloading map data? ${advice}`
            : `Korvanta needs to download about 2.5 GB of map data. Would you like to start downloading this map data? ${advice}`
        }
        cancelButtonText="LATER"
        onCancel={onClose}
        continueButtonText={isPaused ? 'RESUME' : 'START'}
        onContinue={() => {
          // The prompt has to close first. Until the download is in progress its other conditions
          // still hold, so it would stay open together with the agreement.
          onClose()
          if (isPaused) return dispatch(resumeDownload())
          showAgreement(true)
        }}
      />
      <EulaModal
        visible={isAgreementShown}
        onCancel={() => showAgreement(false)}
        onConfirm={() => {
          showAgreement(false)
          return dispatch(startDownload())
        }}
      />
    </>
  )
}

/** Shows the progress of the map download, or its error, on top of the map. */
export function MapDownloadProgress({ onClosePrompt }: { onClosePrompt: () => void }) {
  const dispatch = useAppDispatch()
  const isInProgress = useAppSelector(state => state.mapping.mapDownloadState === 'inProgress')
  const progress = useAppSelector(state => state.mapping.mapDownloadProgress)
  const error = useAppSelector(state => state.mapping.mapDownloadError)
  // An error keeps the card visible after the download has stopped, so that the driver can retry.
  if (!isInProgress && !error) return null
  // The progress can be -1 while resuming, which would give the bar a negative share. Missing
  // values and NaN count as 0 too.
  const done = Math.max(0, progress || 0)
  // Pausing ends the inProgress state, which is one of the conditions that hide the prompt. If the
  // offer were still open, the prompt to resume would pop up at once.
  const press = (action: () => Promise<unknown>) => () => {
    onClosePrompt()
    return action()
  }
  // The bar's two parts share 1000 units, or ten for each percent. At 37.5% done they get 375 and
  // 625, so the fill moves in steps of a tenth, like the text.
  return (
    <View style={styles.card}>
      <Text style={styles.title}>Downloading Map Data</Text>
      {isInProgress && <ActivityIndicator size="large" color={Colors.goldColor} />}
      <Text aria-live="polite" style={styles.text}>
        {error ? describeError(error) : describeProgress(progress, done)}
      </Text>
      {!error && (
        <View style={styles.bar}>
          <View style={{ flex: Math.round(10 * done), backgroundColor: Colors.goldColor }} />
          <View
            style={{ flex: Math.round(1000 - 10 * done), backgroundColor: Colors.offWhiteColor }}
          />
        </View>
      )}
      <Button
        text={error ? 'RETRY' : 'PAUSE'}
        width={140 * scaleFactor}
        height={44 * scaleFactor}
        onPress={press(() => dispatch(error ? startDownload() : pauseDownload()))}
      />
    </View>
  )
}

/**
 * Needs the raw progress as well, because the clamped value no longer tells -1 from 0.
 */
const describeProgress = (progress: number, done: number) =>
  progress === -1 ? 'Resuming, please wait...' : `Download is ${done.toFixed(1)}% complete`

/**
 * Just the lack of disk space has its own advice. Any other error gets the general text.
 */
const describeError = (error: string) =>
  error === 'mapDownloadResponseFailureInsufficientDiskSpace'
    ? 'There is insufficient storage space for map data. Please clean up the device storage and retry.'
    : 'Failed to download map data. Please click the button to retry.'

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: 12 * scaleFactor,
    padding: 16 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  title: bold('largeText'),
  text: { ...plain('normalText'), textAlign: 'center' },
  bar: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    height: 8 * scaleFactor,
    borderRadius: 4 * scaleFactor,
    overflow: 'hidden',
  },
})
