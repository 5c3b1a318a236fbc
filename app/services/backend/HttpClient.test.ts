/*
 * Tests the HTTP backend against a local server that records what it receives, so both the bytes
 * sent and the results returned can be checked. A test sets the server's reply with `answer` or
 * takes over the raw response with `handle`, then calls the backend and inspects `requests`, the
 * result or the error. Besides headers, uploads and downloads, the tests cover how failures are
 * sorted into error codes and which requests listeners hear about. Files are really written, so
 * leftovers in the temporary folder can be detected.
 */
import type { ServerResponse } from 'node:http'
import { BackendError, isLastingRefusal } from 'app/models/BackendError'
import { files } from 'app/platform/files'
import { startBackend } from 'simulation/testing/httpServer'
import { expect, test } from 'vitest'
import { createHttpBackend } from './createHttpBackend'
import { HttpClient } from './HttpClient'

/**
 * All tests share this server. They read `requests` from index 0, so the list has to be empty when
 * a test begins.
 */
const server = await startBackend()

const install = { installId: 'abc', installSecret: 'def' }

test('every request identifies its sender, and each kind of credentials has its own format', async () => {
  const { backend, requests } = server
  server.answer({ data: { response: { app_install: { install_id: 'abc' }, secret: 'def' } } })
  expect(await backend.createAppInstall('app', 'Zoë’s phone')).toEqual(install)
  await backend.setFcmToken(install, 'push')
  server.answer({ data: { response: { user: { id: '1', email: 'a@b.c' }, access_token: 'T' } } })
  await backend.changePassword({ username: 'zoë', password: 'пароль' }, 'new')
  server.answer({ data: { response: { access_token: 'chat' } } })
  await backend.renewTwilioAccessToken('T', { services: ['chat'] })

  // In the order of the calls: creating an installation needs no credentials, the push token goes
  // with those of the installation, the password change with user name and password in UTF-8, and
  // the chat token with the access token.
  expect(requests.map(({ headers }) => headers.authorization)).toEqual([
    undefined,
    'Basic YWJjOmRlZg==',
    `Basic ${Buffer.from('zoë:пароль').toString('base64')}`,
    'JWT T',
  ])
  for (const { method, url, headers } of requests) {
    expect([method, url]).toEqual(['POST', '/v1/graphql'])
    expect(headers).toMatchObject({
      accept: 'application/json',
      'content-type': 'application/json',
      'user-agent': expect.stringMatching(/^Korvanta\/.+ \(.+; .+; Scale\/\d\.\d\d\)$/),
      'x-app-id': expect.any(String),
      'x-app-version': expect.stringMatching(/^\S+ \(.+\)$/),
      'x-device-hardware': expect.any(String),
      'x-device-id': expect.any(String),
      'x-device-os': expect.any(String),
      'x-screen-scale': expect.stringMatching(/^\d\.\d\d$/),
    })
  }
})

test.each<[number, string, boolean?]>([
  [400, 'InvalidRequest', true],
  // The next request may succeed after an expired login, a slow connection or too many requests.
  [401, 'InvalidRequest'],
  [408, 'InvalidRequest'],
  [429, 'InvalidRequest'],
  [498, 'InvalidRequest', true],
  [499, 'ConnectionFailed'],
  [500, 'InternalError'],
  [501, 'InternalError'],
  [502, 'ConnectionFailed'],
  [504, 'ConnectionFailed'],
  [505, 'InternalError'],
])(
  'a response with status %d is reported as %s, whatever its body says',
  async (status, code, isLasting = false) => {
    const { backend } = server
    // The body names another error code and is never completed, so the expected code can only come
    // from the status, without waiting for the rest.
    server.handle = (_, response) => {
      response.writeHead(status, { 'x-request-id': 'R1' })
      // The rest of the response never arrives.
      response.write('{"errors": [{"code": "StaleOperation"}]')
    }
    // Turns the rejection into a value, so that several checks can be made on the same error.
    const error = await backend.getVehicleById('T', '1').catch(error => error)
    expect(error).toBeInstanceOf(BackendError)
    expect(error).toMatchObject({ code, xrid: 'R1', response: { status } })
    expect(isLastingRefusal(error)).toBe(isLasting)
    // Errors are logged and reported, so they must not contain the access token.
    expect(JSON.stringify(error)).not.toContain('JWT T')
  },
)

