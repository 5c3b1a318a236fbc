/*
 * Runs backend operations against a test server and checks both directions: the variables that go
 * out and the value that comes back. One table drives a shared test body, which sets the server's
 * answer, makes the call and compares the outcome. The second test covers failures, where the
 * answer holds an error code or lacks the requested node. Both tests use the same server, which is
 * started once when the module loads, so an answer has to be set before the call that reads it.
 */
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { startBackend } from 'simulation/testing/httpServer'
import { expect, test } from 'vitest'
import type { Backend } from './types'

const server = await startBackend()

const install = { installId: 'abc', installSecret: 'def' }

/**
 * One row of the table: a call, the answer the server gives to it, and what is expected of both.
 */
interface Case {
  /**
   * A function rather than a promise, so that the request isn't sent before the test body has set
   * the answer.
   */
  call: (backend: Backend) => Promise<unknown>
  /**
   * The GraphQL variables, not the whole request body. If this is missing, the variables of the
   * case aren't checked.
   */
  sent?: object
  answer: object
  /**
   * If this is missing, the operation has to resolve to undefined, as those do that only send
   * something.
   */
  result?: unknown
}

const vehicle = { id: '8', version: 2, vin: 'V', quirks: null }
/**
 * The fields that pending and driving time requests have in common, as the backend names them. The
 * cases add their own fields to it.
 */
const changeRequest = {
  id: '9',
  created_at: '2024-03-02T10:00:00Z',
  min_date: '2024-03-01',
  type: 'EDIT_ELD_EVENT',
  status: 'PENDING',
  source_sequence_no: 40,
}
/**
 * The same request after it was read: `min_date` becomes `date`, and the other names change to
 * camel case. Change both objects together.
 */
const readRequest = {
  id: '9',
  date: '2024-03-01',
  type: 'EDIT_ELD_EVENT',
  createdAt: '2024-03-02T10:00:00Z',
  status: 'PENDING',
  sourceSequenceNo: 40,
}
/**
 * Its `id` is '6' so that a mix-up with the ID of the document that uses it, '7', would be
 * noticed.
 */
const scheme = { id: '6', category: 'Fuel', title: 'Receipt', description: null, icon: 'fuel' }

