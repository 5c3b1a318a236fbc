/*
 * Runs the document and scheme operations against a test database and checks sort order, filters
 * and required owners. Records are saved first, then queries are compared by ID, so the expected
 * numbers follow the order of saving.
 */
import { Document } from 'app/models/forms/Document'
import { DocumentScheme } from 'app/models/forms/DocumentScheme'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as documents from './documents'

const hour = (hours: number) => Temporal.Instant.fromEpochMilliseconds(hours * 3_600_000)

test('document schemes are sorted by title', async () => {
  const db = await openTestDatabase()
  const schemes = ['Fuel', 'Bill'].map(title => new DocumentScheme({ title, carrierId: 1 }))
  await saveAll(db, schemes.map(documents.saveDocumentScheme))
  // Fuel was saved first and has ID 1, so sorting by title puts Bill, ID 2, in front.
  expect(await findIds(db, documents.getDocumentSchemesByCarrier(1))).toEqual([2, 1])
  expect(() => documents.saveDocumentScheme(new DocumentScheme())).toThrow(
    'documentScheme.carrierId is required',
  )
})

test('documents are sorted newest first', async () => {
  const db = await openTestDatabase()
  const saved = [
    new Document({ userId: 1, createdAt: hour(2) }),
    new Document({ userId: 1, createdAt: hour(3), remoteId: 'document-2' }),
    new Document({ userId: 1, createdAt: hour(1) }),
    new Document({ userId: 2, createdAt: hour(4) }),
  ]
  // The creation times are out of step with the IDs, so ID order can't pass for newest first.
  await saveAll(db, saved.map(documents.saveDocument))
  const cases = [
    [documents.getLastDocuments(1), [2, 1, 3]],
    [documents.getLastDocuments(1, 2), [2, 1]],
    [documents.getNewDocuments(1), [1, 3]],
    [documents.findDocumentByRemoteId(1, 'document-2'), 2],
    [documents.findDocumentByRemoteId(2, 'document-2'), null],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)

  // The clone supplies the ID because the objects in this array were built without one.
  expect(await db.dispatch(documents.deleteDocument(saved[0].clone({ id: 1 })))).toBe(1)
  expect(await findIds(db, documents.getNewDocuments(1))).toEqual([3])
  expect(() => documents.saveDocument(new Document())).toThrow('document.userId is required')
})
