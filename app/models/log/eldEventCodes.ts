export const EventType = {
  DutyStatusChange: 1,
  IntermediateLog: 2,
  UseTypeChange: 3,
  DriverCertification: 4,
  DriverLoginLogout: 5,
  EngineStartStop: 6,
  Malfunction: 7,
} as const

/**
 * The codes of each event type. Certifications aren't listed, because their code is a counter: how
 * often the log has been certified.
 */
export const EventCode = {
  DutyStatusChange: { OffDuty: 1, SleeperBerth: 2, Driving: 3, OnDuty: 4 },
  IntermediateLog: { Normal: 1, ReducedLocationPrecision: 2 },
  /** APU is authorized personal use, also called personal conveyance. */
  UseTypeChange: { Normal: 0, APU: 1, YardMoves: 2 },
  DriverLoginLogout: { Login: 1, Logout: 2 },
  EngineStartStop: {
    PowerUp: 1,
    PowerUpReducedLocationPrecision: 2,
    PowerDown: 3,
    PowerDownReducedLocationPrecision: 4,
  },
  Malfunction: {
    ELDMalfunctionLogged: 1,
    ELDMalfunctionCleared: 2,
    DataDiagnosticEventLogged: 3,
    DataDiagnosticEventCleared: 4,
  },
} as const

/**
 * Returns true if an event of the type can have the code. An event with another code is invalid.
 */
export function isEventCode(eventType: number | null, code: unknown) {
  const name = (Object.keys(EventType) as (keyof typeof EventType)[]).find(
    key => EventType[key] === eventType,
  )
  const codes = name && name !== 'DriverCertification' && EventCode[name]
  return codes ? Object.values<unknown>(codes).includes(code) : Number.isInteger(code)
}

export const EventRecordOrigin = {
  Automatic: 1,
  DriverEdit: 2,
  NonDriverEdit: 3,
  /** Driving that was recorded while no driver was identified, and that a driver has accepted. */
  AssumedFromUD: 4,
} as const

export const EventRecordStatus = {
  Active: 1,
  InactiveChanged: 2,
  InactiveChangeRequested: 3,
  InactiveChangeRejected: 4,
} as const

export const MalfunctionDiagnosticCode = {
  PowerCompliance: 'P',
  EngineSyncCompliance: 'E',
  TimingCompliance: 'T',
  PositioningCompliance: 'L',
  DataRecordingCompliance: 'R',
  DataTransferCompliance: 'S',
  OtherMalfunction: 'O',
  PowerDataDiagnostic: '1',
  EngineSyncDiagnostic: '2',
  DataMissingDiagnostic: '3',
  DataTransferDiagnostic: '4',
  UnidentifiedDrivingDataDiagnostic: '5',
  OtherDiagnostic: '6',
} as const
