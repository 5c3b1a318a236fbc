/*
 * Checks the backend's requests in three ways: against the GraphQL schema, for complete coverage
 * by `calls`, and for how each call handles bad and minimal responses. The calls go over HTTP to a
 * simulated server that all tests share, and each test sets the server's reply before it calls.
 * `requests` links the parts: its `text` is compared with what was sent, and its `data` reader is
 * used to work out the smallest answer that a query accepts.
 */
import { getValueForKeyPath, setValueForKeyPath } from 'app/core/keyPath'
import { BackendError } from 'app/models/BackendError'
import { Device } from 'app/models/vehicle/Device'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { buildSchema, parse, validate } from 'graphql'
import { schemaText } from 'simulation/backend/schema'
import { startBackend } from 'simulation/testing/httpServer'
import { expect, test } from 'vitest'
import { requests } from './operation'
import type { Backend } from './types'

const server = await startBackend()

const install = { installId: 'abc', installSecret: 'def' }
const carrier = { remoteId: '5' }
const report = {
  createdTime: Temporal.Instant.from('2024-03-01T00:00:00Z'),
  lastSentryEvent: null,
  logs: [],
}

/**
 * The keys become test names. Where an option selects a different query, each choice needs its own
 * entry. One entry is enough for saving diagnostics, because its three methods share one mutation.
 * Methods that only download or upload through the client, such as `getDriverAvatar`, have no
 * query text to compare.
 */
const calls: Record<string, (backend: Backend) => Promise<unknown>> = {
  createAppInstall: b => b.createAppInstall('app', 'phone'),
  setFcmToken: b => b.setFcmToken(install, 'token'),
  createAccount: b => b.createAccount(install, 'a@b.c', 'pw'),
  login: b => b.login(install, 'a@b.c', 'pw'),
  requestResetPassword: b => b.requestResetPassword(install, 'a@b.c'),
  resetPassword: b => b.resetPassword(install, 'a@b.c', '123456', 'pw'),
  changePassword: b => b.changePassword({ username: 'a@b.c', password: 'pw' }, 'new'),
  lockDriverToAppInstall: b => b.lockDriverToAppInstall('T'),
  unlockDriverFromAppInstall: b => b.unlockDriverFromAppInstall('T'),
  getDriverInfo: b => b.getDriverInfo('T', { driverId: '1' }),
  'getDriverInfo with a carrier': b => b.getDriverInfo('T', { driverId: '1', carrierId: '5' }),
  updateDriverInfo: b => b.updateDriverInfo('T', 3, { avatar: null }),
  renewTwilioAccessToken: b => b.renewTwilioAccessToken('T', { services: ['chat'] }),
  carrierSearch: b => b.carrierSearch('T', 'x'),
  getPublicCarrierSummary: b => b.getPublicCarrierSummary('T', '5'),
  getCarrierForUser: b => b.getCarrierForUser('T', '5'),
  requestJoinCarrier: b => b.requestJoinCarrier('T', '5'),
  cancelRequestJoinCarrier: b => b.cancelRequestJoinCarrier('T', '5'),
  getInvitationStatus: b => b.getInvitationStatus('T'),
  respondToInvitation: b => b.respondToInvitation('T', '5', true),
  driverSearch: b => b.driverSearch('T', 'x', carrier),
  getDeviceByNameAndSerial: b => b.getDeviceByNameAndSerial('T', 'PT30', '1'),
  createDevice: b => b.createDevice('T', new Device()),
  uploadRawData: b => b.uploadRawData('T', '7', ['a'], [[1]]),
  getVehicleByVin: b => b.getVehicleByVin('T', 'VIN'),
  getVehicleById: b => b.getVehicleById('T', '8'),
  createVehicle: b => b.createVehicle('T', new Vehicle()),
  updateVehicle: b => b.updateVehicle('T', new Vehicle()),
  vehicleSearch: b => b.vehicleSearch('T', 'x', carrier),
  getDailyLogs: b => b.getDailyLogs('T'),
  updateDailyLogs: b => b.updateDailyLogs('T', [], [], null),
  getPendingChangeRequests: b => b.getPendingChangeRequests('T', '2024-03-01'),
  getChangeRequestInfo: b => b.getChangeRequestInfo('T', '9'),
  getCoDriverChangeRequests: b => b.getCoDriverChangeRequests('T', '2', 'lock'),
  assignDrivingTimeToCoDriver: b => b.assignDrivingTimeToCoDriver('T', {}),
  getDVIRsByUser: b => b.getDVIRsByUser('T', '1', 15),
  getDVIRsByVehicle: b => b.getDVIRsByVehicle('T', '8', 5),
  getDVIR: b => b.getDVIR('T', '3'),
  createDVIR: b => b.createDVIR('T', {}),
  updateDVIR: b => b.updateDVIR('T', {}),
  getTripWorkflowSummaries: b => b.getTripWorkflowSummaries('T'),
  getTripWorkflowSummaryById: b => b.getTripWorkflowSummaryById('T', '4'),
  'getTripWorkflowSummaryById without events': b =>
    b.getTripWorkflowSummaryById('T', '4', { includeEvents: false }),
  getTripWorkflowChangesById: b => b.getTripWorkflowChangesById('T', '4', 'hash'),
  'getTripWorkflowChangesById without events': b =>
    b.getTripWorkflowChangesById('T', '4', 'hash', { includeEvents: false }),
  saveTripWorkflowEvents: b => b.saveTripWorkflowEvents('T', '4', 'hash', []),
  respondToTripWorkflowRequest: b => b.respondToTripWorkflowRequest('T', '4', true, null),
  getDocumentSchemes: b => b.getDocumentSchemes('T', '5'),
  getDocumentScheme: b => b.getDocumentScheme('T', '6'),
  getLastDocuments: b => b.getLastDocuments('T', 20),
  getDocumentById: b => b.getDocumentById('T', '6'),
  createDocument: b => b.createDocument('T', {}, {}),
  createReport: b => b.createReport('T', {}),
  sendReportToFMCSA: b => b.sendReportToFMCSA('T', '1', 'fmcsa-email'),
  saveClientDiagnosticsForUser: b => b.saveClientDiagnosticsForUser('T', report),
}