test('the first error of a response is the one that counts', async () => {
  const { backend } = server
  const errors = [{ code: 'NodeAlreadyExists', node: '7' }, { code: 'StaleOperation' }]
  // The header name is in capitals on purpose: `xrid` must be found regardless of case.
  server.answer({ data: null, errors }, { 'X-REQUEST-ID': 'R2' })
  await expect(backend.createDVIR('T', {})).rejects.toMatchObject({
    code: 'NodeAlreadyExists',
    xrid: 'R2',
    errors,
  })

  // A code the app doesn't know becomes `InternalError`, and without a request ID in the headers
  // `xrid` is a dash.
  server.answer({ errors: [{ code: 'NotYetInvented' }] })
  await expect(backend.createDVIR('T', {})).rejects.toMatchObject({
    name: 'BackendError',
    code: 'InternalError',
    xrid: '-',
  })

  // An empty error list doesn't count as a failure.
  server.answer({ errors: [], data: { response: { dvir: { id: '7', version: 1 } } } })
  expect(await backend.createDVIR('T', {})).toEqual({ id: '7', version: 1 })
})

/**
 * Announces 1000 bytes but sends only 10, so the client keeps waiting for the rest.
 */
const begin = (response: ServerResponse, length = 1000) => {
  response.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': length })
  response.write('{"data": {')
}

// `begin` returns undefined, so in the last case `??` goes on to the timer. It cuts the connection
// after 20 ms, well before the timeout of 200 ms.
test.each<[string, (response: ServerResponse) => void]>([
  ['no response', () => {}],
  ['an incomplete response', response => begin(response)],
  ['a lost connection', response => response.socket?.destroy()],
  [
    'a connection that is lost during the response',
    response => begin(response) ?? setTimeout(() => response.socket?.destroy(), 20),
  ],
])('a request with %s fails as ConnectionFailed', async (_, handle) => {
  const { apiUrl, backend } = server
  server.handle = (_, response) => handle(response)
  const url = `${apiUrl}/x`
  // `allSettled` collects all three rejections, where `all` would stop at the first one.
  const failures = await Promise.allSettled([
    backend.getJSON({ url, timeout: 200 }),
    backend.getFile({ url, timeout: 200 }),
    backend.ping(200),
  ])
  // `response` must be undefined even where a status of 200 had arrived, because the request as a
  // whole got no usable answer.
  const reason = { code: 'ConnectionFailed', xrid: '-', response: undefined }
  expect(failures).toMatchObject([{ reason }, { reason }, { reason }])
  // A download that breaks off must not leave a partial file behind.
  expect(await files.list(files.temporary)).toEqual([])
})

test('a response whose body never ends on the phone times out', async () => {
  // The response arrives at once, but its stream neither delivers data nor closes. This `fetch`
  // also ignores its arguments, so an abort signal has no effect on it and the timeout must work
  // without its help.
  const forgetful = async () => new Response(new ReadableStream())
  const client = new HttpClient({ apiUrl: '', fetch: forgetful })
  const failure = { code: 'ConnectionFailed' }
  await expect(client.getJSON({ url: '/x', timeout: 50 })).rejects.toMatchObject(failure)
})

test('an endless response is canceled', async () => {
  const megabyte = Buffer.alloc(2 ** 20, ' ')
  let sent = 0
  server.handle = (_, response) => {
    const more = () => {
      // `write` returns false once the buffer is full. The loop then pauses until `drain`, so the
      // server sends no faster than the client reads, and it ends when the client closes the
      // connection.
      while (!response.destroyed && response.write(megabyte)) sent++
    }
    response.on('drain', more)
    more()
  }
  await expect(server.backend.getDVIR('T', '1')).rejects.toMatchObject({
    code: 'InternalError',
    message: 'The answer of the server is too large.',
  })
  expect(sent).toBeLessThan(60)
})