test.each<[string, Case]>([
  [
    'removing the push token turns push messages off',
    {
      call: b => b.setFcmToken(install, ''),
      sent: {
        input: { fields: ['push_provider', 'push_token'], push_provider: null, push_token: null },
      },
      answer: { response: { app_install: { install_id: 'abc' } } },
    },
  ],
  [
    'the old password can replace the code to reset a password',
    {
      // Both proofs are given here. The old password wins, so the code '123456' must not appear in
      // the variables.
      call: b => b.resetPassword(install, 'a@b.c', '123456', 'new', 'old'),
      sent: { input: { username: 'a@b.c', new_password: 'new', old_password: 'old' } },
      answer: { response: {} },
    },
  ],
  [
    'the carrier is downloaded with the driver',
    {
      // No carrier ID is passed, so the variables have no carrier entries. The carrier comes
      // nested in the driver and is expected a second time beside it.
      call: b => b.getDriverInfo('T', { driverId: '1', driverVersion: 3 }),
      sent: { driver_id: '1', driver_version: 3 },
      answer: { driver: { id: '1', version: 4, carrier: { id: '5', version: 1 } } },
      result: {
        driver: { id: '1', version: 4, carrier: { id: '5', version: 1 } },
        carrier: { id: '5', version: 1 },
      },
    },
  ],
  [
    'a newer carrier is returned even if the driver is unchanged',
    {
      // The carrier ID comes without a version, which is sent as version 0. The carrier must get
      // through although `driver` is null.
      call: b => b.getDriverInfo('T', { driverId: '1', driverVersion: 3, carrierId: '5' }),
      sent: { driver_id: '1', driver_version: 3, carrier_id: '5', carrier_version: 0 },
      answer: { driver: null, carrier: { id: '5', version: 1 } },
      result: { driver: null, carrier: { id: '5', version: 1 } },
    },
  ],
  [
    'a profile update lists the changed fields',
    {
      // Null is a change too: `avatar` is listed in `fields` next to `first_name`. The version 3
      // is sent but not listed, since it isn't a changed field.
      call: b => b.updateDriverInfo('T', 3, { first_name: 'Zoë', avatar: null }),
      sent: {
        input: { first_name: 'Zoë', avatar: null, version: 3, fields: ['first_name', 'avatar'] },
      },
      answer: { response: { driver: { version: 4, avatar_id: null } } },
      result: { version: 4, avatarId: null },
    },
  ],
  [
    'a driver without invitations has an empty status',
    {
      // Null and the empty list both have to leave their key out. An `invitations: []` in the
      // result would fail here.
      call: b => b.getInvitationStatus('T'),
      answer: { viewer: { id: '1', carrier: null, join_request: null, invites: [] } },
      result: {},
    },
  ],
  [
    'a driver can have a carrier, a join request and an invitation',
    {
      // The invitation in the answer has no status. The operation adds 'PENDING' itself, while
      // 'REJECTED' is taken from the join request.
      call: b => b.getInvitationStatus('T'),
      answer: {
        viewer: {
          id: '1',
          carrier: { id: '4' },
          join_request: { carrier: { id: '5' }, status: 'REJECTED', carrier_comment: 'no' },
          invites: [{ carrier: { id: '6' }, carrier_comment: null }],
        },
      },
      result: {
        carrier_id: '4',
        join_request: { carrier_id: '5', comment: 'no', status: 'REJECTED' },
        invitations: [{ carrier_id: '6', comment: null, status: 'PENDING' }],
      },
    },
  ],
  [
    'an unknown module is returned as null',
    {
      call: b => b.getDeviceByNameAndSerial('T', 'PT30', '1'),
      sent: { product_name: 'PT30', serial_number: '1' },
      answer: { logger: null },
      result: null,
    },
  ],
  [
    'a vehicle is returned with the ID of its carrier',
    {
      // The answer nests the vehicle in the carrier, so `carrier_id` has to be copied from the
      // level above.
      call: b => b.getVehicleByVin('T', 'V'),
      answer: { viewer: { id: '1', carrier: { id: '5', vehicle } } },
      result: { ...vehicle, carrier_id: '5' },
    },
  ],
  [
    'a driver without a carrier has no vehicles',
    {
      call: b => b.getVehicleByVin('T', 'V'),
      answer: { viewer: { id: '1', carrier: null } },
      result: null,
    },
  ],
  [
    'a VIN that the driver typed is sent without its mark',
    {
      // Only the leading hyphen is the mark. The one inside the VIN stays, so '-V-1' is sent as
      // 'V-1'.
      call: b => b.createVehicle('T', new Vehicle({ vin: '-V-1', cmvPowerUnitNumber: '12' })),
      sent: {
        input: { vin: 'V-1', power_unit_number: '12', has_auto_idle_pd: false, quirks: null },
      },
      answer: { response: { vehicle: { id: '8', version: 1 } } },
      result: { id: '8', version: 1 },
    },
  ],
  [
    'logs are downloaded even if another phone has the lock',
    {
      // The null for the sequence number must not reach the backend, so `sent` has `last` alone.
      // The lock belongs to 'other' and this installation is 'abc', which gives false, but both
      // logs are still returned in the order of the answer.
      call: b => b.getDailyLogs('T', 16, null),
      sent: { last: 16 },
      answer: {
        app_install: { install_id: 'abc' },
        viewer: {
          id: '1',
          locked_to_app_install: { install_id: 'other' },
          daily_logs: {
            nodes: [
              { id: '2', date: '2024-03-02', payload: { date: '2024-03-02' } },
              { id: '1', date: '2024-03-01', payload: { date: '2024-03-01' } },
            ],
          },
        },
      },
      result: {
        logs: [{ date: '2024-03-02' }, { date: '2024-03-01' }],
        isLockedToAppInstall: false,
      },
    },
  ],
  [
    'a phone without an installation does not have the lock',
    {
      // Neither the installation nor the lock holder is in the answer. Comparing the two missing
      // IDs alone would give true, so the operation also has to check that there is a holder.
      call: b => b.getDailyLogs('T', null, 40),
      sent: { since_sequence_no: 40 },
      answer: { viewer: { id: '1', daily_logs: { nodes: [] } } },
      result: { logs: [], isLockedToAppInstall: false },
    },
  ],
  [
    'a pending change request is returned with its payload and comment',
    {
      // The payload `{ x: 1 }` must arrive unchanged, because its format depends on the type of
      // the request.
      call: b => b.getPendingChangeRequests('T', '2024-03-01'),
      answer: {
        viewer: {
          pending_daily_log_change_requests: {
            nodes: [
              {
                ...changeRequest,
                payload: { x: 1 },
                requested_by_actor: { id: '2' },
                request_comment: 'Please',
              },
            ],
          },
        },
      },
      result: [
        { ...readRequest, payload: { x: 1 }, requestedByUser: { id: '2' }, comment: 'Please' },
      ],
    },
  ],
  [
    'an offer of driving time to the co-driver returns a change request',
    {
      // Unlike a pending request, this one has its payload translated: `eld_events` becomes
      // `eldEvents`.
      call: b => b.assignDrivingTimeToCoDriver('T', { co_driver_id: '2' }),
      sent: { input: { co_driver_id: '2' } },
      answer: {
        response: {
          co_driver_daily_log_change_request: {
            ...changeRequest,
            opened_sequence_no: 41,
            closed_sequence_no: null,
            payload: { vehicle: { id: '8' }, eld_events: [1] },
            response_comment: null,
          },
        },
      },
      result: {
        ...readRequest,
        openedSequenceNo: 41,
        closedSequenceNo: null,
        payload: { vehicle: { id: '8' }, eldEvents: [1] },
        responseComment: null,
      },
    },
  ],
  [
    'two inspections of a vehicle return the vehicle only once',
    {
      // The first payload has no ID and gets '3' from its node. The second has its own, which wins
      // over '4'. Both nodes hold the same vehicle, which may be listed only once.
      call: b => b.getDVIRsByUser('T', '1', 15),
      sent: { user_id: '1', last_n: 15 },
      answer: {
        response: {
          dvirs: {
            nodes: [
              { id: '3', payload: { status: 'A' }, vehicle },
              { id: '4', payload: { id: 'own' }, vehicle },
            ],
          },
        },
      },
      result: { vehicles: [vehicle], dvirs: [{ id: '3', status: 'A' }, { id: 'own' }] },
    },
  ],
  [
    'the events of a trip are returned as a list',
    {
      call: b => b.getTripWorkflowChangesById('T', '4', 'h1'),
      sent: { node_id: '4', since_event_hash: 'h1' },
      answer: {
        node: { id: '4', status: 'ACTIVE', events: { nodes: [{ hash: 'h2', type: 'X' }] } },
      },
      result: { id: '4', status: 'ACTIVE', events: [{ hash: 'h2', type: 'X' }] },
    },
  ],
  [
    'an empty page of document schemes keeps the cursor',
    {
      // The backend has no end cursor for an empty page. Returning 'c1' again lets the caller
      // continue from the same place later instead of starting over.
      call: b => b.getDocumentSchemes('T', '5', 'c1'),
      sent: { carrier_id: '5', after: 'c1', include_archived: true },
      answer: {
        node: {
          document_schemes: { nodes: [], page_info: { end_cursor: null, has_next_page: false } },
        },
      },
      result: { documentSchemes: [], cursor: 'c1', hasMorePages: false },
    },
  ],
  [
    'a document gets its title and category from its scheme',
    {
      // The scheme is spread first in the expected result, so the document's ID '7' replaces the
      // scheme's '6', which moves to `scheme_id`. The vehicle is reduced to its ID.
      call: b => b.getDocumentById('T', '7'),
      answer: {
        document: {
          id: '7',
          version: 1,
          scheme,
          logger: null,
          vehicle: { id: '8' },
          responses: [],
        },
      },
      result: { ...scheme, id: '7', version: 1, scheme_id: '6', vehicle_id: '8', responses: [] },
    },
  ],
  [
    'diagnostics can be sent without credentials',
    {
      // No token is passed. The time is expected with three decimals, '00.000Z', which is not how
      // `Temporal.Instant` prints a whole second by default.
      call: b =>
        b.saveClientDiagnosticsWithoutCredentials({
          createdTime: Temporal.Instant.from('2024-03-01T00:00:00Z'),
          lastSentryEvent: null,
          logs: ['a'],
        }),
      sent: {
        input: { created_at: '2024-03-01T00:00:00.000Z', last_sentry_event: null, logs: ['a'] },
      },
      answer: { response: { transaction_id: 'D1' } },
      result: 'D1',
    },
  ],
])('%s', async (_, { call, sent, answer, result }) => {
  server.answer({ data: answer })
  expect(await call(server.backend)).toEqual(result)
  // JSON has no undefined, so a variable with that value is missing here. This is why `sent` can
  // simply leave it out.
  if (sent) expect(JSON.parse(String(server.requests[0].body)).variables).toEqual(sent)
})

