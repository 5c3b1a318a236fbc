/*
 * Splits one flat list of defects into a block for the truck and one for each trailer. A null unit
 * number selects the truck's defects, and the defaults let the truck's block render even without a
 * report.
 */
import {
  type DVIRDefect,
  type DVIRTrailer,
  getDefectsOf,
} from 'app/models/vehicleInspection/DVIRParts'
import { DVIRDefectsBlock } from './DVIRDefectsBlock'

interface ReportedDefectsProps {
  powerUnitNumber: string | null | undefined
  trailers?: readonly DVIRTrailer[]
  defects?: readonly DVIRDefect[]
}

/** Shows the signer all defects, first those of the truck, then those of each trailer. */
export const ReportedDefects = ({
  powerUnitNumber,
  trailers = [],
  defects = [],
}: ReportedDefectsProps) => (
  <>
    <DVIRDefectsBlock unitNumber={powerUnitNumber} defects={getDefectsOf(defects, null)} />
    {trailers.map(({ unitNumber }) => (
      <DVIRDefectsBlock
        key={unitNumber}
        isTrailer
        unitNumber={unitNumber}
        defects={getDefectsOf(defects, unitNumber)}
      />
    ))}
  </>
)
