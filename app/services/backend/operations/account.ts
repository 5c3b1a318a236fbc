import { sleep } from 'app/core/async/sleep'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { ELD_VERSION } from '../constants'
import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { AccountOperations } from '../types'

const logger = getLogger('app.services.backend.http')

export const accountOperations = (client: HttpClient): AccountOperations => ({
  async createAppInstall(appId, name) {
    const input = { app_id: appId, name }
    const { app_install, secret } = await client.mutate(null, documents.createAppInstall, input)
    return { installId: app_install.install_id, installSecret: secret }
  },

  async setFcmToken(appInstall, token) {
    await client.mutate(appInstall, documents.updateAppInstall, {
      fields: ['push_provider', 'push_token'],
      push_provider: token ? 'fcm' : null,
      push_token: token || null,
    })
  },

  async createAccount(appInstall, email, password) {
    const input = { email, password, accepted_tos: true }
    await client.mutate(appInstall, documents.createDriver, input, {
      messages: { NodeAlreadyExists: 'A user with that email already exists.' },
    })
  },

  async login(appInstall, username, password) {
    const input = { username, password }
    const { user, access_token } = await client.mutate(appInstall, documents.login, input, {
      messages: {
        InsufficientPermissions:
          'Only drivers are allowed to use the mobile app. If you are a manager then please visit the website.',
      },
    })
    return { id: user.id, email: user.email, accessToken: access_token }
  },

  async requestResetPassword(appInstall, username) {
    await client.mutate(appInstall, documents.forgotPassword, { username })
  },

  async resetPassword(appInstall, username, resetToken, newPassword, oldPassword) {
    const proof = oldPassword == null ? { reset_token: resetToken } : { old_password: oldPassword }
    const input = { username, new_password: newPassword, ...proof }
    await client.mutate(appInstall, documents.resetPassword, input, {
      messages: {
        InvalidRequest:
          'Please check that everything is correct or go back and try again with a new pincode.',
      },
    })
  },

  async changeEmail() {
    logger.debug('cannot execute unimplemented api changeEmail')
    await sleep(1)
    throw new BackendError(BackendError.ConnectionFailed)
  },

  async changePassword(credentials, newPassword) {
    const input = { new_password: newPassword }
    const { user } = await client.mutate(credentials, documents.changePassword, input, {
      messages: {
        InvalidClientCredentials:
          'Could not change your password because your current password was incorrect.',
      },
    })
    return user
  },

  async lockDriverToAppInstall(accessToken, force = false) {
    const input = { force, eld_version: ELD_VERSION }
    const { driver } = await client.mutate(accessToken, documents.lockDriver, input)
    return driver
  },

  async unlockDriverFromAppInstall(accessToken) {
    const { driver } = await client.mutate(accessToken, documents.unlockDriver, {})
    return driver
  },

  async getDriverInfo(accessToken, { driverId, driverVersion, carrierId, carrierVersion }) {
    const variables = { driver_id: driverId, driver_version: driverVersion ?? 0 }
    if (carrierId) {
      const info = await client.run(accessToken, documents.getDriverAndCarrier, {
        ...variables,
        carrier_id: carrierId,
        carrier_version: carrierVersion ?? 0,
      })
      const own = info.driver?.carrier
      return own && own.id !== carrierId ? { ...info, carrier: own } : info
    }
    const { driver } = await client.run(accessToken, documents.getDriver, variables)
    return driver?.carrier ? { driver, carrier: driver.carrier } : { driver }
  },

  async updateDriverInfo(accessToken, version, fields) {
    const { avatar } = fields
    const input = { ...fields, version, fields: Object.keys(fields) }
    const attachments =
      typeof avatar === 'string' ? [{ path: avatar, fields: ['input.avatar'] }] : []
    const { driver } = await client.mutate(accessToken, documents.updateDriver, input, {
      attachments,
    })
    return { version: driver.version, avatarId: driver.avatar_id }
  },

  getDriverAvatar(accessToken, avatarId) {
    logger.debug(`downloading avatar=${avatarId}`)
    return client.getImage(accessToken, 'avatars', avatarId)
  },

  async renewTwilioAccessToken(accessToken, input) {
    const { access_token } = await client.mutate(accessToken, documents.renewChatToken, input)
    return access_token
  },
})
