import { assert } from 'app/core/assert'
import { deepEqual } from 'app/core/deepEqual'
import { getLogger } from 'app/core/logging'
import { Model, mapTable, Types } from '../RecordBase'

const logger = getLogger('app.models.user')

/** An ELD module that the driver's phone connects to automatically. */
export interface SavedDevice {
  uid: string
  displayName: string
}

/** Returns an empty text for a person without a name. */
export const getFullName = (person: { firstName: string | null; lastName: string | null }) =>
  [person.firstName, person.lastName].filter(Boolean).join(' ')

/** A driver's account and settings. Fields that the driver changes are dirty until uploaded. */
export class User extends mapTable({
  name: 'User',
  tableName: 'user',
  fields: {
    id: Types.ID(),
    /** Null for a driver without a backend account, whose logs are kept only on the phone. */
    remoteId: Types.STR({ backendName: 'id' }),
    version: Types.INT({ backendName: 'version' }),
    dirtyFields: Types.LISTOF(Types.STR()),
    carrierId: Types.INT(),
    email: Types.STR({ backendName: 'email' }),
    firstName: Types.STR({ backendName: 'first_name' }),
    lastName: Types.STR({ backendName: 'last_name' }),
    /** The state that issued the driver's license. */
    state: Types.STR({ backendName: 'state' }),
    licenseNumber: Types.STR({ backendName: 'license_number' }),
    phoneNumber: Types.STR({ backendName: 'phone_number' }),
    allowYardMove: Types.BOOL({ backendName: 'allow_yard_move' }),
    allowPersonalConveyance: Types.BOOL({ backendName: 'allow_personal_conveyance' }),
    exemptFromHosRules: Types.BOOL({ backendName: 'exempt_from_hos_rules' }),
    dutyCycleType: Types.STR({ backendName: 'duty_cycle_type' }),
    vehicleType: Types.STR({ backendName: 'vehicle_type' }),
    hosRulesMode: Types.STR({ backendName: 'hos_rules_mode', default: 'FMCSA' }),
    exUs30MinuteBreak: Types.BOOL({ backendName: 'ex_us_30_minute_break' }),
    exUs24HourCycleReset: Types.BOOL({ backendName: 'ex_us_24_hour_cycle_reset' }),
    splitBerthEnabled: Types.BOOL({ backendName: 'split_berth_enabled' }),
    avatarPath: Types.STR(),
    avatarId: Types.STR({ backendName: 'avatar_id' }),
    savedDevices: Types.LISTOF(Types.OBJECT<SavedDevice>(), { backendName: 'saved_devices' }),
    signatureData: Types.TRANSIENT<string>(),
    /** The earliest log date that is synced with the backend. */
    minDailyLogSyncDate: Types.DATE(),
    isOnboardedLocally: Types.BOOL({ default: false }),
    isLoggedIn: Types.TRANSIENT<boolean>({ default: false }),
    accessToken: Types.TRANSIENT<string>(),
  },
}) {
  /** Fields that never become dirty: they stay on the phone, or the driver can't change them. */
  static readonly skipDirtyFields: readonly string[] = Object.values(User.fields)
    .filter(field => !field.options.backendName)
    .map(field => field.name)
    .concat('remoteId', 'version', 'allowYardMove', 'allowPersonalConveyance', 'exemptFromHosRules')

  static fromBackend(data: object) {
    return new User(Model.valuesFromBackend(data, User))
  }

  get isDirty() {
    return this.dirtyFields.length > 0
  }

  /** True if the driver has no backend account, and the logs are kept only on the phone. */
  get isELogging() {
    return this.remoteId === null
  }

  /** Empty until the driver has entered a name. */
  get fullName() {
    return getFullName(this)
  }

  /** Returns the named fields for the backend, except the picture, which is uploaded as a file. */
  toBackend(names: readonly string[]) {
    const data: Record<string, unknown> = {}
    for (const name of names) {
      const key = User.fields[name]?.options.backendName
      if (key && name !== 'avatarId') data[key] = this[name as keyof this]
    }
    return data
  }

  /**
   * Returns the user with the backend's values. Fields that were changed on this phone and not
   * uploaded yet stay as they are, unless `overwrite` is set. `avatarPath` is the file with the
   * backend's picture, or null if there is none.
   */
  mergeWithBackend(
    data: object,
    { overwrite = false, fields, avatarPath = null }: MergeOptions = {},
  ): this {
    const remote = User.fromBackend(data)
    assert(remote.remoteId === this.remoteId, 'remoteId does not match')
    logger.trace(`merging local user version=${this.version} with remote version=${remote.version}`)
    const dirty = new Set(this.dirtyFields)
    const changes: Record<string, unknown> = {}

    for (const name of mergedFields) {
      if (!(User.fields[name].options.backendName! in data)) continue
      if (fields && !fields.includes(name)) continue
      const [local, value] = [this[name], remote[name]]
      if (deepEqual(local, value)) {
        if (dirty.delete(name)) logger.trace(`user.${name} is no longer dirty`)
        logger.trace(`user.${name} was unchanged`)
      } else if (overwrite) {
        dirty.delete(name)
        changes[name] = value
        logger.trace(`user.${name} was overwritten`)
      } else if (dirty.has(name)) {
        logger.trace(`ignoring changes to user.${name}, changed locally`)
      } else {
        changes[name] = value
        logUpdate(name, local, value)
      }
    }

    // The driver has removed the picture, but the backend still has it.
    const isRemoved = this.avatarPath === null && remote.avatarId !== null
    const isPictureChanged = isRemoved || this.avatarPath !== avatarPath
    const keepsPicture = dirty.has('avatarId') && isPictureChanged
    if ((!fields || fields.includes('avatarId')) && (overwrite || !keepsPicture)) {
      dirty.delete('avatarId')
      const picture = { avatarId: remote.avatarId, avatarPath }
      for (const name of ['avatarId', 'avatarPath'] as const) {
        if (this[name] !== picture[name]) logUpdate(name, this[name], picture[name])
      }
      Object.assign(changes, picture)
    }

    if (dirty.size < this.dirtyFields.length) changes.dirtyFields = [...dirty]
    return this.clone(changes)
  }
}

interface MergeOptions {
  overwrite?: boolean
  /** If set, only these fields are merged. */
  fields?: readonly string[]
  avatarPath?: string | null
}

const mergedFields = Object.values(User.fields)
  .filter(({ name, options }) => options.backendName && !['remoteId', 'avatarId'].includes(name))
  .map(field => field.name as keyof User)

function logUpdate(name: string, from: unknown, to: unknown) {
  logger.trace(`user.${name} was updated from value=${show(from)} to value=${show(to)}`)
  logger.debug(`user.${name} was updated`)
}

const show = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : value)
