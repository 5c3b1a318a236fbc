/*
 * Runs one suite against two forms of the backend, one embedded in the process and one reached
 * over HTTP, followed by tests that need the office side of the server or the debug functions of
 * the embedded form. The server starts once, and within the suite each form is created once, so
 * what a test changes is still there for the next. That is why tests register drivers of their
 * own, take the lock by force or count from the latest sequence number instead of expecting a
 * fresh state.
 */
import { SystemInfo } from 'app/core/SystemInfo'
import { BackendError } from 'app/models/BackendError'
import { HOS, HOSSnapshot } from 'app/models/hos'
import { DailyLog } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import type { Backend } from 'app/services/backend/types'
import type { Notice } from 'simulation/backend/Call'
import { createMockBackend, type MockBackend } from 'simulation/backend/createMockBackend'
import { demoDriver } from 'simulation/backend/seed'
import type { UploadedLog } from 'simulation/backend/tables'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { listen } from './listen'

const newFolder = () => `${files.temporary}/${crypto.randomUUID()}`
/**
 * Waits for all calls and returns the error code of each, or false for a call that succeeded. A
 * comparison with a list of codes therefore also notices a call that should have failed.
 */
const codesOf = async (calls: Promise<unknown>[]) =>
  (await Promise.allSettled(calls)).map(result => 'reason' in result && result.reason.code)
/**
 * Matches an error by its code and the given fields, and ignores whatever else it holds.
 */
const failure = (code: string, fields = {}) => expect.objectContaining({ code, ...fields })
const { DriverLockError, InvalidRequest, NodeAlreadyExists, NodeNotFound, StaleOperation } =
  BackendError

let server: Awaited<ReturnType<typeof listen>>

beforeAll(async () => {
  await SystemInfo.initialize()
  // The server's folder lies inside this one, so this is created first.
  await files.createFolder(files.temporary)
  server = await listen({ folder: newFolder() })
})
afterAll(() => server.close())

/**
 * These are functions because the table is read while the tests are collected, and `server` is
 * only set later, in `beforeAll`.
 */
const forms: Record<string, () => Backend> = {
  'inside the app': () => {
    // Names under `.invalid` don't resolve, so a request that really went to the network would
    // fail.
    const backend = createMockBackend({ apiUrl: 'http://backend.invalid' })
    backend.delays = { long: 0, medium: 0, short: 0 }
    return backend
  },
  'over HTTP': () => createHttpBackend({ apiUrl: server.url, operationsPerSecond: Infinity }),
}

