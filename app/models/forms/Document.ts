import { assert } from 'app/core/assert'
import { Model, mapTable, Types } from '../RecordBase'
import { FormResponse } from './FormResponse'
import { coerce } from './TripWorkflowForm/coerce'

/** The photo that answers a field of the type "file". */
export class DocumentFileResponseValue extends Model.createType({
  name: 'DocumentFileResponseValue',
  fields: {
    /** Null until the backend has the file. */
    fileId: Types.STR({ serializedName: 'id' }),
    /** Relative to the library folder, or absolute. */
    path: Types.STR(),
  },
}) {}

/** The answer to a field of the type "object_ref", for example a vehicle. */
export class DocumentObjectResponseValue extends Model.createType({
  name: 'DocumentObjectResponseValue',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id' }),
    type: Types.STR(),
    displayName: Types.STR(),
  },
}) {}

/** A form of the carrier that the driver has filled in. */
export class Document extends mapTable({
  name: 'Document',
  tableName: 'document',
  fields: {
    id: Types.ID(),
    /** Null until the backend has the document. */
    remoteId: Types.STR({ backendName: 'id' }),
    version: Types.INT({ backendName: 'version' }),
    userId: Types.INT(),
    createdAt: Types.DATETIME({ backendName: 'created_at' }),
    updatedAt: Types.DATETIME({ backendName: 'updated_at' }),
    // Copied from the document's scheme.
    schemeRemoteId: Types.STR({ backendName: 'scheme_id' }),
    category: Types.STR({ backendName: 'category' }),
    title: Types.STR({ backendName: 'title' }),
    description: Types.STR({ backendName: 'description' }),
    icon: Types.STR({ backendName: 'icon' }),
    // Only set if the scheme requires them.
    latitude: Types.NUMBER({ backendName: 'latitude' }),
    longitude: Types.NUMBER({ backendName: 'longitude' }),
    loggerRemoteId: Types.STR({ backendName: 'logger_id' }),
    vehicleRemoteId: Types.STR({ backendName: 'vehicle_id' }),
    vehicleOdometer: Types.NUMBER({ backendName: 'vehicle_odometer' }),
    /** The phone's own IDs of truck and module, which may not have had backend IDs yet. */
    vehicleId: Types.INT(),
    loggerId: Types.INT(),
    responses: Types.LISTOF(FormResponse, {
      backendName: 'responses',
      deserialize: (responses: object[]) => responses.map(readResponse),
    }),
  },
}) {
  static fromBackend(data: object) {
    return new Document(Model.valuesFromBackend(data, Document))
  }

  toBackendCreate() {
    assert(this.remoteId === null, 'cannot create a document that already has a remoteId')
    const data = Model.serialize(this)
    return Object.fromEntries(
      Object.entries(Document.fields).flatMap(([name, { options }]) =>
        options.backendName && !givenByBackend.has(name) ? [[options.backendName, data[name]]] : [],
      ),
    )
  }
}

/** Not sent for a new document: the backend sets these fields, or knows them from the scheme. */
const givenByBackend: ReadonlySet<string> = new Set([
  'remoteId',
  'version',
  'updatedAt',
  'category',
  'title',
  'description',
  'icon',
] satisfies (keyof Document)[])

function readResponse(data: object) {
  const response = Model.deserialize(data, FormResponse)
  const { type, value, defaultValue } = response
  return response.clone({
    value: readValue(type, value),
    defaultValue: readValue(type, defaultValue),
  })
}

function readValue(type: string, value: unknown) {
  if (!value) return value
  if (type === 'file') return Model.deserialize(value, DocumentFileResponseValue)
  if (type === 'object_ref') return Model.deserialize(value, DocumentObjectResponseValue)
  return type === 'datetime' ? (coerce(value, type) ?? value) : value
}