test('listeners are notified of requests that wait their turn, and of no others', async () => {
  const { apiUrl, backend } = server
  const heard: string[] = []
  const listeners = {
    request: ({ url }: { url: string }) => heard.push(`request ${url.slice(apiUrl.length)}`),
    response: ({ status }: { status: number }) => heard.push(`response ${status}`),
    error: ({ name }: Error) => heard.push(`error ${name}`),
  }
  backend.addListener('request', listeners.request)
  backend.addListener('response', listeners.response)
  backend.addListener('error', listeners.error)

  server.answer({ data: { response: { transaction_id: 5 } } })
  const report = {
    createdTime: Temporal.Instant.from('2024-03-01T00:00:00Z'),
    lastSentryEvent: null,
    logs: [],
  }
  // The server sends the number 5, but the backend returns IDs as text.
  expect(await backend.saveClientDiagnosticsForUser('T', report)).toBe('5')
  expect((await backend.ping(1000)).headers.get('date')).toMatch(/GMT$/)
  // Both calls above skip the queue, so the listeners heard nothing.
  expect(heard).toEqual([])

  await backend.getJSON({ url: `${apiUrl}/list` })
  // A refusal with a status is reported as a `response`, although the call itself is rejected.
  server.handle = (_, response) => response.writeHead(403).end()
  await backend.getJSON({ url: `${apiUrl}/forbidden` }).catch(() => {})
  // For example, the login page of a Wi-Fi network.
  server.handle = (_, response) => response.end('<html>')
  // The status is 200, but the body isn't JSON. Such a failure carries no `response`, so listeners
  // hear an `error` instead.
  await expect(backend.getDVIR('T', '1')).rejects.toMatchObject({ code: 'InternalError' })
  // From here on `request` is no longer recorded, which is why the last call adds only its error.
  backend.removeListener('request', listeners.request)
  // Listeners are told before the caller's `catch` runs, so `error Error` precedes the message in
  // the list.
  await backend
    .getJSON({ url: `${apiUrl}/list`, body: 'x' })
    .catch(error => heard.push(error.message))
  expect(heard).toEqual([
    'request /list',
    'response 200',
    'request /forbidden',
    'response 403',
    'request /v1/graphql',
    'error BackendError',
    'error Error',
    'must specify a content-type with a body',
  ])
})

test('files are uploaded and downloaded without changes', async () => {
  const { apiUrl, backend, requests } = server
  // Values wrap at 256, for example index 37 gives 259 and is stored as 3. Thus every byte value
  // occurs, and treating the content as text anywhere would change it.
  const content = new Uint8Array(3_000_000).map((_, index) => index * 7)
  const path = `${files.documents}/report ä.pdf`
  await files.createFolder(files.documents)
  await files.write(path, content)
  server.answer({ id: 'F1' })
  expect(await backend.uploadFileAtPath('T', path)).toBe('F1')
  expect(requests[0]).toMatchObject({
    method: 'POST',
    url: '/v1/files',
    headers: { authorization: 'JWT T', 'content-type': 'application/pdf' },
  })
  expect(Buffer.compare(requests[0].body, content)).toBe(0)
  // This file doesn't exist. The upload must fail before anything is sent, or the list of requests
  // checked below would have an extra entry.
  await expect(backend.uploadFileAtPath('T', `${path}x`)).rejects.toThrow()

  server.handle = ({ url }, response) =>
    response
      .writeHead(200, { 'Content-Type': url!.includes('avatars') ? 'image/jpeg' : 'image/webp' })
      .end(content)
  // Unescaped, the question mark would start a query and cut the ID short.
  const avatar = await backend.getDriverAvatar('T', 'a b?')
  const image = await backend.getDocumentImage('T', '7')
  expect(requests.slice(1)).toMatchObject([
    {
      method: 'GET',
      url: '/v1/avatars/a%20b%3F',
      headers: { accept: 'image/*', authorization: 'JWT T' },
    },
    { method: 'GET', url: '/v1/files/7' },
  ])
  expect(avatar.path).toMatch(/\.jpg$/)
  // The type is `image/webp` here, which gets the general extension `.dat`.
  expect(image.path).toMatch(/\.dat$/)
  expect(Buffer.compare(await files.readBytes(avatar.path), content)).toBe(0)

  const target = `${files.documents}/firmware`
  const firmware = await backend.getFile({
    url: `${apiUrl}/fw`,
    headers: { Accept: '*/*' },
    path: target,
  })
  expect(firmware.path).toBe(target)
  expect(await files.size(target)).toBe(content.length)
  expect(requests.at(-1)!.headers).toMatchObject({ accept: '*/*' })
  // `getFile` takes a complete URL that needn't belong to the backend, so without credentials no
  // authorization may be sent.
  expect(requests.at(-1)!.headers.authorization).toBeUndefined()

  for (const id of ['../7', 'a/b', 'a\\b', 'a%2Fb', '..', '.', '']) {
    await expect(backend.getDocumentImage('T', id)).rejects.toMatchObject({
      code: 'InvalidRequest',
    })
  }
  // One upload and three downloads. The seven IDs above were refused before a request was made.
  expect(requests).toHaveLength(4)

  // A Wi-Fi network asks the driver to log in.
  const kept = await files.list(files.temporary)
  server.handle = (_, response) =>
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end('<p>Welcome')
  await expect(backend.getDocumentImage('T', '7')).rejects.toMatchObject({
    code: 'ConnectionFailed',
  })
  // The login page had already been written to a temporary file, which must be gone again.
  expect(await files.list(files.temporary)).toEqual(kept)

  server.answer({ id: '' })
  await expect(backend.uploadFileAtPath('T', path)).rejects.toThrow()
})

