/*
 * Lays out a DVIR from top to bottom: carrier, time and place of the inspection, odometer,
 * defects, and then the signed remarks. It works only from the report it is given and changes
 * nothing. The later signatures appear in the order of the process, mechanic before final driver,
 * and only for a report with defects.
 */
import { formatPattern } from 'app/core/time/pattern'
import type { DVIR } from 'app/models/ModelRegistry'
import { DVIRResolutionType } from 'app/models/vehicleInspection/dvirConstants'
import { formatOdometer } from 'app/models/vehicleInspection/odometer'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { carrierIcon, dateIcon, odometerIcon, placeIcon, timeIcon } from './icons'
import { ReportedDefects } from './ReportedDefects'
import { resolutionTexts } from './resolutionTexts'
import { ShownValue } from './ShownValue'
import { SignedRemarks } from './SignedRemarks'

/** Shows a report as it was submitted, and what the mechanic and the drivers have signed since. */
export function DVIRContent({ dvir }: { dvir: DVIR }) {
  const { carrier, defects, timezone, trailers, vehicle } = dvir
  // The reporting signature is passed on in any case, while the other two are checked first
  // because they may not exist yet.
  const { reportingSignature, supportSignature, followupSignature } = dvir
  // Gates both later sections: without defects, neither a mechanic's nor a final driver's
  // signature is shown, even if the report has one.
  const hasDefects = defects.length > 0
  // Converts the moment of inspection to the report's own time zone, so date and time read the
  // same on a phone in another zone. An inspection at 03:00 UTC, for example, shows the previous
  // day's date for a zone five hours behind.
  const time = dvir.inspectedAt.toZonedDateTimeISO(timezone)
  return (
    <>
      <ShownValue title="CARRIER" value={carrier.name} icon={carrierIcon} />
      <ShownValue
        title="DATE OF INSPECTION"
        value={formatPattern(time, 'MMMM D, YYYY')}
        icon={dateIcon}
      />
      <ShownValue
        title="TIME OF INSPECTION"
        value={formatPattern(time, 'h:mma z')}
        icon={timeIcon}
      />
      <ShownValue title="LOCATION" value={dvir.locationDescription} icon={placeIcon} />
      <ShownValue
        title="ODOMETER"
        value={formatOdometer(vehicle.odometer) || '----'}
        icon={odometerIcon}
      />
      <ReportedDefects
        powerUnitNumber={vehicle.powerUnitNumber}
        trailers={trailers}
        defects={defects}
      />
      <SignedRemarks title="DRIVER REMARKS" signature={reportingSignature} timezone={timezone} />
      {hasDefects && supportSignature && (
        <>
          <View style={styles.resolution}>
            <IonIcon name="md-checkbox" size={20 * scaleFactor} color={Colors.goldColor} />
            <Text style={[screenStyles.text, styles.text]}>
              {dvir.resolution === DVIRResolutionType.DEFECTS_CORRECTED
                ? resolutionTexts.corrected
                : resolutionTexts.safe}
            </Text>
          </View>
          <SignedRemarks
            title="MECHANIC/SUPPORT STAFF REMARKS"
            signature={supportSignature}
            timezone={timezone}
          />
        </>
      )}
      {hasDefects && followupSignature && (
        <SignedRemarks
          title="FINAL DRIVER REMARKS"
          signature={followupSignature}
          timezone={timezone}
        />
      )}
    </>
  )
}

/**
 * The flexible text takes the width left beside the checkbox, so a long resolution wraps there.
 */
const styles = StyleSheet.create({
  resolution: { flexDirection: 'row', alignItems: 'center', gap: 10 * scaleFactor },
  text: { flex: 1 },
})