describe.each(Object.entries(forms))('the backend %s', (_name, create) => {
  let backend: Backend

  beforeAll(async () => {
    backend = create()
    await backend.initialize()
  })

  // Each call creates a new app install, so two logins with one account act as two phones.
  const logIn = async ({ email, password } = demoDriver) => {
    const install = await backend.createAppInstall('com.example', 'Phone')
    const { id, accessToken } = await backend.login(install, email, password)
    return { id, accessToken, install }
  }

  test('a driver is locked to one phone at a time', async () => {
    const account = { email: 'ann@korvanta.example', password: 'secret-1' }
    const install = await backend.createAppInstall('com.example', 'Phone')
    await backend.createAccount(install, account.email, account.password)
    // An email can be registered once, even if the second attempt brings another password.
    await expect(backend.createAccount(install, account.email, 'other-2')).rejects.toEqual(
      failure(NodeAlreadyExists),
    )
    await expect(logIn({ ...account, password: 'other-2' })).rejects.toEqual(
      failure(BackendError.InvalidUserCredentials),
    )

    // The second login doesn't end the first: both tokens are used until the end of the test.
    const [first, second] = [await logIn(account), await logIn(account)]
    await backend.lockDriverToAppInstall(first.accessToken)
    // A driver who logs in again after a failure already holds the lock.
    await backend.lockDriverToAppInstall(first.accessToken)
    // A plain request is refused while another phone holds the lock. The `true` further down takes
    // it over.
    await expect(backend.lockDriverToAppInstall(second.accessToken)).rejects.toEqual(
      failure(DriverLockError),
    )
    const logs = await backend.getDailyLogs(first.accessToken)
    expect(logs).toEqual({ logs: [], isLockedToAppInstall: true })

    await backend.lockDriverToAppInstall(second.accessToken, true)
    // After the takeover, the first phone can neither upload nor unlock, though its token still
    // reads the logs.
    const refused = await codesOf([
      backend.updateDailyLogs(first.accessToken, [], [], null),
      backend.unlockDriverFromAppInstall(first.accessToken),
    ])
    expect(refused).toEqual([DriverLockError, DriverLockError])
    expect(await backend.getDailyLogs(first.accessToken)).toMatchObject({
      isLockedToAppInstall: false,
    })
    // The first phone's token then sees the version that this unlock returned, so both phones look
    // at the same stored driver.
    const { version } = await backend.unlockDriverFromAppInstall(second.accessToken)
    const { driver } = await backend.getDriverInfo(first.accessToken, { driverId: first.id })
    expect(driver).toMatchObject({ version, locked_to_app_install: null })
  })

  test('a password can be reset with the old one or with the code', async () => {
    const email = 'bob@korvanta.example'
    // Only the install of this login is used, since the resets need no access token.
    const { install } = await logIn()
    await backend.createAccount(install, email, 'first-1')
    const reset = (code: string | null, password: string, old?: string) =>
      backend.resetPassword(install, email, code, password, old)

    // The same code is refused here and accepted after the request, so the request is what makes
    // it valid. The wrong code in between doesn't use it up.
    await expect(reset('246810', 'second-2')).rejects.toEqual(failure(InvalidRequest))
    await backend.requestResetPassword(install, email)
    await expect(reset('111111', 'second-2')).rejects.toEqual(failure(InvalidRequest))
    await reset('246810', 'second-2')
    // With the old password, no code is needed. The letter ł has a code above 255, so this
    // password only works if credentials aren't encoded with one byte per character.
    await reset(null, 'third-ł3', 'second-2')
    // A wrong old password has another code here than a wrong password at login, which is
    // `InvalidUserCredentials`.
    await expect(
      backend.changePassword({ username: email, password: 'second-2' }, 'fourth-4'),
    ).rejects.toEqual(failure(BackendError.InvalidClientCredentials))
    await backend.changePassword({ username: email, password: 'third-ł3' }, 'fourth-4')
    await logIn({ email, password: 'fourth-4' })
  })

  test('the demo driver has a week of logs and hours left', async () => {
    const { accessToken, id } = await logIn()
    const { driver, carrier } = await backend.getDriverInfo(accessToken, { driverId: id })
    expect(driver).toMatchObject({ email: demoDriver.email, first_name: 'Dana' })
    expect(carrier).toMatchObject({ name: 'Prairie Lantern Freight' })

    const { logs } = await backend.getDailyLogs(accessToken, 16, 0)
    const records = logs.map(log => DailyLog.fromBackend(log))
    // There are seven logs and only the last is unsigned, so `at(-1)` below picks the unsigned
    // one.
    expect(records.map(log => log.isSigned)).toEqual([true, true, true, true, true, true, false])
    // The hours are worked out as of the end of each log, not as of now.
    const hours = records.map(log => HOS.fromSnapshot(HOSSnapshot.fromDailyLog(log), log.endTime))
    expect(hours.some(hos => hos.shiftHasViolations)).toBe(false)
    // The times are in seconds. With one digit, `toBeCloseTo` accepts a difference of less than
    // 0.05 hours, which is three minutes.
    expect(hours.at(-1)!.cycleOnDutyTimeRemaining! / 3600).toBeCloseTo(53.3, 1)
    // The driver has also rested if someone tries the app just after midnight.
    expect(hours.at(-1)!.shiftTimeRemaining! / 3600).toBe(14)
  })

  test('changes that are based on old versions are refused', async () => {
    const { accessToken, id } = await logIn()
    const { driver } = await backend.getDriverInfo(accessToken, { driverId: id })
    const picture = `${files.temporary}/${crypto.randomUUID()}.png`
    // The array keeps the products modulo 256, and 7 is odd, so all byte values occur. Many of
    // these sequences aren't valid UTF-8, so handling the picture as text on its way would change
    // its MD5.
    await files.write(
      picture,
      new Uint8Array(70_000).map((_, index) => index * 7),
    )
    // An update names the version it is based on and returns the new one. The second update below
    // still names the old version, so it is refused although it changes nothing but a name.
    const { version, avatarId } = await backend.updateDriverInfo(accessToken, driver!.version, {
      last_name: 'Whitlock-Ray',
      avatar: picture,
    })
    const { path } = await backend.getDriverAvatar(accessToken, avatarId!)
    expect(await files.md5(path)).toBe(await files.md5(picture))
    await expect(
      backend.updateDriverInfo(accessToken, driver!.version, { last_name: 'Other' }),
    ).rejects.toEqual(failure(StaleOperation))
    // A caller that already knows the latest version gets null instead of the driver.
    const known = { driverId: id, driverVersion: version }
    expect(await backend.getDriverInfo(accessToken, known)).toEqual({ driver: null })

    const carrier = { remoteId: '100' }
    const [vehicle] = await backend.vehicleSearch(accessToken, 'PL102', carrier)
    const update = { remoteId: vehicle!.id, version: vehicle!.version, quirks: { rpm: 1 } }
    await backend.updateVehicle(accessToken, update)
    // The first call raised the version, so repeating the very same update is stale.
    await expect(backend.updateVehicle(accessToken, update)).rejects.toEqual(
      failure(StaleOperation),
    )
    // This passes the version from before the update, so the vehicle is returned with its new
    // data.
    expect(await backend.getVehicleById(accessToken, vehicle!.id, vehicle!.version)).toMatchObject({
      quirks: { rpm: 1 },
    })
  })

  test('each daily log event is accepted once, in order', async () => {
    const { accessToken } = await logIn()
    // Uploads need the lock, and the install of an earlier login may hold it, so it is taken by
    // force.
    await backend.lockDriverToAppInstall(accessToken, true)
    const { logs } = await backend.getDailyLogs(accessToken, 1)
    const [last] = logs as { date: string; source_sequence_no: number }[]
    // New events are numbered from here, so the test doesn't depend on what the log already
    // contains.
    const mark = last!.source_sequence_no
    // Uploads one event per number, together with the log, whose own number is set to the highest
    // of them.
    const upload = (...numbers: number[]) =>
      backend.updateDailyLogs(
        accessToken,
        [{ ...last, source_sequence_no: Math.max(...numbers) }],
        numbers.map(sequence_no => ({ sequence_no, type: 'ADD_USER', date: last!.date })),
        null,
      )

    await upload(mark + 1, mark + 2)
    // Two of these events are already stored, so the whole upload is refused. The third isn't kept
    // either: the log still ends at `mark + 2`, and `mark + 3` is accepted on its own afterwards.
    await expect(upload(mark + 1, mark + 2, mark + 3)).rejects.toEqual(failure(StaleOperation))
    // With a sequence number, only logs that have changed since then are returned. After the last
    // upload, asking with `mark + 3` gives an empty list.
    const news = await backend.getDailyLogs(accessToken, 16, mark)
    expect(news.logs).toMatchObject([{ date: last!.date, source_sequence_no: mark + 2 }])
    await upload(mark + 3)
    expect((await backend.getDailyLogs(accessToken, 16, mark + 3)).logs).toEqual([])
  })

  test('unknown IDs are reported as not found', async () => {
    const { accessToken, id, install } = await logIn()
    // Lookups of a single vehicle, device or document answer null for an unknown ID, while the
    // calls collected in `missing` reject.
    expect(await backend.getVehicleById(accessToken, '7')).toBeNull()
    expect(await backend.getVehicleByVin(accessToken, '7')).toBeNull()
    expect(await backend.getDeviceByNameAndSerial(accessToken, 'PT40', '7')).toBeNull()
    expect(await backend.getDocumentById(accessToken, '7')).toBeNull()
    const email = `${crypto.randomUUID()}@korvanta.example`
    await backend.createAccount(install, email, 'secret-1')
    const newcomer = await logIn({ email, password: 'secret-1' })
    const missing = await codesOf([
      backend.getDVIR(accessToken, '7'),
      backend.getChangeRequestInfo(accessToken, '7'),
      backend.getTripWorkflowChangesById(accessToken, '7', null),
      backend.sendReportToFMCSA(accessToken, '7', 'fmcsa-email'),
      backend.requestJoinCarrier(newcomer.accessToken, '7'),
      // These inspections belong to another driver.
      backend.getDVIRsByUser(newcomer.accessToken, id, 1),
    ])
    // The expected list takes its length from the result, so calls can be added without changing
    // this line.
    expect(missing).toEqual(missing.map(() => NodeNotFound))
    // A picture is the exception: its unknown ID makes the request invalid.
    await expect(backend.getDriverAvatar(accessToken, '7')).rejects.toEqual(failure(InvalidRequest))
  })

  test('an inspection goes from the driver to the mechanic and back', async () => {
    const { accessToken, id } = await logIn()
    const [vehicle] = await backend.vehicleSearch(accessToken, 'PL-103', { remoteId: '100' })
    const input = {
      created_at: new Date().toISOString(),
      inspected_at: new Date().toISOString(),
      vehicle_id: vehicle!.id,
      vehicle_odometer: 212_500,
      reporting_signature: { first_name: 'Dana' },
      trailers: [],
      defects: [{ unit: 'Tires' }],
    }
    const dvir = await backend.createDVIR(accessToken, input)
    // The error names the inspection that already exists, so a phone that missed the first
    // response can still learn its ID.
    await expect(backend.createDVIR(accessToken, input)).rejects.toEqual(
      failure(NodeAlreadyExists, { errors: [expect.objectContaining({ node: dvir.id })] }),
    )
    const review = { resolution: 'DEFECTS_CORRECTED', signature: { first_name: 'Mo' } }
    // The mechanic's review is sent with the rest of the inspection, at the version that
    // `createDVIR` returned. Corrected defects don't close the inspection yet; it then waits for a
    // follow-up.
    const reviewed = { ...dvir, edit: null, mechanic_review: review, followup_review: null }
    const { version, status } = await backend.updateDVIR(accessToken, reviewed)
    expect(status).toBe('PENDING_FOLLOWUP_REVIEW')
    await expect(backend.updateDVIR(accessToken, reviewed)).rejects.toEqual(failure(StaleOperation))
    // This update sends just the ID, the latest version and the new part. An empty follow-up is
    // enough to resolve the inspection, and what is left out, such as the odometer, is kept.
    await backend.updateDVIR(accessToken, { id: dvir.id, version, followup_review: {} })
    const expected = { status: 'RESOLVED', vehicle: { odometer: 212_500 }, reporting_driver_id: id }
    expect(await backend.getDVIR(accessToken, dvir.id)).toMatchObject(expected)
    const { vehicles, dvirs } = await backend.getDVIRsByUser(accessToken, id, 1)
    expect([vehicles, dvirs]).toMatchObject([[{ id: vehicle!.id }], [expected]])
  })

  test('a document keeps its picture', async () => {
    const { accessToken } = await logIn()
    const page = await backend.getDocumentSchemes(accessToken, '100')
    const [scheme] = page.documentSchemes
    // Asking again from the first page's cursor gives an empty page with the same cursor, so a
    // phone can store the cursor and ask for news later.
    const next = await backend.getDocumentSchemes(accessToken, '100', page.cursor)
    expect(next).toEqual({ documentSchemes: [], cursor: page.cursor, hasMorePages: false })

    const picture = `${files.temporary}/receipt.jpg`
    await files.write(picture, 'a picture')
    const response = { type: 'file', name: 'receipt', default_value: null, pristine: false }
    const input = {
      created_at: new Date().toISOString(),
      scheme_id: scheme!.id,
      responses: [{ ...response, value: { path: 'receipt.jpg' } }],
    }
    // The key is the path of a value within `responses`, here that of the first response. The
    // picture is uploaded for that place, and the stored value has an ID for downloading it
    // instead of only the local path.
    const { id } = await backend.createDocument(accessToken, input, { '0.value': picture })
    const [document] = await backend.getLastDocuments(accessToken, 1)
    expect(document).toMatchObject({ id, title: 'Fuel Receipt', responses: [response] })
    const [{ value }] = document!.responses as [{ value: { id: string } }]
    const { path } = await backend.getDocumentImage(accessToken, value.id)
    expect(await files.readText(path)).toBe('a picture')
  })
})