test('pictures are sent together with the operation that needs them', async () => {
  const { backend, requests } = server
  const paths = ['one.png', 'two "ä".jpg'].map(name => `${files.temporary}/${name}`)
  // Each file contains its own path, so the check at the end shows whether a picture ended up in
  // the right part.
  for (const path of paths) await files.write(path, path)
  const input = { responses: [{ value: 'local', default_value: 'local' }, { value: 5 }] }
  server.answer({ data: { response: { document: { id: '1', version: 1, responses: [] } } } })
  // The keys are paths below `responses`: `0.value` becomes `variables.input.responses.0.value` in
  // the `map` part.
  await backend.createDocument('T', input, { '0.value': paths[0], '0.default_value': paths[1] })

  const { headers, body } = requests[0]
  const type = headers['content-type']!
  // Wrapping the body in a `Response` lets the platform parse the multipart data, including its
  // boundary.
  const sent = new Response(new Uint8Array(body), { headers: { 'Content-Type': type } })
  const form = new Map((await sent.formData()) as unknown as Iterable<[string, string | File]>)
  // The order matters: in GraphQL multipart requests, `operations` comes first, then `map`, then
  // the files.
  expect([...form.keys()]).toEqual(['operations', 'map', '0', '1'])
  expect(JSON.parse(form.get('operations') as string)).toEqual({
    query: expect.stringContaining('create_document(input: $input)'),
    variables: { input: { responses: [{ value: null, default_value: null }, { value: 5 }] } },
  })
  expect(JSON.parse(form.get('map') as string)).toEqual({
    0: ['variables.input.responses.0.value'],
    1: ['variables.input.responses.0.default_value'],
  })
  const pictures = ['0', '1'].map(name => form.get(name) as File)
  expect(pictures.map(picture => picture.type)).toEqual(['image/png', 'image/jpeg'])
  expect(await Promise.all(pictures.map(picture => picture.text()))).toEqual(paths)
  // The local paths are replaced by null only in what is sent. The caller's object must stay as it
  // was.
  expect(input.responses[0].value).toBe('local')
})

test('a receipt with a photo has more time than other requests, for slow connections', async () => {
  // The answer below takes 200 ms, so this default alone would let the request fail.
  const backend = createHttpBackend({ apiUrl: server.apiUrl, defaultTimeout: 50 })
  server.answer({ data: { response: { document: { id: '1', version: 1, responses: [] } } } })
  // `answer` has just installed this handler. It is kept so that the delayed one can call it.
  const { handle } = server
  server.handle = (...exchange) => void setTimeout(() => handle(...exchange), 200)
  const photo = `${files.temporary}/receipt.jpg`
  await files.write(photo, 'the receipt')
  const input = { responses: [{ value: 'local' }] }
  expect(await backend.createDocument('T', input, { '0.value': photo })).toMatchObject({ id: '1' })
})
