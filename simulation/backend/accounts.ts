/*
 * Registers phones and drivers, logs drivers in, changes their passwords and ties a driver to one
 * phone at a time. A phone first creates an install, then an account, a login and the lock, after
 * which `requireLock` lets its calls pass. Changes of the profile, the email and the lock go
 * through `changeDriver`, which raises the version of the row and tells the chat about a new name
 * or avatar. The two password mutations save the row directly and leave its version as it is.
 * Install secrets, login tokens and passwords are stored as digests.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { Call } from './Call'
import { admitToChat } from './chat/access'
import type { Upload } from './files'
import { saveFile } from './files'
import { now, pickFields, type Subject } from './resolvers'
import { digestPassword, digestSecret, isPassword } from './secrets'
import type { DriverRow, InstallRow } from './tables'

const logger = getLogger('app.services.backend.mock')

/** Resets every password, because no emails are sent. */
const RESET_CODE = '246810'

export const accounts = {
  mutations: {
    create_app_install({ app_id, name }: { app_id: string; name: string }, { db }) {
      // The plain secret exists just in this answer. The row keeps its digest, so the secret can't
      // be read back later.
      const secret = crypto.randomUUID()
      const install = db.installs.save({
        id: crypto.randomUUID().slice(0, 8),
        app_id,
        name,
        secret: digestSecret(secret),
        push_token: null,
      })
      return { app_install: install, secret }
    },

    update_app_install(input: { fields: string[]; push_token?: string | null }, call) {
      const changes: Partial<InstallRow> = pickFields(input, ['push_token'])
      return { app_install: call.db.installs.save({ ...call.install(), ...changes }) }
    },

    create_driver({ email, password }: { email: string; password: string }, call) {
      const { db } = call
      call.install()
      if (call.findDriverByEmail(email)) throw new BackendError(BackendError.NodeAlreadyExists)
      // The new account has no login yet, so the phone has to call `login` next to get a token.
      db.drivers.save(createDriver(db.createId(), email, password))
      logger.debug(`account ${email} created`)
      return {}
    },

    login({ username, password }: { username: string; password: string }, call) {
      const { db } = call
      const install = call.install()
      const driver = call.findDriverByEmail(username)
      if (!driver || !isPassword(password, driver.password))
        throw new BackendError(BackendError.InvalidUserCredentials)
      const token = crypto.randomUUID()
      // The digest of the token is the id of the login, so whoever looks up a login must digest
      // the token first. Each login adds a row and leaves earlier ones in place.
      db.logins.save({ id: digestSecret(token), driver_id: driver.id, install_id: install.id })
      logger.debug(`account ${driver.email} logged in`)
      return { user: driver, access_token: token }
    },

    forgot_password({ username }: { username: string }, call) {
      call.install()
      logger.debug(`request password reset for ${username}`)
      call.db.passwordResets.save({ id: username.toLowerCase() })
      return {}
    },

    reset_password(input: ResetPasswordInput, call) {
      const { db } = call
      call.install()
      logger.debug('resetting password')
      const driver = call.findDriverByEmail(input.username)
      const pending = input.username.toLowerCase()
      // An old password, if given, decides alone, and the reset token is then ignored. Otherwise
      // the code counts only while a request from `forgot_password` is pending.
      const isAllowed = input.old_password
        ? driver && isPassword(input.old_password, driver.password)
        : db.passwordResets.get(pending) && input.reset_token === RESET_CODE
      if (!driver || !isAllowed) throw new BackendError(BackendError.InvalidRequest)
      db.drivers.save({ ...driver, password: digestPassword(input.new_password) })
      // Using up the pending request means that the code works once per `forgot_password`.
      db.passwordResets.delete(pending)
      return {}
    },

    change_password({ new_password }: { new_password: string }, call) {
      const account = call.account()
      logger.debug(`password changed for ${account.email}`)
      return { user: call.db.drivers.save({ ...account, password: digestPassword(new_password) }) }
    },

    change_email({ new_email: email }: { new_email: string }, call) {
      const account = call.account()
      // The driver's own current email counts as taken too.
      if (call.findDriverByEmail(email)) throw new BackendError(BackendError.NodeAlreadyExists)
      logger.debug(`email changed from ${account.email} to ${email}`)
      return { user: changeDriver(call, account, { email }) }
    },

    lock_driver_to_app_install({ force }: { force: boolean }, call) {
      const { db } = call
      const driver = call.driver()
      const install = call.driverInstall()
      // A driver without a lock isn't elsewhere, so the first lock needs no force.
      const isElsewhere = driver.install_id !== null && driver.install_id !== install.id
      // These drivers hold the lock on this very phone. If driver 1 is locked to it and driver 2
      // asks for it, the answer is an error without `force`; with it, driver 1 is released and
      // driver 2 locked.
      const others = db.drivers.filter(
        other => other.install_id === install.id && other.id !== driver.id,
      )
      if (!force && (isElsewhere || others.length > 0))
        throw new BackendError(BackendError.DriverLockError)

      for (const other of others) changeDriver(call, other, { install_id: null })
      // `changeDriver` works on a copy, so `driver` still has the old `install_id`. The
      // notification below needs that row: with `locked`, it would be meant for the new phone.
      const locked = changeDriver(call, driver, { install_id: install.id })
      // The phone that has lost the driver is notified right away and logs out.
      if (isElsewhere) call.notifyDriver(driver, 'Driver')
      return { driver: locked }
    },

    unlock_driver_from_app_install(_: object, call) {
      // A phone that has already lost the driver must not release the lock that another phone now
      // holds.
      requireLock(call)
      return { driver: changeDriver(call, call.driver(), { install_id: null }) }
    },

    update_driver({ avatar, ...input }: UpdateDriverInput, call) {
      const driver = call.driver()
      // The check comes before the avatar is stored, so a stale update leaves no file behind.
      requireVersion(input.version, driver.version)
      const changes: Partial<DriverRow> = pickFields(input)
      // The row holds the id of a file and not the upload, so the avatar is handled apart from the
      // other fields. Null removes it, and if `fields` doesn't list it, the old one stays.
      if (input.fields.includes('avatar'))
        changes.avatar_id = avatar ? saveFile(avatar, call).id : null
      return { driver: changeDriver(call, driver, changes) }
    },

    renew_twilio_access_token: (_: object, call) => ({
      access_token: admitToChat(call.chat, call.driver()),
    }),
  },

  types: {
    AppInstall: { install_id: (install: InstallRow) => install.id },
    Driver: {
      locked_to_app_install: (driver: DriverRow, _: object, { db }) =>
        db.installs.get(driver.install_id) ?? null,
    },
  },
} satisfies Subject

