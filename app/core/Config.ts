import { buildConfig } from 'app/platform/buildConfig'

export const readConfig = (source: Readonly<Record<string, unknown>>) => {
  const text = (key: string) => {
    const value = source[key]
    if (typeof value !== 'string') throw new Error(`config setting ${key} is missing`)
    return value
  }
  const flag = (key: string) => ['yes', '1', 'true'].includes(text(key).toLowerCase())

  return Object.freeze({
    DEBUG: flag('APPDEBUG'),
    SQLDEBUG: flag('SQLDEBUG'),
    USE_MOCK_BACKEND: flag('USE_MOCK_BACKEND'),
    API_URL: text('API_URL'),
    FLEET_URL: text('FLEET_URL'),
    WEB_URL: text('WEB_URL'),
    CONTACT_URL: text('CONTACT_URL'),
    SUPPORT_EMAIL: text('SUPPORT_EMAIL'),
    ELD_REGISTRATION_ID: text('ELD_REGISTRATION_ID'),
    ELD_IDENTIFIER: text('ELD_IDENTIFIER'),
    /** The module maker's service for new firmware. If empty, the app doesn't look for updates. */
    FIRMWARE_URL: text('FIRMWARE_URL'),
    FIRMWARE_KEY: text('FIRMWARE_KEY'),
    SENTRY_DSN: text('SENTRY_DSN'),
    SENTRY_ENV: text('SENTRY_ENV'),
  })
}

let config: ReturnType<typeof readConfig> | undefined

// Settings are read on first use, not on import. If one is missing, the app's start fails, and can
// show the error.
export const Config = new Proxy({} as ReturnType<typeof readConfig>, {
  get: (_, name) => {
    config ??= readConfig(buildConfig)
    return Reflect.get(config, name)
  },
})
