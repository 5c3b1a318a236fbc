/*
 * Receives the documents that drivers fill in and lists them together with the schemes they are
 * based on. A document is accepted only for an existing scheme of a carrier that passes
 * `requireMember`, and its files are stored apart, leaving just their IDs in the responses.
 * Schemes are read page by page, with a cursor made from the time of change and the ID.
 */
import { BackendError } from 'app/models/BackendError'
import type { Call } from './Call'
import { requireMember } from './carriers'
import { isUpload, saveFile } from './files'
import { nodes, now, type Subject, takeLast } from './resolvers'
import type { CarrierRow, DocumentRow, DocumentSchemeRow, DriverRow } from './tables'
import { refer } from './trips'

const PAGE_SIZE = 20

export const documents = {
  mutations: {
    create_document(input: CreateDocumentInput, call) {
      const { db } = call
      const driver = call.driver()
      const scheme = db.documentSchemes.get(input.scheme_id)
      if (!scheme) throw new BackendError(BackendError.NodeNotFound)
      requireMember(scheme.carrier_id, call)
      const { scheme_id, created_at } = input
      // The phone may not know that the document has already arrived.
      const existing = db.documents.find(
        document =>
          document.driver_id === driver.id &&
          document.scheme_id === scheme_id &&
          document.created_at === created_at,
      )
      // Hands back the ID of the stored document. As this comes before `keepFile`, a repeated
      // upload doesn't store its files again.
      if (existing) throw new BackendError(BackendError.NodeAlreadyExists, { node: existing.id })
      const document = db.documents.save({
        ...input,
        id: db.createId(),
        version: 1,
        driver_id: driver.id,
        updated_at: now(),
        responses: input.responses.map(response => ({
          ...response,
          value: keepFile(response.value, call),
          default_value: keepFile(response.default_value, call),
        })),
      })
      return { document }
    },
  },

  types: {
    Carrier: {
      document_schemes({ id }: CarrierRow, { after, include_archived }: SchemesArgs, call) {
        requireMember(id, call)
        // Keeps what lies strictly after the cursor, so the last scheme of one page isn't repeated
        // on the next. The order has to be that of the cursor, or pages would skip schemes.
        const schemes = call.db.documentSchemes
          .filter(scheme => scheme.carrier_id === id && (include_archived || !scheme.is_archived))
          .filter(scheme => !after || getCursor(scheme) > after)
          .sort((a, b) => (getCursor(a) < getCursor(b) ? -1 : 1))
        // With 45 schemes, the pages hold 20, 20 and 5. `has_next_page` is true for the first two,
        // because more remained than fitted. An empty page has no cursor.
        const page = schemes.slice(0, PAGE_SIZE)
        const last = page.at(-1)
        return {
          nodes: page,
          page_info: {
            end_cursor: last ? getCursor(last) : null,
            has_next_page: schemes.length > page.length,
          },
        }
      },
    },
    Driver: {
      // Sorts from oldest to newest before `takeLast`, so that the end of the list holds the
      // latest documents.
      documents({ id }: DriverRow, { last }: { last?: number | null }, { db }) {
        const own = db.documents.filter(document => document.driver_id === id)
        return nodes(takeLast(own.sort(byCreation), last))
      },
    },
    Document: {
      scheme: ({ scheme_id }: DocumentRow, _: object, { db }) => db.documentSchemes.get(scheme_id),
      logger: ({ logger_id }: DocumentRow) => refer(logger_id),
      vehicle: ({ vehicle_id }: DocumentRow) => refer(vehicle_id),
    },
  },
} satisfies Subject

/**
 * A response's value may be a file or plain data. Only a file is replaced, by an object with its
 * ID, and anything else passes through unchanged.
 */
const keepFile = (value: unknown, call: Call) =>
  isUpload(value) ? { id: saveFile(value, call).id } : value

/** Returns the scheme's position in the order of the latest changes. */
const getCursor = ({ updated_at, id }: DocumentSchemeRow) => `${updated_at}/${id}`

const byCreation = (a: DocumentRow, b: DocumentRow) =>
  Date.parse(a.created_at) - Date.parse(b.created_at)

interface SchemesArgs {
  after?: string | null
  include_archived?: boolean | null
}

interface CreateDocumentInput extends Pick<DocumentRow, 'logger_id' | 'vehicle_id'> {
  created_at: string
  scheme_id: string
  responses: { value: unknown; default_value: unknown }[]
}
