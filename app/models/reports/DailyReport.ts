import { Model, Types } from '../RecordBase'

/** The header of an ELD output file. Each value is the text that the file shows. */
export class ReportHeader extends Model.createType({
  name: 'ReportHeader',
  snakeCase: true,
  fields: {
    firstName: Types.STR(),
    lastName: Types.STR(),
    /** The ELD username. */
    email: Types.STR(),
    state: Types.STR(),
    licenseNumber: Types.STR(),
    coDriverFirstName: Types.STR(),
    coDriverLastName: Types.STR(),
    coDriverEmail: Types.STR(),
    powerUnitNumber: Types.STR(),
    vin: Types.STR(),
    trailerNumber: Types.STR(),
    shippingInfo: Types.STR(),
    carrierDotNumber: Types.STR(),
    carrierName: Types.STR(),
    carrierStartTimeOfDay: Types.STR(),
    carrierTimezone: Types.STR(),
    vehicleType: Types.STR(),
    /** The number of days in the cycle, 7 or 8. */
    dutyCycleType: Types.STR(),
    hosCycleType: Types.STR(),
    hosRuleDescription: Types.STR(),
    /** Hours west of UTC. */
    tzOffset: Types.STR(),
    exemptFromHosRules: Types.STR(),
    reportDateTime: Types.STR(),
    reportDate: Types.STR(),
    reportTime: Types.STR(),
    currentLatitude: Types.STR(),
    currentLongitude: Types.STR(),
    currentGeoLocation: Types.STR(),
    currentTripVehicleMiles: Types.STR(),
    currentTotalVehicleMiles: Types.STR(),
    currentTotalEngineHours: Types.STR(),
    eldRegistrationId: Types.STR(),
    eldIdentifier: Types.STR(),
    authenticationValue: Types.STR(),
    outputFileComment: Types.STR(),
    initialDutyStatus: Types.STR(),
    initialUseType: Types.STR(),
    malfunctionIndicatorStatus: Types.STR(),
    diagnosticIndicatorStatus: Types.STR(),
    todayMilesDriven: Types.STR(),
  },
}) {}

export class ReportUser extends Model.createType({
  name: 'ReportUser',
  snakeCase: true,
  fields: {
    /** "D" for a driver, "S" for the carrier's staff. */
    accountType: Types.STR(),
    firstName: Types.STR(),
    lastName: Types.STR(),
    email: Types.STR(),
  },
}) {}

export class ReportVehicle extends Model.createType({
  name: 'ReportVehicle',
  snakeCase: true,
  fields: { powerUnitNumber: Types.STR(), vin: Types.STR() },
}) {}

/** An event with the texts that the output file shows for its type. All other fields are null. */
export class ReportEldEvent extends Model.createType({
  name: 'ReportEldEvent',
  snakeCase: true,
  fields: {
    sequenceNo: Types.STR(),
    eventType: Types.STR(),
    eventCode: Types.STR(),
    eventDate: Types.STR(),
    eventTime: Types.STR(),
    eventDateTime: Types.STR(),
    eventRecordStatus: Types.STR(),
    eventRecordOrigin: Types.STR(),
    tripVehicleMiles: Types.STR(),
    tripEngineHours: Types.STR(),
    totalVehicleMiles: Types.STR(),
    totalEngineHours: Types.STR(),
    latitude: Types.STR(),
    longitude: Types.STR(),
    dxSinceLastFix: Types.STR(),
    /** Positions in the day's lists of vehicles and users, starting with 1. */
    vehicleOrder: Types.STR(),
    userOrder: Types.STR(),
    /** The ELD username and the account type of the person who made the event. */
    driver: Types.STR(),
    userType: Types.STR(),
    annotation: Types.STR(),
    locationDescription: Types.STR(),
    malfunctionIndicatorStatus: Types.STR(),
    diagnosticIndicatorStatus: Types.STR(),
    malfunctionDiagnosticCode: Types.STR(),
    checkCode: Types.STR(),
    isUnidentified: Types.BOOL(),
    certifyForDate: Types.STR(),
    signatureData: Types.STR(),
    /** The power unit number. */
    vehicle: Types.STR(),
    vin: Types.STR(),
    trailerNumber: Types.STR(),
    shippingInfo: Types.STR(),
  },
}) {}

export class ReportUdBlockDutyStatusEvent extends Model.createType({
  name: 'ReportUdBlockDutyStatusEvent',
  snakeCase: true,
  fields: { sequenceNo: Types.STR(), eventDateTime: Types.STR(), eventCode: Types.STR() },
}) {}

/** Unidentified driving that waits for the driver's decision. */
export class ReportUnidentifiedBlock extends Model.createType({
  name: 'ReportUnidentifiedBlock',
  snakeCase: true,
  fields: {
    startTime: Types.STR(),
    endTime: Types.STR(),
    dutyStatusEvents: Types.LISTOF(ReportUdBlockDutyStatusEvent),
  },
}) {}

/** The data about one log day in an ELD output file. */
export class DailyReport extends Model.createType({
  name: 'DailyReport',
  snakeCase: true,
  fields: {
    createdAt: Types.DATETIME({ required: true }),
    date: Types.DATE({ required: true }),
    /** True if the driver has certified the log. */
    isSigned: Types.BOOL(),
    /**
     * The carrier's offset from UTC when the report was created, in minutes. Negative west of UTC.
     */
    tzOffset: Types.INT({ required: true }),
    /** Without an extension. */
    filename: Types.STR({ required: true }),
    header: Types.MODEL(ReportHeader, { required: true }),
    users: Types.LISTOF(ReportUser),
    vehicles: Types.LISTOF(ReportVehicle),
    /** Newest first. */
    eldEvents: Types.LISTOF(ReportEldEvent),
    /** The events in force at the start of the day. */
    initialDutyStatusEvent: Types.MODEL(ReportEldEvent),
    initialUseTypeEvent: Types.MODEL(ReportEldEvent),
    startTime: Types.DATETIME({ required: true }),
    endTime: Types.DATETIME({ required: true }),
    unidentifiedBlocks: Types.LISTOF(ReportUnidentifiedBlock),
  },
}) {}