test('phones are notified of change requests, and the office gets their answers', async () => {
  // The office and the notices are reached through `server.backend`, so the phone has to use the
  // same server.
  const backend = forms['over HTTP']()
  await backend.initialize()
  const driver_email = demoDriver.email
  const install = await backend.createAppInstall('com.example', 'Phone')
  const login = await backend.login(install, driver_email, demoDriver.password)
  const { id: driverId, accessToken } = login
  await backend.lockDriverToAppInstall(accessToken, true)

  const notices: Notice[] = []
  // The listener is added after the first phone took the lock, so notices of that step aren't in
  // the list, which is compared as a whole at the end.
  server.backend.addListener('notice', notice => notices.push(notice))
  const { logs } = await backend.getDailyLogs(accessToken, 1)
  const [{ date, source_sequence_no: mark }] = logs as [UploadedLog]
  const change = { driver_email, date, type: 'EDIT_HEADER_FIELD', comment: 'Wrong trailer' }
  const payload = { field: 'trailer_info', value: '53-221' }
  // The office names the driver by email and the log by date. The phone then finds the request
  // with the sequence number that the log has at this point.
  const { id } = await server.backend.office.requestChange({ ...change, payload })
  const [request] = await backend.getPendingChangeRequests(accessToken, date)
  expect(request).toMatchObject({ id, date, payload, sourceSequenceNo: mark })

  const event = { date, change_request_id: id }
  const answer = { status: 'REJECTED', comment: 'It is right' }
  // The phone answers through the log itself: the closing event carries the status and the
  // comment. In the request, the number of the first event that names it becomes
  // `openedSequenceNo`, and that of the closing event `closedSequenceNo`.
  const events = [
    { ...event, sequence_no: mark + 1, type: 'ADD_USER' },
    { ...event, sequence_no: mark + 2, type: 'CLOSE_CHANGE_REQUEST', payload: answer },
  ]
  await backend.updateDailyLogs(accessToken, [], events, null)
  // Earlier tests may have stored events for the same driver, so only the last two are compared.
  const stored = await server.backend.db.readAppended(`dailyLogEvents-${driverId}`)
  expect(stored.slice(-2)).toEqual(events)
  const pending = await backend.getPendingChangeRequests(accessToken, date)
  expect(pending.map(other => other.id)).not.toContain(id)
  expect(await backend.getChangeRequestInfo(accessToken, id)).toMatchObject({
    status: 'REJECTED',
    openedSequenceNo: mark + 1,
    closedSequenceNo: mark + 2,
  })

  const other = await backend.createAppInstall('com.example', 'Tablet')
  const taker = await backend.login(other, driver_email, demoDriver.password)
  await backend.lockDriverToAppInstall(taker.accessToken, true)
  // Both notices go to the first phone: one for the change request, and one for the driver when
  // the tablet takes the lock. The phone's own upload causes none, and neither does the tablet get
  // one.
  const reported = notices.map(({ installId, data }) => [installId, data.resources[0].type])
  expect(reported).toEqual([
    [install.installId, 'DailyLogChangeRequest'],
    [install.installId, 'Driver'],
  ])
})

