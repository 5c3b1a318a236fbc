import { describeError } from 'app/core/errors'
import { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder } from 'simulation/testing/application'
import { holdClock } from 'simulation/testing/clock'
import { vi } from 'vitest'
import { separatePhones } from '../day/separatePhones'
import { checkDiary, checkPhone } from './checkLogs'
import { Diary } from './Diary'
import { deeds } from './deeds'
import { incidents } from './incidents'
import { LogPhone } from './LogPhone'
import { planGame, type Step } from './planGame'

export interface Game {
  server: BackendServer
  diary: Diary
  phones: LogPhone[]
  /** Repairs the backend. */
  stopFault: () => void
}

/**
 * A driver keeps logs on several phones, whatever happens to them and to the backend. Once
 * everything works again, each phone must show the backend's logs, and these must contain what the
 * driver entered.
 */
export async function playGame(seed: number, note: (text: string) => void) {
  const { phoneCount, steps } = planGame(seed)
  holdClock('2026-03-04T08:00-06:00')
  separatePhones()
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  server.db.changeRequests.load([])
  const phones: LogPhone[] = []
  const game: Game = { server, diary: new Diary(), phones, stopFault() {} }
  const passTime = async (minutes: number) => {
    await syncUntilIdle(phones)
    vi.setSystemTime(Date.now() + 60_000 * minutes)
  }
  while (phones.length < phoneCount) {
    const phone = new LogPhone(phones.length + 1, server)
    await phone.start()
    phones.push(phone)
    await phone.logIn()
    for (const log of phone.logs.all) if (log.isSigned) game.diary.sign(log)
    await phone.logOut()
    await passTime(1)
  }

  for (const step of steps) {
    await passTime(step.minutes)
    const phone = phones[step.phone]
    const text = await take(step, phone, game).catch(error => `fails: ${describeError(error)}`)
    note(`${new Date().toISOString()} phone ${phone.number}: ${step.kind} ${text ?? ''}`)
  }

  note('all is well again')
  game.stopFault()
  for (const phone of phones) phone.network.isOff = false
  // The first phone gets the uploads of the last phone in the second round.
  for (const phone of [...phones, ...phones]) {
    await passTime(3)
    await settle(phone)
    await checkPhone(phone, game)
    await phone.logOut()
  }
  await checkDiary(game)
}

async function take({ kind, value }: Step, phone: LogPhone, game: Game) {
  if (!(kind in deeds)) return incidents[kind as keyof typeof incidents](phone, game, value)
  await phone.logIn()
  await phone.wake()
  await syncUntilIdle([phone])
  return phone.do(app => deeds[kind as keyof typeof deeds](app, game.diary, value))
}

/** Waits for a moment at which all phones are at rest. */
const syncUntilIdle = (phones: readonly LogPhone[]) =>
  vi.waitUntil(() => phones.every(phone => phone.isAtRest), { timeout: 15_000 })

async function settle(phone: LogPhone) {
  // A phone that has lost the driver to another phone notices it now.
  await phone.sync().catch(() => {})
  await syncUntilIdle([phone])
  await phone.logIn()
  // The first sync may download changes that lead to another upload.
  await phone.sync()
  await phone.sync()
}
