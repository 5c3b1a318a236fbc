import { RawDataType } from 'app/models/vehicle/RawData'

/** A message from a module. It has a name of three letters, and values by their keys. */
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

/** Returns the first required key that the message lacks. The keys depend on the module's model. */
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

/** Keys of messages that are different on a PT40. */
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

/** Codes of events that the app doesn't need. */
export const codesWithoutType = ['PW0', 'IG0', 'IG1', 'BU0', 'BUO', 'BU1', 'ACC', 'BRK', 'COR']

/** The settings that each model gets after connecting, in this order. */
export const settings: Readonly<Record<string, readonly string[]>> = {
  PT30: ['PE&Y=5', 'SS&Y=9', 'TS&Y=1', 'SE&Y=1', 'TE&Y=3', 'PN&Y=5'].map(toSettingCommand),
  PT40: ['HUC&Y=5', 'HUN&Y=5', 'TSS&Y=9', 'TST&Y=1', 'TES&Y=1', 'TET&Y=3'].map(toSettingCommand),
}

function toSettingCommand(setting: string) {
  return `RSV&X=${setting}`
}

/** Commands that subscribe to the fuel levels. The module then reports them automatically. */
export const fuelSubscriptions = [
  'RSS&n=0&s=96,0,30,0,65276,255,2,0,8',
  'RSS&n=1&s=38,0,30,0,65276,255,7,0,8',
]