test('an operation can have its own error messages', async () => {
  const { backend } = server
  // Makes the server answer with a GraphQL error instead of data. The reason stays the same, so
  // only the code decides which message the driver sees.
  const refuse = (code: string) => server.answer({ errors: [{ code, reason: 'AccountLocked' }] })
  refuse('InsufficientPermissions')
  // `login` has its own message for this code. Replacing the message must leave the rest of the
  // error alone, so the reason is checked as well.
  await expect(backend.login(install, 'a@b.c', 'pw')).rejects.toMatchObject({
    message: expect.stringMatching(/^Only drivers are allowed/),
    errors: [{ reason: 'AccountLocked' }],
  })
  // `login` has no message for this code, so the standard one has to remain.
  refuse('InvalidUserCredentials')
  await expect(backend.login(install, 'a@b.c', 'pw')).rejects.toThrow(
    'Invalid username or password.',
  )
  refuse('NodeNotFound')
  await expect(backend.cancelRequestJoinCarrier('T', '5')).rejects.toThrow(
    'The carrier request could not be canceled.',
  )
  await expect(backend.changeEmail({ username: 'a', password: 'b' }, 'c')).rejects.toMatchObject({
    code: 'ConnectionFailed',
  })

  // This answer reports no error, yet a missing node has to be rejected like one instead of being
  // returned as null.
  server.answer({ data: { node: null } })
  await expect(backend.getDVIR('T', '3')).rejects.toMatchObject({ code: 'NodeNotFound' })
})
