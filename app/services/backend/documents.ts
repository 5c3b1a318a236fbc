/*
 * Describes each GraphQL query and mutation together with the fields wanted back. A query consists
 * of its variable declarations and a tree of fields; a mutation names itself and its input type
 * before the fields of its result. Field sets from `nodes.ts` are spread into these trees, so a
 * change there reaches every document that uses the set. Where a field takes arguments or has
 * another name at the backend, a last string spells it out, and each `$` name in it must be
 * declared by the same query. Lookups with `version_gt` keep their node in `optional`, because the
 * filter can exclude it.
 */
import {
  actor,
  carrier,
  carrierSummary,
  changeRequest,
  device,
  document,
  documentScheme,
  driver,
  driverSummary,
  sequenceNumbers,
  tripWorkflow,
  tripWorkflowConfig,
  tripWorkflowDrivers,
  tripWorkflowEvent,
  vehicle,
} from './nodes'
import {
  array,
  flag,
  integer,
  list,
  mutation,
  node,
  nodes,
  object,
  on,
  optional,
  query,
  record,
  text,
  textOrNumber,
} from './selection'

/** Something has to be asked of every operation. */
const nothing = optional({ client_mutation_id: text })

/**
 * Shared by `getDriver` and `getDriverAndCarrier`, so that both ask for the same driver. The
 * carrier is added here and not in `driver` itself, and it is optional, so a driver without one
 * can still be read. It is asked for with the full `carrier` set, including `version`, not just
 * the summary. In `getDriverAndCarrier` this nested carrier is separate from the top-level one:
 * the nested one belongs to the driver, while the other is looked up by `$carrier_id` and filtered
 * by `$carrier_version`.
 */
const driverWithCarrier = { ...driver, ...optional({ carrier: object(carrier) }) }

/**
 * The state of a workflow for `getTripWorkflow` and `getTripWorkflowWithEvents`; the latter only
 * adds the events, so a field added here reaches both. Only `id` and `status` are required, and
 * they come from `tripWorkflow`. The configuration as a whole is optional, but its own `version`
 * and `payload` are not: a workflow may come without `active_config`, yet one that is present
 * needs both. `tripWorkflowDrivers` is already a complete list field and so isn't wrapped in
 * `object`, unlike `tripWorkflowConfig`, which is a plain set of fields.
 */
const tripWorkflowSummary = {
  ...tripWorkflow,
  ...optional({
    is_default: flag,
    head_event_hash: text,
    drivers: tripWorkflowDrivers,
    active_config: object(tripWorkflowConfig),
  }),
}

/**
 * What `getTripWorkflowChanges` and `getTripWorkflowChangesWithEvents` ask for. It differs from
 * `tripWorkflowSummary` in that it takes `requested_config` instead of `active_config` and leaves
 * out `is_default` and the drivers, so code that reads one result can't count on the fields of the
 * other. `head_event_hash` is in both. The variant with events passes `$since_event_hash` on as
 * `since_hash`. That variable is declared as `String` without an exclamation mark, so it may be
 * null or left out, whereas `$node_id` is required.
 */
const tripWorkflowChanges = {
  ...tripWorkflow,
  ...optional({ head_event_hash: text, requested_config: object(tripWorkflowConfig) }),
}

