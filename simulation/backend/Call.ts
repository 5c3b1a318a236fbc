import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { ChatServer } from './chat/ChatServer'
import type { Database } from './Database'
import { digestSecret, isPassword } from './secrets'
import type { DriverRow, InstallRow } from './tables'

const logger = getLogger('app.services.backend.mock')

/** A change that a phone is notified of, so that it syncs right away. */
export interface Notice {
  installId: string
  pushToken: string | null
  data: { type: 'RESOURCES_CHANGED'; resources: readonly { type: string }[] }
}

/** A request. Methods that return the sender fail if the credentials don't prove who it is. */
export class Call {
  constructor(
    readonly db: Database,
    readonly chat: ChatServer,
    private readonly authorization: string | null,
    private readonly onNotice: (notice: Notice) => void,
  ) {}

  /** Returns the installation that proves its identity with its secret. */
  install(): InstallRow {
    const { name, secret } = this.readBasic()
    const install = this.db.installs.get(name)
    return install?.secret === digestSecret(secret) ? install : this.refuse('appInstall')
  }

  /** Returns the driver who proves their identity with email address and password. */
  account(): DriverRow {
    const { name, secret } = this.readBasic()
    const driver = this.findDriverByEmail(name)
    const isRight =
      driver && [secret, readUtf8(secret)].some(text => isPassword(text, driver.password))
    return isRight ? driver : this.refuse('userPassword')
  }

  /** Returns the logged-in driver. */
  driver(): DriverRow {
    return this.db.drivers.get(this.login().driver_id) ?? this.refuse('user')
  }

  /** Returns the installation on which the driver logged in. */
  driverInstall(): InstallRow {
    return this.db.installs.get(this.login().install_id) ?? this.refuse('user')
  }

  /** Checks the credentials of requests that are also allowed without any. */
  verifyIfGiven() {
    if (this.authorization?.startsWith('Basic ')) this.install()
    else if (this.authorization) this.driver()
  }

  findDriverByEmail(email: string) {
    return this.db.drivers.find(driver => driver.email.toLowerCase() === email.toLowerCase())
  }

  /** Notifies the phone that the driver is locked to. */
  notifyDriver(driver: DriverRow, resource: string) {
    if (driver.install_id) this.notifyInstall(driver.install_id, resource)
  }

  notifyInstall(installId: string, resource: string) {
    this.onNotice({
      installId,
      pushToken: this.db.installs.get(installId)?.push_token ?? null,
      data: { type: 'RESOURCES_CHANGED', resources: [{ type: resource }] },
    })
  }

  private login() {
    const token = /^JWT (.+)$/.exec(this.authorization ?? '')?.[1]
    return (token && this.db.logins.get(digestSecret(token))) || this.refuse('user')
  }

  private readBasic() {
    const code = /^Basic (.+)$/.exec(this.authorization ?? '')?.[1] ?? ''
    const [, name = '', secret = ''] = /^([^:]*):(.*)$/s.exec(decode(code)) ?? []
    return { name, secret }
  }

  private refuse(kind: string): never {
    logger.debug(`failed to verify the ${kind} credentials`)
    throw new BackendError(BackendError.InvalidClientCredentials)
  }
}

/** Reads letters that don't fit into a byte, which clients send as UTF-8. */
const readUtf8 = (bytes: string) =>
  new TextDecoder().decode(Uint8Array.from(bytes, letter => letter.charCodeAt(0)))

function decode(code: string) {
  try {
    return atob(code)
  } catch {
    return ''
  }
}
