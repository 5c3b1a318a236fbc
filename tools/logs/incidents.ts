import { demoDriver } from 'simulation/backend/seed'
import { getSentLogs } from 'simulation/testing/twoPhones'
import { damages, harms } from './harms'
import type { LogPhone } from './LogPhone'
import type { Game } from './playGame'

/** What else happens to a phone or the back-end. Some give what there is to say. */
export const incidents = {
  logIn: phone => phone.logIn(),
  logOut: phone => phone.logOut(),
  sync: phone => phone.sync(),
  async loseNetwork({ network }) {
    network.isOff = true
  },
  async findNetwork({ network }) {
    network.isOff = false
  },
  restart: phone => phone.restart(),
  async damage(phone, _, value) {
    const name = pickName(damages, value)
    await phone.restart(damages[name])
    return name
  },
  /** One harm at a time: each puts back the way to answer that it has found. */
  async harmBackend(_, game, value) {
    const name = pickName(harms, value)
    game.mend()
    game.mend = harms[name](game.server)
    return name
  },
  async mendBackend(_, game) {
    game.mend()
    game.mend = () => {}
  },
  async requestChange(_, { server }, value) {
    const { date } = getSentLogs(server).at(-1)!
    await server.office.requestChange({
      driver_email: demoDriver.email,
      date,
      type: 'EDIT_HEADER_FIELD',
      payload: { field: 'shipping_info', value: `BOL ${value}` },
    })
    return date
  },
} satisfies Record<string, (phone: LogPhone, game: Game, value: number) => Promise<unknown>>

function pickName<T extends object>(choices: T, value: number) {
  const names = Object.keys(choices) as (keyof T & string)[]
  return names[value % names.length]
}