/**
 * Builds the row without saving it. The driver starts with no carrier and no phone, so
 * `requireLock` fails until the driver is locked to one.
 */
export function createDriver(id: string, email: string, password: string): DriverRow {
  return {
    id,
    version: 1,
    created_at: now(),
    email,
    password: digestPassword(password),
    first_name: null,
    last_name: null,
    license_number: null,
    state: null,
    allow_yard_move: false,
    allow_personal_conveyance: false,
    exempt_from_hos_rules: false,
    phone_number: null,
    avatar_id: null,
    install_id: null,
    hos_rules_mode: 'FMCSA',
    duty_cycle_type: '70/8',
    vehicle_type: 'property',
    ex_us_30_minute_break: false,
    ex_us_24_hour_cycle_reset: false,
    split_berth_enabled: false,
    saved_devices: [],
    carrier_id: null,
  }
}

/**
 * Saves a copy of the given row, not of the stored one, so pass a fresh row or newer changes are
 * lost. The version comes last, so `changes` can't set it: a row of version 4 is saved as 5.
 */
export function changeDriver({ db, chat }: Call, driver: DriverRow, changes: Partial<DriverRow>) {
  const changed = db.drivers.save({ ...driver, ...changes, version: driver.version + 1 })
  // The presence of a key counts, not its value, so removing the avatar with null is announced as
  // well.
  const isSeen = (['first_name', 'last_name', 'avatar_id'] as const).some(name => name in changes)
  if (isSeen) chat.announcePerson(driver.id, 'attributes')
  return changed
}

/** Fails unless the driver is locked to this phone, the only one that may change the records. */
export function requireLock(call: Call) {
  if (call.driver().install_id !== call.driverInstall().id)
    throw new BackendError(BackendError.DriverLockError)
}

/**
 * Rejects a change that is based on an outdated row. If the phone sends version 3 and the row is
 * at 4, the error carries both numbers.
 */
export function requireVersion(sourceVersion: number, expectedVersion: number) {
  if (sourceVersion !== expectedVersion)
    throw new BackendError(BackendError.StaleOperation, { sourceVersion, expectedVersion })
}

interface ResetPasswordInput {
  username: string
  new_password: string
  old_password?: string | null
  reset_token?: string | null
}

interface UpdateDriverInput {
  version: number
  fields: string[]
  avatar?: Upload | null
}
