import { createResponse, type SubmittedResponse } from '../forms/ActiveForm'
import type { CoDriver } from '../log/DailyLogParts'

interface Header {
  coDriver: CoDriver | null
  shippingInfo: string
  trailerInfo: string | null
}

/** Returns what the driver confirmed for the log's header before a trip, with the old values. */
export function buildTripConfigResponses(
  log: Header,
  confirmed: Header,
  timestamp: Temporal.Instant,
): Readonly<Record<string, SubmittedResponse>> {
  const compare = (getValue: (header: Header) => string | null | undefined) =>
    createResponse('text', getValue(confirmed) ?? null, getValue(log) ?? null, timestamp)
  return {
    has_co_driver: createResponse(
      'bool',
      confirmed.coDriver !== null,
      log.coDriver !== null,
      timestamp,
    ),
    'co_driver.id': compare(({ coDriver }) => coDriver?.remoteId),
    'co_driver.first_name': compare(({ coDriver }) => coDriver?.firstName),
    'co_driver.last_name': compare(({ coDriver }) => coDriver?.lastName),
    'co_driver.email': compare(({ coDriver }) => coDriver?.email),
    shipping_info: compare(({ shippingInfo }) => shippingInfo),
    trailer_info: compare(({ trailerInfo }) => trailerInfo),
  }
}

/** Returns the result of an inspection, for the trip's task that asked for it. */
export const buildInspectionResponses = (inspectedAt: Temporal.Instant, hasDefects: boolean) => ({
  inspected_at: createResponse('datetime', inspectedAt.toString({ fractionalSecondDigits: 3 })),
  has_defects: createResponse('bool', hasDefects),
})
