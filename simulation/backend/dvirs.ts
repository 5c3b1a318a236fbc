/*
 * Keeps vehicle inspection reports and leads them through their reviews. A report with defects
 * waits for support, then for a follow-up, and is then resolved, whereas one without defects is
 * resolved at once. Creating and updating both build a payload and pass it to `saveDVIR`, which
 * copies the status and version so that row and payload agree. The payload is what phones get, and
 * the row's own fields serve for finding reports and for access.
 */
import { BackendError } from 'app/models/BackendError'
import { DVIRResolutionType, DVIRStatus } from 'app/models/vehicleInspection/dvirConstants'
import { requireVersion } from './accounts'
import type { Call } from './Call'
import { requireMember } from './carriers'
import { nodes, pickFields, type Subject, takeLast } from './resolvers'
import type { DriverRow, DVIRRow, VehicleRow } from './tables'

export const dvirs = {
  mutations: {
    create_dvir({ vehicle_id, created_at, ...inspection }: CreateDVIRInput, call) {
      const { db } = call
      const driver = call.driver()
      const vehicle = db.vehicles.get(vehicle_id)
      if (!vehicle) throw new BackendError(BackendError.NodeNotFound)
      requireMember(vehicle.carrier_id, call)
      // The phone may not know that the report has already arrived.
      const existing = db.dvirs.find(
        dvir =>
          dvir.driver_id === driver.id &&
          dvir.vehicle_id === vehicle_id &&
          dvir.created_at === created_at,
      )
      if (existing) throw new BackendError(BackendError.NodeAlreadyExists, { node: existing.id })
      // The carrier's ID and the vehicle's ID and VIN come from the stored vehicle, while their
      // names, versions and the odometer come from the phone's input.
      const payload = {
        created_at,
        reporting_driver_id: driver.id,
        ...describeInspection(inspection, {
          carrier: { id: vehicle.carrier_id },
          vehicle: { id: vehicle.id, vin: vehicle.vin },
        }),
      }
      const { carrier_id } = vehicle
      // Leaves out status and payload, which `saveDVIR` fills in. Version 1 is the number that the
      // first update has to name.
      const row = { carrier_id, driver_id: driver.id, vehicle_id, created_at, version: 1 }
      return { dvir: saveDVIR({ ...row, id: db.createId() }, payload, call) }
    },

    // The caller's version is checked before any change is worked out, and the saved row gets the
    // next one: an update that names version 3 produces version 4. Fields of the payload that the
    // change doesn't mention are kept.
    update_dvir({ id, version, ...input }: UpdateDVIRInput, call) {
      const dvir = requireDVIR(id, call)
      requireVersion(version, dvir.version)
      const changes = describeUpdate(dvir, input, call)
      const row = { ...dvir, version: version + 1 }
      return { dvir: saveDVIR(row, { ...dvir.payload, ...changes }, call) }
    },
  },

  types: {
    Driver: {
      dvirs: ({ id }: DriverRow, { last }: { last: number }, { db }) =>
        nodes(takeLast(db.dvirs.filter(dvir => dvir.driver_id === id).sort(byInspection), last)),
    },
    Vehicle: {
      dvirs: ({ id }: VehicleRow, { last }: { last: number }, { db }) =>
        nodes(takeLast(db.dvirs.filter(dvir => dvir.vehicle_id === id).sort(byInspection), last)),
    },
    DVIR: {
      vehicle: ({ vehicle_id }: DVIRRow, _: object, { db }) => db.vehicles.get(vehicle_id),
    },
  },
} satisfies Subject

/**
 * Looks for the report first and checks membership of its carrier second, since the carrier is
 * known only from the row.
 */
function requireDVIR(id: string, call: Call) {
  const dvir = call.db.dvirs.get(id)
  if (!dvir) throw new BackendError(BackendError.NodeNotFound)
  requireMember(dvir.carrier_id, call)
  return dvir
}