test('new events of a trip must continue from its latest one', async () => {
  const backend = forms['over HTTP']()
  const driver_email = demoDriver.email
  const install = await backend.createAppInstall('com.example', 'Phone')
  const { accessToken } = await backend.login(install, driver_email, demoDriver.password)
  // A trip without tasks will do, because the rules tested here concern only how events link to
  // each other.
  const { id } = await server.backend.office.dispatchTrip({ driver_email, payload: { tasks: [] } })
  const { pendingTripWorkflows } = await backend.getTripWorkflowSummaries(accessToken)
  expect(pendingTripWorkflows).toMatchObject([{ id, status: 'ACCEPTED' }])

  // An event names the one it follows. With a `merge_hash` it names a second one as well and joins
  // two branches.
  const event = (hash: string, parent_hash: string | null, merge_hash: string | null = null) => ({
    hash,
    parent_hash,
    merge_hash,
    created_at: new Date().toISOString(),
    type: merge_hash ? 'MERGE_EVENTS' : 'TASK_COMPLETED',
  })
  // `head` is the hash of the event that becomes the trip's latest.
  const save = (head: string, ...events: object[]) =>
    backend.saveTripWorkflowEvents(accessToken, id, head, events)
  expect(await save('b', event('a', null), event('b', 'a'))).toBe('ACTIVE')
  // The response was lost, so the events are sent again.
  await save('b', event('a', null), event('b', 'a'))
  // The latest event is `b`, but `c` follows `a`, so making `c` the head would leave `b` out of
  // the chain.
  await expect(save('c', event('c', 'a'))).rejects.toEqual(failure(StaleOperation))
  // The merge continues from `b`, but `c` is unknown, because the call before was refused and
  // stored nothing.
  await expect(save('d', event('d', 'b', 'c'))).rejects.toEqual(failure(StaleOperation))
  // Now `c` comes along in the same upload, so both parents of the merge are known and the head
  // can move from `b` to `d`.
  await save('d', event('c', 'a'), event('d', 'b', 'c'))
  // Asks for what came after `b`, so `a` and `b` aren't returned.
  const changes = await backend.getTripWorkflowChangesById(accessToken, id, 'b')
  expect(changes).toMatchObject({ head_event_hash: 'd', events: [{ hash: 'c' }, { hash: 'd' }] })
})

