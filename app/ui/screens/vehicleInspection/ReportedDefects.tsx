import type { DVIRDefect, DVIRTrailer } from 'app/models/inspection/DVIRParts'
import { DVIRDefectsBlock } from './DVIRDefectsBlock'

interface ReportedDefectsProps {
  powerUnitNumber: string | null | undefined
  trailers?: readonly DVIRTrailer[]
  defects?: readonly DVIRDefect[]
}

/** What whoever signs has to know, truck and trailers one after the other. */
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

/** Null stands for the truck. */
export const getDefectsOf = (defects: readonly DVIRDefect[] = [], trailerNumber: string | null) =>
  defects.filter(({ trailer }) => trailer === trailerNumber)
