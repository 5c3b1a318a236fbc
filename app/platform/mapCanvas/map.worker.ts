import 'maplibre-gl/dist/maplibre-gl-csp-worker'

interface MapWorker {
  addProtocol(
    name: string,
    load: (request: { url: string }, controller: AbortController) => Promise<{ data: unknown }>,
  ): void
  postMessage(message: { data?: { data?: unknown } }, transfer?: unknown): void
}

const worker = self as unknown as MapWorker

// Read `blob:` addresses here. Otherwise, the worker would ask the page to read them, which would
// freeze the page.
for (const name of ['blob:http', 'blob:https'])
  worker.addProtocol(name, async ({ url }, { signal }) => {
    const file = await fetch(url, { signal })
    return { data: await file.json() }
  })

// Don't send the data back to the page, because receiving it would also freeze the page.
const send = worker.postMessage.bind(worker)
worker.postMessage = (message, transfer) => {
  if (message.data?.data) message.data.data = undefined
  send(message, transfer)
}
