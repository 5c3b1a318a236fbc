import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { document } from '../nodes'
import type { Answer } from '../selection'
import type { DocumentOperations } from '../types'

export const documentOperations = (client: HttpClient): DocumentOperations => ({
  async getDocumentSchemes(accessToken, carrierId, after = null) {
    const { node } = await client.run(accessToken, documents.getDocumentSchemes, {
      carrier_id: carrierId,
      after,
      // Whoever has seen the earlier ones must learn that one was archived.
      include_archived: after !== null,
    })
    const { nodes, page_info } = node.document_schemes
    return {
      documentSchemes: nodes,
      cursor: nodes.length ? page_info.end_cursor : after,
      hasMorePages: page_info.has_next_page,
    }
  },

  async getDocumentScheme(accessToken, schemeId) {
    const { node } = await client.run(accessToken, documents.getDocumentScheme, { id: schemeId })
    return node
  },

  async getLastDocuments(accessToken, last) {
    const { viewer } = await client.run(accessToken, documents.getLastDocuments, { last })
    return viewer.documents.nodes.map(toResult)
  },

  async getDocumentById(accessToken, documentId) {
    const variables = { document_id: documentId }
    const { document } = await client.run(accessToken, documents.getDocument, variables)
    return document && toResult(document)
  },

  async createDocument(accessToken, input, files) {
    const attachments = Object.entries(files).map(([place, path]) => ({
      path,
      fields: [`input.responses.${place}`],
    }))
    const { document } = await client.mutate(accessToken, documents.createDocument, input, {
      attachments,
    })
    return document
  },

  getDocumentImage: (accessToken, fileId) => client.getImage(accessToken, 'files', fileId),
})

type DocumentNode = Answer<typeof document>

function toResult({ scheme, logger, vehicle, ...own }: DocumentNode) {
  const { id, ...summary } = scheme
  return {
    ...own,
    ...summary,
    scheme_id: id,
    ...(logger && { logger_id: logger.id }),
    ...(vehicle && { vehicle_id: vehicle.id }),
  }
}
