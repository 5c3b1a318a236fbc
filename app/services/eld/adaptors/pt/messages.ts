import { RawDataType } from 'app/models/vehicle/RawData'

/** What a module says: a name of three letters, and values by their keys. */
export interface PtMessage {
  readonly name: string
  readonly text: string
  readonly values: ReadonlyMap<string, string>
}

export function readMessage(text: string): PtMessage {
  const [name, ...pieces] = text.split('&')
  const values = pieces.map(piece => {
    const [key, ...rest] = piece.split('=')
    return [key, rest.join('=')] as const
  })
  return { name, text, values: new Map(values) }
}

/** The first key that a message of the model lacks. */
export function findMissingKey({ name, values }: PtMessage, productName: string) {
  const keys = (productName === 'PT40' && pt40Keys[name]) || requiredKeys[name] || ''
  return [...keys].find(key => !values.has(key))
}

const requiredKeys: Readonly<Record<string, string>> = {
  REV: 'DEGHNORTV',
  RES: 'DEGHNORTV',
  SGD: 'DEGHNORSTV',
  SIF: 'BLMPSv',
  SDG: 'Se',
  SSS: 'Sn',
  RSD: 'dn',
  SEN: 'Sh',
  SFS: 'S',
  RFE: 'Iu',
}

const pt40Keys: Readonly<Record<string, string>> = { SIF: 'BLMPS', SVI: 'QSbv', SEN: 'QSh' }

/** The codes without a type of their own are known, too. */
export const recordTypes: Readonly<Record<string, string>> = {
  PER: RawDataType.Partial,
  EN1: RawDataType.EngineOn,
  EN0: RawDataType.EngineOff,
  TR1: RawDataType.MotionStart,
  TR0: RawDataType.MotionStop,
  BL1: RawDataType.Connect,
  BL0: RawDataType.Disconnect,
  PW1: RawDataType.PowerOn,
  ...Object.fromEntries(
    ['PW0', 'IG0', 'IG1', 'BU0', 'BUO', 'BU1', 'ACC', 'BRK', 'COR'].map(code => [
      code,
      RawDataType.Missing,
    ]),
  ),
}

/** How each model is set up after a connect, in this order. */
export const settings: Readonly<Record<string, readonly string[]>> = {
  PT30: ['PE&Y=5', 'SS&Y=9', 'TS&Y=1', 'SE&Y=1', 'TE&Y=3', 'PN&Y=5'].map(toSettingCommand),
  PT40: ['HUC&Y=5', 'HUN&Y=5', 'TSS&Y=9', 'TST&Y=1', 'TES&Y=1', 'TET&Y=3'].map(toSettingCommand),
}

function toSettingCommand(setting: string) {
  return `RSV&X=${setting}`
}

/** Asks for the fuel levels, which the module then reports by itself. */
export const fuelSubscriptions = [
  'RSS&n=0&s=96,0,30,0,65276,255,2,0,8',
  'RSS&n=1&s=38,0,30,0,65276,255,7,0,8',
]
