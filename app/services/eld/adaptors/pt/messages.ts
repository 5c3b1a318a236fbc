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
  const keys = (productName === 'PT40' && pt40Keys.get(name)) || requiredKeys.get(name) || ''
  return [...keys].find(key => !values.has(key))
}

const requiredKeys = new Map([
  ['REV', 'DEGHNORTV'],
  ['RES', 'DEGHNORTV'],
  ['SGD', 'DEGHNORSTV'],
  ['SIF', 'BLMPSv'],
  ['SDG', 'Se'],
  ['SSS', 'Sn'],
  ['RSD', 'dn'],
  ['SEN', 'Sh'],
  ['SFS', 'S'],
  ['RFE', 'Iu'],
])

/** Where a PT40 differs. */
const pt40Keys = new Map([
  ['SIF', 'BLMPS'],
  ['SVI', 'QSbv'],
  ['SEN', 'QSh'],
])

export const recordTypes: ReadonlyMap<string, string> = new Map([
  ['PER', RawDataType.Partial],
  ['EN1', RawDataType.EngineOn],
  ['EN0', RawDataType.EngineOff],
  ['TR1', RawDataType.MotionStart],
  ['TR0', RawDataType.MotionStop],
  ['BL1', RawDataType.Connect],
  ['BL0', RawDataType.Disconnect],
  ['PW1', RawDataType.PowerOn],
])

/** These say nothing that the application needs. */
export const codesWithoutType = ['PW0', 'IG0', 'IG1', 'BU0', 'BUO', 'BU1', 'ACC', 'BRK', 'COR']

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