/** All that is ever asked of the back-end in GraphQL. */
export const documents = {
  // Installation and account

  createAppInstall: mutation('create_app_install', 'CreateAppInstallInput', {
    app_install: object({ install_id: text }),
    secret: text,
  }),
  updateAppInstall: mutation('update_app_install', 'UpdateAppInstallInput', {
    app_install: object({ install_id: text }),
  }),
  createDriver: mutation('create_driver', 'CreateDriverInput', nothing),
  login: mutation('login', 'UserLoginInput', {
    user: object({ id: text, email: text }),
    access_token: text,
  }),
  forgotPassword: mutation('forgot_password', 'ForgotPasswordInput', nothing),
  resetPassword: mutation('reset_password', 'ResetPasswordInput', nothing),
  changePassword: mutation('change_password', 'ChangePasswordInput', {
    user: object({ id: text, email: text }),
  }),
  lockDriver: mutation('lock_driver_to_app_install', 'LockDriverToAppInstallInput', {
    driver: object({ version: integer }),
  }),
  unlockDriver: mutation('unlock_driver_from_app_install', 'UnlockDriverFromAppInstallInput', {
    driver: object({ version: integer }),
  }),
  renewChatToken: mutation('renew_twilio_access_token', 'RenewTwilioAccessTokenInput', {
    access_token: text,
  }),

  // Driver and carrier

  getDriver: query(
    '$driver_id: ID!, $driver_version: Int',
    optional({
      driver: node('Driver', 'id: $driver_id, version_gt: $driver_version', driverWithCarrier),
    }),
  ),
  getDriverAndCarrier: query(
    '$driver_id: ID!, $driver_version: Int, $carrier_id: ID!, $carrier_version: Int!',
    optional({
      driver: node('Driver', 'id: $driver_id, version_gt: $driver_version', driverWithCarrier),
      carrier: node('Carrier', 'id: $carrier_id, version_gt: $carrier_version', carrier),
    }),
  ),
  updateDriver: mutation('update_driver', 'UpdateDriverInput', {
    driver: object({ version: integer, ...optional({ avatar_id: text }) }),
  }),
  searchCarriers: query('$query: String!', {
    carriers: nodes(carrierSummary, 'carriers(query: $query, first: 20)'),
  }),
  getCarrierSummary: query('$carrier_id: ID!', {
    carrier: node('Carrier', 'id: $carrier_id', carrierSummary),
  }),
  getCarrier: query(
    '$carrier_id: ID!, $source_version: Int',
    optional({ carrier: node('Carrier', 'id: $carrier_id, version_gt: $source_version', carrier) }),
  ),
  requestToJoinCarrier: mutation('request_to_join_carrier', 'RequestToJoinCarrierInput', {
    ...optional({
      request: object({
        ...optional({
          carrier: object({ id: text, ...optional({ name: text }) }),
          status: text,
          carrier_comment: text,
        }),
      }),
      driver: object({
        id: text,
        version: integer,
        ...optional({ carrier: object({ id: text, ...optional({ name: text }) }) }),
      }),
    }),
  }),
  cancelRequestToJoinCarrier: mutation(
    'cancel_request_to_join_carrier',
    'CancelRequestToJoinCarrierInput',
    { driver: object({ id: text, version: integer }) },
  ),
  getInvitationStatus: query('', {
    viewer: on('Driver', {
      id: text,
      ...optional({
        carrier: object({ id: text }),
        join_request: object(
          {
            carrier: object({ id: text }),
            status: text,
            ...optional({ carrier_comment: text }),
          },
          'request_to_join_carrier',
        ),
        invites: list(
          { carrier: object({ id: text }), ...optional({ carrier_comment: text }) },
          'invitations_from_carriers',
        ),
      }),
    }),
  }),
  respondToCarrierInvitation: mutation(
    'respond_to_carrier_invitation',
    'RespondToCarrierInvitationInput',
    { driver: object({ id: text, version: integer }) },
  ),
  searchDrivers: query('$carrier_id: ID!, $query: String!', {
    node: node('Carrier', 'id: $carrier_id', {
      drivers: nodes(driverSummary, 'drivers(query: $query)'),
    }),
  }),

  // ELD modules and vehicles

  getLogger: query('$product_name: String!, $serial_number: String!', {
    ...optional({
      logger: object(device, 'logger(product_name: $product_name, serial_number: $serial_number)'),
    }),
  }),
  registerLogger: mutation('register_logger', 'RegisterLoggerInput', {
    logger: object({ id: text, version: integer }),
  }),
  saveRawData: mutation('save_raw_data', 'SaveRawDataInput', { logger: object({ id: text }) }),
  getVehicleByVin: query('$vin: String!', {
    viewer: on('Driver', {
      id: text,
      ...optional({
        carrier: object({
          id: text,
          ...optional({ vehicle: object(vehicle, 'vehicle(vin: $vin)') }),
        }),
      }),
    }),
  }),
  getVehicle: query(
    '$vehicle_id: ID!, $source_version: Int',
    optional({ vehicle: node('Vehicle', 'id: $vehicle_id, version_gt: $source_version', vehicle) }),
  ),
  createVehicle: mutation('create_vehicle', 'CreateVehicleInput', {
    vehicle: object({ id: text, version: integer }),
  }),
  updateVehicle: mutation('update_vehicle', 'UpdateVehicleInput', {
    vehicle: object({ id: text, version: integer }),
  }),
  searchVehicles: query('$carrier_id: ID!, $query: String!', {
    node: node('Carrier', 'id: $carrier_id', {
      vehicles: nodes(vehicle, 'vehicles(query: $query)'),
    }),
  }),

  // Daily logs and change requests

  getDailyLogs: query('$last: Int, $since_sequence_no: Int', {
    ...optional({ app_install: object({ install_id: text }) }),
    viewer: on('Driver', {
      id: text,
      ...optional({ locked_to_app_install: object({ install_id: text }) }),
      daily_logs: nodes(
        { id: text, date: text, payload: record },
        'daily_logs(last: $last, since_sequence_no: $since_sequence_no)',
      ),
    }),
  }),
  updateDailyLogs: mutation('update_daily_logs', 'UpdateDailyLogsInput', {
    driver: object({ id: text }),
  }),
  getPendingChangeRequests: query('$min_date: String!', {
    viewer: on('Driver', {
      pending_daily_log_change_requests: nodes(
        {
          ...changeRequest,
          ...optional({
            payload: record,
            requested_by_actor: object(actor),
            request_comment: text,
          }),
        },
        'pending_daily_log_change_requests(min_date: $min_date)',
      ),
    }),
  }),
  getChangeRequest: query('$cr_id: ID!', {
    node: node('DailyLogChangeRequest', 'id: $cr_id', { ...changeRequest, ...sequenceNumbers }),
  }),
  getCoDriverChangeRequests: query('$co_driver_id: ID!, $lock_instance_id: String!', {
    viewer: on('Driver', {
      co_driver_daily_log_change_requests: nodes(
        {
          ...changeRequest,
          ...sequenceNumbers,
          payload: record,
          ...optional({ requested_by_actor: object(actor), response_comment: text }),
        },
        'co_driver_daily_log_change_requests(co_driver_id: $co_driver_id, lock_instance_id: $lock_instance_id)',
      ),
    }),
  }),
  assignDrivingTimeToCoDriver: mutation(
    'assign_driving_time_to_co_driver',
    'AssignDrivingTimeToCoDriverInput',
    {
      co_driver_daily_log_change_request: object({
        ...changeRequest,
        ...sequenceNumbers,
        payload: record,
        ...optional({ response_comment: text }),
      }),
    },
  ),

  // Inspection reports

  getDVIRsByUser: query('$user_id: ID!, $last_n: Int!', {
    response: node('Driver', 'id: $user_id', {
      dvirs: nodes({ id: text, payload: record, vehicle: object(vehicle) }, 'dvirs(last: $last_n)'),
    }),
  }),
  getDVIRsByVehicle: query('$vehicle_id: ID!, $last_n: Int!', {
    response: node('Vehicle', 'id: $vehicle_id', {
      dvirs: nodes({ id: text, payload: record }, 'dvirs(last: $last_n)'),
    }),
  }),
  getDVIR: query('$dvir_id: ID!', {
    node: node('DVIR', 'id: $dvir_id', { id: text, payload: record }),
  }),
  createDVIR: mutation('create_dvir', 'CreateDVIRInput', {
    dvir: object({ id: text, version: integer }),
  }),
  updateDVIR: mutation('update_dvir', 'UpdateDVIRInput', {
    dvir: object({ id: text, version: integer, status: text }),
  }),

  // Trip workflows

  getTripWorkflows: query('', {
    viewer: on('Driver', {
      pending_trip_workflows: nodes({
        ...tripWorkflow,
        ...optional({ active_config: object(tripWorkflowConfig), drivers: tripWorkflowDrivers }),
      }),
      ...optional({
        active_trip_workflow: object({ id: text }),
        default_trip_workflow: object({ id: text }),
      }),
    }),
  }),
  getTripWorkflow: query('$node_id: ID!', {
    node: node('TripWorkflow', 'id: $node_id', tripWorkflowSummary),
  }),
  getTripWorkflowWithEvents: query('$node_id: ID!', {
    node: node('TripWorkflow', 'id: $node_id', {
      ...tripWorkflowSummary,
      events: nodes(tripWorkflowEvent),
    }),
  }),
  getTripWorkflowChanges: query('$node_id: ID!', {
    node: node('TripWorkflow', 'id: $node_id', tripWorkflowChanges),
  }),
  getTripWorkflowChangesWithEvents: query('$node_id: ID!, $since_event_hash: String', {
    node: node('TripWorkflow', 'id: $node_id', {
      ...tripWorkflowChanges,
      events: nodes(tripWorkflowEvent, 'events(since_hash: $since_event_hash)'),
    }),
  }),
  saveTripWorkflowEvents: mutation('save_trip_workflow_events', 'SaveTripWorkflowEventsInput', {
    workflow: object({ status: text }),
  }),
  respondToTripWorkflowRequest: mutation(
    'respond_to_trip_workflow_request',
    'RespondToTripWorkflowRequestInput',
    { workflow: object({ status: text }) },
  ),

  // The documents of carriers

  getDocumentSchemes: query('$carrier_id: ID!, $after: String, $include_archived: Boolean', {
    node: node('Carrier', 'id: $carrier_id', {
      document_schemes: object(
        {
          nodes: list(documentScheme),
          page_info: object({ has_next_page: flag, ...optional({ end_cursor: text }) }),
        },
        'document_schemes(after: $after, include_archived: $include_archived, sort_key: UPDATED_AT)',
      ),
    }),
  }),
  getDocumentScheme: query('$id: ID!', {
    node: node('DocumentScheme', 'id: $id', documentScheme),
  }),
  getLastDocuments: query('$last: Int', {
    viewer: on('Driver', {
      documents: nodes(document, 'documents(last: $last, sort_key: CREATED_AT)'),
    }),
  }),
  getDocument: query(
    '$document_id: ID!',
    optional({ document: node('Document', 'id: $document_id', document) }),
  ),
  createDocument: mutation('create_document', 'CreateDocumentInput', {
    document: object({ id: text, version: integer, ...optional({ responses: array }) }),
  }),

  // Reports

  createReport: mutation('create_report', 'CreateReportInput', { report: object({ id: text }) }),
  sendReport: mutation(
    'send_report',
    'SendReportInput',
    optional({ transaction_id: textOrNumber }),
  ),
  saveClientDiagnostics: mutation('save_client_diagnostics', 'SaveClientDiagnosticsInput', {
    transaction_id: textOrNumber,
  }),
}