test('every request matches the schema of the backend', () => {
  const schema = buildSchema(schemaText)
  // Errors from all requests are collected first, so one failed run shows every mismatch.
  const faults = requests.flatMap(({ text }) => validate(schema, parse(text)))
  expect(faults).toEqual([])
})

test('the calls in this file send every request', async () => {
  server.answer({})
  // Many calls reject this empty answer. `allSettled` ignores that, since only the sent queries
  // matter here.
  await Promise.allSettled(Object.values(calls).map(call => call(server.backend)))
  const sent = server.requests.map(({ body }) => JSON.parse(String(body)).query)
  // Sets ignore order and repeated queries. The test fails if a new operation has no entry in
  // `calls`, and also if a sent query is missing from `requests`.
  expect(new Set(sent)).toEqual(new Set(requests.map(({ text }) => text)))
})

/**
 * In order: JSON that is cut off, JSON that isn't an object, an answer without data, and an error
 * list with an unusable item.
 */
const unusable = ['{"data": {"viewer"', 'null', '{"data": null}', '{"errors": [null]}']

test.each(Object.entries(calls))('%s handles every response', async (_, call) => {
  const { backend } = server
  // Turns each outcome into a value that can be compared. An error that isn't a `BackendError` is
  // returned as it is, so a stray `TypeError` fails the comparison instead of passing as a handled
  // response.
  const callWith = (text: string) => {
    server.handle = (_, response) => response.end(text)
    return call(backend).then(
      () => 'done',
      error => (error instanceof BackendError ? error.code : error),
    )
  }
  // The text is part of both arrays, so a failure shows which response caused it.
  for (const text of unusable) expect([text, await callWith(text)]).toEqual([text, 'InternalError'])

  // Relies on the first recorded request being one that this call sent in the loop above.
  const { query } = JSON.parse(String(server.requests[0].body))
  const { data, places } = findSmallestAnswer(query)
  expect(await callWith(JSON.stringify({ data }))).toBe('done')
  for (const place of places) {
    // `[[7.5]]` is wrong as text, number, flag or object. As a list, it is an array with one
    // invalid item. The clone keeps `data` intact, so each round has exactly one wrong value.
    const wrong = setValueForKeyPath(structuredClone(data), place, [[7.5]])
    const outcome = await callWith(JSON.stringify({ data: wrong }))
    // In a list, only the invalid item is left out.
    const isInList = /\.\d+\./.test(place) || Array.isArray(getValueForKeyPath(data, place))
    expect([place, outcome]).toEqual([place, isInList ? 'done' : 'InternalError'])
  }
})

/** Returns the smallest valid response. `places` are the paths of all its values. */
function findSmallestAnswer(query: string) {
  // Starts with an empty object and lets the reader's errors lead the way: each error names a
  // place, which gets the next guess, until reading succeeds. Optional fields cause no error when
  // they are missing, so they stay out of the answer.
  const request = requests.find(({ text }) => text === query)!
  const data = {}
  const guesses = new Map<string, number>()
  while (true) {
    try {
      request.data.read(data, 'data')
      return { data, places: [...guesses.keys()] }
    } catch (error) {
      // Depends on the wording of the reader's errors, which must end with the path after `
      // data.`, such as `node.id`.
      const place = (error as Error).message.replace(/.* data\./, '')
      const guess = guesses.get(place) ?? 0
      guesses.set(place, guess + 1)
      // For an integer, guess 0 tries 'text' and is refused, then guess 1 tries 1 and is accepted.
      // An object is reached at guess 3 as `{}`, and its required fields are then reported in
      // turn.
      setValueForKeyPath(data, place, ['text', 1, true, {}, [{}]][guess])
    }
  }
}
