/*
 * Answers with fixed values, except for the temporary folder, which comes from the host's
 * environment if TMPDIR is set.
 */
import { host } from '../host'

export const tmpdir = () => host.env('TMPDIR') ?? '/tmp'
export const hostname = () => 'phone'
export const arch = () => 'arm64'
export const release = () => '1'
export const type = () => 'Phone'