test('the embedded backend can act as the carrier, go offline and survive a restart', async () => {
  // Each call creates a new backend object, so what a later one knows of an earlier one comes from
  // stored files. The first start resets them, which removes what the suite left behind.
  const start = async (options = {}) => {
    const backend = forms['inside the app']() as MockBackend
    await backend.initialize(options)
    return backend
  }
  const backend = await start({ reset: true })
  const email = 'cleo@korvanta.example'
  const install = await backend.createAppInstall('com.example', 'Phone')
  await backend.createAccount(install, email, 'secret-1')
  const { accessToken } = await backend.login(install, email, 'secret-1')
  await backend.DEBUGCarrierInviteDriver(101, email)
  await backend.requestJoinCarrier(accessToken, '102')
  // A driver has one open request, so this replaces the one to carrier 102. The invitation from
  // carrier 101 stays, as it is kept apart from requests.
  await backend.requestJoinCarrier(accessToken, '103')
  const pending = { comment: null, status: 'PENDING' }
  expect(await backend.getInvitationStatus(accessToken)).toEqual({
    invitations: [{ carrier_id: '101', ...pending }],
    join_request: { carrier_id: '103', ...pending },
  })

  // The failure comes before the check of the token, so even a wrong token is answered with a
  // failed connection.
  backend.simulateConnectionFailed = true
  await expect(backend.getInvitationStatus('wrong')).rejects.toEqual(
    failure(BackendError.ConnectionFailed),
  )
  // The carrier's side keeps working while the phone's connection is cut, so a reply can arrive
  // while the driver is offline.
  await backend.DEBUGCarrierReplyToDriver(103, email, 'ACCEPTED')

  // The new object doesn't take over the simulated failure, while the old access token and the
  // carrier's reply are still valid.
  const restarted = await start()
  expect(await restarted.getInvitationStatus(accessToken)).toMatchObject({ carrier_id: '103' })
  expect(restarted.DEBUGgetInvitationStatus().driverInitiated).toEqual([
    { carrier_id: '103', driver_email: email, status: 'ACCEPTED' },
  ])
  // This JSON breaks off in the middle. The next start has to cope with it and begins without the
  // earlier accounts.
  await files.write(`${files.library}/mockBackend/tables.json`, '{"drivers"')
  const emptied = await start()
  await emptied.ping(1000)
  expect(emptied.DEBUGGetAccounts().map(account => account.email)).not.toContain(email)
})
