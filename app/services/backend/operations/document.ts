import type { HttpClient } from '../HttpClient'
import { mutation, query } from '../operation'
import {
  type Answer,
  array,
  decimal,
  flag,
  integer,
  json,
  list,
  node,
  nodes,
  object,
  on,
  optional,
  text,
} from '../selection'

const schemeSummaryFields = optional({
  category: text,
  title: text,
  description: text,
  icon: text,
})

/** The input of `DocumentScheme.fromBackend`. */
const schemeFields = {
  id: text,
  ...optional({ created_at: text, updated_at: text }),
  ...schemeSummaryFields,
  ...optional({
    requires_location: flag,
    requires_vehicle: flag,
    is_archived: flag,
    default_sort_field: text,
    // These are checked later. If a scheme is invalid, it is requested again.
    sortable_fields: json,
    fields: json,
    template: text,
  }),
}

const documentFields = {
  id: text,
  version: integer,
  ...optional({ created_at: text, updated_at: text }),
  scheme: object({ id: text, ...schemeSummaryFields }),
  ...optional({
    latitude: decimal,
    longitude: decimal,
    logger: object({ id: text }),
    vehicle: object({ id: text }),
    vehicle_odometer: decimal,
    responses: array,
  }),
}

export const documentOperations = {
  /** Returns one page of document schemes. After the first page, it includes archived ones. */
  getDocumentSchemes: query(
    '$carrier_id: ID!, $after: String, $include_archived: Boolean',
    {
      node: node('Carrier', 'id: $carrier_id', {
        document_schemes: object(
          {
            nodes: list(schemeFields),
            page_info: object({ has_next_page: flag, ...optional({ end_cursor: text }) }),
          },
          'document_schemes(after: $after, include_archived: $include_archived, sort_key: UPDATED_AT)',
        ),
      }),
    },
    async (ask, accessToken: string, carrierId: string, after: string | null = null) => {
      const { node } = await ask(accessToken, {
        carrier_id: carrierId,
        after,
        // The phone already has earlier schemes, and must notice if one was archived.
        include_archived: after !== null,
      })
      const { nodes, page_info } = node.document_schemes
      return {
        documentSchemes: nodes,
        /** Where the next page starts. If this page is empty, the cursor stays the same. */
        cursor: nodes.length ? page_info.end_cursor : after,
        hasMorePages: page_info.has_next_page,
      }
    },
  ),

  getDocumentScheme: query(
    '$id: ID!',
    { node: node('DocumentScheme', 'id: $id', schemeFields) },
    async (ask, accessToken: string, schemeId: string) => {
      const { node } = await ask(accessToken, { id: schemeId })
      return node
    },
  ),

  getLastDocuments: query(
    '$last: Int',
    {
      viewer: on('Driver', {
        documents: nodes(documentFields, 'documents(last: $last, sort_key: CREATED_AT)'),
      }),
    },
    async (ask, accessToken: string, last: number) => {
      const { viewer } = await ask(accessToken, { last })
      return viewer.documents.nodes.map(toResult)
    },
  ),

  getDocumentById: query(
    '$document_id: ID!',
    optional({ document: node('Document', 'id: $document_id', documentFields) }),
    async (ask, accessToken: string, documentId: string) => {
      const { document } = await ask(accessToken, { document_id: documentId })
      return document && toResult(document)
    },
  ),

  /**
   * `input` is the result of `Document.toBackendCreate`. `files` has local paths, by their place in
   * `responses`, such as "2.value".
   */
  createDocument: mutation(
    'create_document',
    'CreateDocumentInput',
    { document: object({ id: text, version: integer, ...optional({ responses: array }) }) },
    async (send, accessToken: string, input: object, files: Readonly<Record<string, string>>) => {
      const attachments = Object.entries(files).map(([place, path]) => ({
        path,
        fields: [`input.responses.${place}`],
      }))
      const { document } = await send(accessToken, input, { attachments })
      return document
    },
  ),

  /** Downloads the image to a temporary file. */
  getDocumentImage: (client: HttpClient, accessToken: string, fileId: string) =>
    client.getImage(accessToken, 'files', fileId),
}

/** Returns the input of `Document.fromBackend`. */
function toResult({ scheme, logger, vehicle, ...own }: Answer<typeof documentFields>) {
  const { id, ...summary } = scheme
  return {
    ...own,
    ...summary,
    scheme_id: id,
    ...(logger && { logger_id: logger.id }),
    ...(vehicle && { vehicle_id: vehicle.id }),
  }
}
