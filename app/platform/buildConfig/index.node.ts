/*
 * Reads the settings when the module is loaded under Node.
 */
import { buildSettings } from '../../../scripts/buildSettings.mjs'
import type { BuildConfig } from './types'

export const buildConfig = buildSettings() satisfies BuildConfig