function saveDVIR(
  row: Omit<DVIRRow, 'status' | 'payload'>,
  payload: Record<string, unknown>,
  { db }: Call,
) {
  // The payload decides the status. The row gets a copy, which `describeUpdate` later reads to see
  // which step is allowed.
  const status = String(payload.status)
  return db.dvirs.save({ ...row, status, payload: { ...payload, version: row.version } })
}

/** Returns the inspection as phones get it, with the carrier and vehicle as they were then. */
function describeInspection(
  {
    carrier_name,
    carrier_version,
    timezone,
    vehicle_version,
    vehicle_power_unit_number,
    vehicle_odometer,
    ...inspection
  }: Inspection,
  { carrier, vehicle }: { carrier: object; vehicle: object },
) {
  // Two defects give a pending support review with no resolution yet. An empty list gives a
  // resolved report with the resolution `NO_DEFECTS`, and no later update is accepted for it.
  const hasDefects = inspection.defects.length > 0
  return {
    ...inspection,
    carrier: { ...carrier, name: carrier_name, version: carrier_version, timezone },
    vehicle: {
      ...vehicle,
      version: vehicle_version,
      power_unit_number: vehicle_power_unit_number,
      odometer: vehicle_odometer,
    },
    status: hasDefects ? DVIRStatus.PENDING_SUPPORT_REVIEW : DVIRStatus.RESOLVED,
    resolution: hasDefects ? null : DVIRResolutionType.NO_DEFECTS,
  }
}

/**
 * Allows one step per update, depending on the current status. If several are sent, the first that
 * fits wins, so an edit goes before a mechanic's review.
 */
function describeUpdate(
  { payload, status }: DVIRRow,
  { edit, mechanic_review, followup_review }: Omit<UpdateDVIRInput, 'id' | 'version'>,
  call: Call,
) {
  if (edit && status === DVIRStatus.PENDING_SUPPORT_REVIEW) {
    // Carries over the IDs and the VIN, which an edit doesn't contain. `describeInspection` then
    // overwrites the other carrier and vehicle fields and derives the status anew, so an edit that
    // removes all defects resolves the report.
    const { carrier, vehicle } = payload as { carrier: object; vehicle: object }
    return describeInspection(pickFields(edit) as unknown as Inspection, { carrier, vehicle })
  }
  if (mechanic_review && status === DVIRStatus.PENDING_SUPPORT_REVIEW) {
    const { resolution, signature: support_signature } = mechanic_review
    return { status: DVIRStatus.PENDING_FOLLOWUP_REVIEW, resolution, support_signature }
  }
  if (followup_review && status === DVIRStatus.PENDING_FOLLOWUP_REVIEW) {
    // The follow-up is credited to the driver who sends it, who may differ from the one who
    // reported.
    const followup_driver_id = call.driver().id
    const followup_signature = followup_review.signature
    return { status: DVIRStatus.RESOLVED, followup_driver_id, followup_signature }
  }
  // Reached when no step was sent or the step doesn't suit the status, such as a follow-up before
  // the mechanic's review.
  throw new BackendError(BackendError.InvalidRequest)
}

/**
 * Orders by the time of inspection inside the payload, which is separate from the row's
 * `created_at`.
 */
const byInspection = (a: DVIRRow, b: DVIRRow) =>
  Date.parse(String(a.payload.inspected_at)) - Date.parse(String(b.payload.inspected_at))

interface Inspection {
  carrier_name: string | null
  carrier_version: string | null
  timezone: string | null
  vehicle_version: number | null
  vehicle_power_unit_number: string | null
  vehicle_odometer: number | null
  defects: readonly object[]
}

interface CreateDVIRInput extends Inspection {
  created_at: string
  vehicle_id: string
}

interface UpdateDVIRInput {
  id: string
  version: number
  edit?: (Inspection & { fields: string[] }) | null
  mechanic_review?: { resolution: string; signature: object } | null
  followup_review?: { signature: object | null } | null
}
