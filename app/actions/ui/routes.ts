import type { Carrier, TripWorkflowConfig } from 'app/models/ModelRegistry'
import type { DVIRDefect } from 'app/models/vehicleInspection/DVIRParts'
import type { IssueType } from 'app/reducers/wizard/reviewLog'

// Each route is declared here once, with its parameters or `undefined`. The types of the navigation
// actions, the stacks' tables of screens and the screens' properties are derived from it.

export interface DashboardRoutes extends LogRoutes, InspectionRoutes {
  Dashboard: undefined
  ChangeStatus: undefined
  DailyLog: {
    /** True if opened from the dashboard with the map. */
    tripWorkflowStyle?: boolean
    showRoutingButton?: boolean
    showOffDutyDial?: boolean
  }
  DutyCycleHourRecap: undefined
  TripConfiguration: undefined
  RoutingParameters: { startRouteCalculationOnConfirm?: boolean }
  ConnectELD: undefined
  TroubleshootELD: undefined
  TripWorkflow: undefined
  CustomerDetails: { tripConfig: TripWorkflowConfig; tripStop: { waypointId: string } }
  Itinerary: { destinationName?: string }
  WorkflowTaskForm: { forTripWorkflow: true }
  WorkflowTripConfiguration: undefined
}

export interface LogHistoryRoutes extends LogRoutes {
  LogHistory: undefined
  ReviewLog: { logDate: string; editable: boolean }
  ReviewTripConfiguration: { editable: boolean }
}

/** Screens for one day's log, today's or an earlier one. */
export interface LogRoutes extends SharedRoutes {
  ReviewIssues: { logIssueType: IssueType; forToday?: boolean }
  /** If `sequenceNo` is null, a new event is inserted. */
  ChangePastDutyStatus: { sequenceNo: number | null; forToday?: boolean }
  EditEldDriving: { sequenceNo: number; forToday?: boolean }
  ApplyDrivingTime: { sequenceNo: number; forToday?: boolean }
  SelectCoDriver: undefined
  SearchForCoDrivers: undefined
  FindLocation: undefined
  SignLog: { logDate: string }
}

export interface VehicleInspectionRoutes extends InspectionRoutes {
  DVIRHistory: undefined
}

/** An inspection report that isn't uploaded yet has no remote id. */
interface ReportIds {
  DVIRRemoteId?: string | null
  DVIRId?: number | null
}

export interface InspectionRoutes extends SharedRoutes {
  ReviewPreviousDVIR: ReportIds & { fromHistoryScreen?: boolean }
  CreateDVIR: undefined
  EditDVIR: undefined
  ReviewVehicleDVIRs: undefined
  CheckDefects: undefined
  AddTractorDefects: { vehicleNumber: string }
  AddTrailerDefects: { trailerNumber: string }
  AddDefect: { defect: DVIRDefect }
  SignDVIR: undefined
  MechanicInspectionStart: ReportIds
  MechanicSignDVIR: ReportIds
}

export interface DocumentsRoutes extends Pick<SharedRoutes, 'SearchForVehicle'> {
  /** A new object after each submitted document. The screen then lists the submitted documents. */
  Documents: { submission?: object }
  Document: { forReview?: boolean }
}

export interface SharedRoutes {
  SearchForVehicle: {
    /** True if the vehicle is for the inspection report that the driver is filling in. */
    forDVIR?: boolean
  }
  CreateSignature: { requireName?: boolean; allowSavingSignature?: boolean }
}

export interface DOTInspectionRoutes {
  DOTInspectionSetup: undefined
  SendLogs: undefined
  LogInspectionStart: undefined
  InspectLogs: undefined
}

export interface MessagingRoutes {
  ChatHistory: { fromMenu?: boolean }
  ChatRoom: { channelSid: string }
}

export interface DriverProfileRoutes {
  DriverProfile: undefined
  EditDriverInformation: undefined
  ShowCarrierInformation: undefined
  ChangeHOSRules: undefined
  MessagingTtsSettings: undefined
  ChangePassword: undefined
}

export interface OnboardingRoutes {
  Welcome: undefined
  CreateAccount: undefined
  Login: undefined
  ForgotPassword: undefined
  EmailSent: {
    /** True if the driver has a pincode from an earlier request. */
    previousPincode?: boolean
    /** Proves who the driver is if the login required a new password. */
    oldPassword?: string
  }
  AddDriverInformation: undefined
  AddCarrierInformation: undefined
  SetupHOSRules: undefined
  CarrierSummary: undefined
  AuthorizedEmail: undefined
  UnauthorizedEmail: undefined
  SearchForCarrier: undefined
  CarrierRequestSent: { carrierInfo: Carrier }
  PermissionPriming: undefined
}

export interface DebugRoutes extends Pick<SharedRoutes, 'SearchForVehicle'> {
  Dashboard: undefined
  DummyData: undefined
  BLETest: undefined
  DispatcherChats: undefined
  DispatcherChat: { channelSid: string }
  MockBackend: undefined
  TestExceptions: undefined
  MapTest: undefined
  WorkflowNav: undefined
  Document: { forTripWorkflow?: boolean }
}
