/*
 * Offers the functions of ./fs as promises. The work is still done synchronously during the call,
 * and only its outcome is delivered later.
 */
import * as fs from './fs'

/**
 * The async wrapper turns an exception into a rejection.
 */
const later =
  <A extends unknown[], R>(action: (...args: A) => R) =>
  async (...args: A) =>
    action(...args)

/**
 * Checks only that the path exists.
 */
export const access = later(fs.statSync)
export const stat = later(fs.statSync)
export const readFile = later(fs.readFileSync)
export const writeFile = later(fs.writeFileSync)
export const appendFile = later(fs.appendFileSync)
export const mkdir = later(fs.mkdirSync)
export const mkdtemp = later(fs.mkdtempSync)
export const rm = later(fs.rmSync)
export const rename = later(fs.renameSync)
export const copyFile = later(fs.copyFileSync)
export const cp = later(fs.cpSync)
export const readdir = later(fs.readdirSync)
export const symlink = async () => {
  throw new Error('needs symlink')
}
