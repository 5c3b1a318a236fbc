/*
 * Checks the path of a document from the backend to typed answers, through the stored column and
 * back to the backend's format, and the form description that a scheme yields.
 */
import { expect, test } from 'vitest'
import { Model } from '../RecordBase'
import { Document, DocumentFileResponseValue, DocumentObjectResponseValue } from './Document'
import { DocumentScheme } from './DocumentScheme'

const time = '2024-03-10T12:00:00.000Z'
const answer = (type: string, value: unknown, default_value: unknown = null) => ({
  type,
  name: type,
  value,
  default_value,
  created_at: time,
  pristine: false,
})
/**
 * Holds exactly the fields that `toBackendCreate` sends, so that the result can be compared with
 * it as a whole.
 */
const data = {
  created_at: time,
  scheme_id: 's1',
  latitude: 41.5,
  longitude: null,
  logger_id: 'l1',
  vehicle_id: 'v1',
  vehicle_odometer: 12.5,
  responses: [
    answer('file', { id: 'f1', path: 'a.jpg' }),
    answer('file', null),
    answer('object_ref', { id: 'v1', type: 'Vehicle', display_name: 'T7' }),
    answer('datetime', time),
    answer('text', 'yes', 'no'),
  ],
}

test('the answers in a document are records, even after a restart, and are sent back unchanged', () => {
  const document = Document.fromBackend({ ...data, id: 'd1', version: 2, category: 'fuel' })
  expect(document).toMatchObject({ id: null, remoteId: 'd1', schemeRemoteId: 's1' })
  expect(document.responses.map(response => response.value)).toEqual([
    new DocumentFileResponseValue({ fileId: 'f1', path: 'a.jpg' }),
    null,
    new DocumentObjectResponseValue({ remoteId: 'v1', type: 'Vehicle', displayName: 'T7' }),
    Temporal.Instant.from(time),
    'yes',
  ])

  // Writes the column as it is stored and reads it back, which must restore the record classes and
  // the instant, not plain objects and text.
  const responses = Model.getType(document).serializeColumn('responses', document)
  expect(Document.fromRow({ responses }).responses).toEqual(document.responses)
  // Clearing `remoteId` makes the document count as new. The version and category given above are
  // left out of the result.
  expect(document.clone({ remoteId: null }).toBackendCreate()).toEqual(data)
  expect(() => document.toBackendCreate()).toThrow(
    'cannot create a document that already has a remoteId',
  )
})

test('a document scheme has the description of its form', () => {
  const fields = [{ name: 'a', type: 'text' }]
  const scheme = DocumentScheme.fromBackend({
    id: 's1',
    category: 'fuel',
    fields,
    template: '<Form/>',
  })
  expect(scheme).toMatchObject({ id: null, carrierId: null, remoteId: 's1' })
  expect(scheme.properties).toEqual({ name: 'fuel', fields, template: '<Form/>' })
})
