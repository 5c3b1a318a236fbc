/*
 * Manages the driver's account and the installation of the app. The mutations build on each other
 * through their credentials: creating an installation needs none and returns an ID and a secret,
 * which then authorize signing up, logging in and resetting a password. Logging in returns the
 * access token that later operations take instead. Where a general error text would not help the
 * driver, an operation passes its own messages by error code.
 */
import { sleep } from 'app/core/async/sleep'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { HttpClient } from '../HttpClient'
import { mutation } from '../operation'
import { object, optional, text } from '../selection'
import type { AppInstall, UserPassword } from '../types'

const logger = getLogger('app.services.backend.http')

/** GraphQL requires at least one field in each response. */
const nothing = optional({ client_mutation_id: text })

export const accountOperations = {
  createAppInstall: mutation(
    'create_app_install',
    'CreateAppInstallInput',
    { app_install: object({ install_id: text }), secret: text },
    async (send, appId: string, name: string): Promise<AppInstall> => {
      // Null credentials, because this call creates the first ones. The caller needs the returned
      // pair for the operations that take an `AppInstall`.
      const { app_install, secret } = await send(null, { app_id: appId, name })
      return { installId: app_install.install_id, installSecret: secret }
    },
  ),

  /** Without a token, push messages are turned off. */
  setFcmToken: mutation(
    'update_app_install',
    'UpdateAppInstallInput',
    { app_install: object({ install_id: text }) },
    async (send, appInstall: AppInstall, token?: string | null) => {
      // `fields` names both values even when they are null. Provider and token change together: a
      // missing, null or empty token makes both null.
      await send(appInstall, {
        fields: ['push_provider', 'push_token'],
        push_provider: token ? 'fcm' : null,
        push_token: token || null,
      })
    },
  ),

  createAccount: mutation(
    'create_driver',
    'CreateDriverInput',
    nothing,
    async (send, appInstall: AppInstall, email: string, password: string) => {
      const input = { email, password, accepted_tos: true }
      await send(appInstall, input, {
        messages: { NodeAlreadyExists: 'A user with that email already exists.' },
      })
    },
  ),

  /** Returns the access token that the driver's other operations need. */
  login: mutation(
    'login',
    'UserLoginInput',
    { user: object({ id: text, email: text }), access_token: text },
    async (send, appInstall: AppInstall, username: string, password: string) => {
      // These belong to the account. The installation is identified separately, by the
      // credentials.
      const input = { username, password }
      // Only this code gets a special text. For others, such as a wrong password, the standard
      // message stays.
      const { user, access_token } = await send(appInstall, input, {
        messages: {
          InsufficientPermissions:
            'Only drivers are allowed to use the mobile app. If you are a manager then please visit the website.',
        },
      })
      return { id: user.id, email: user.email, accessToken: access_token }
    },
  ),

  requestResetPassword: mutation(
    'forgot_password',
    'ForgotPasswordInput',
    nothing,
    async (send, appInstall: AppInstall, username: string) => {
      await send(appInstall, { username })
    },
  ),

  /** Requires the code that was sent to the driver, or the old password. */
  resetPassword: mutation(
    'reset_password',
    'ResetPasswordInput',
    nothing,
    async (
      send,
      appInstall: AppInstall,
      username: string,
      resetToken: string | null,
      newPassword: string,
      oldPassword?: string | null,
    ) => {
      // Exactly one proof is sent. With the code '123456' and the old password 'old', the result
      // is `{ old_password: 'old' }` and the code is dropped. Null and undefined both mean that
      // there is no old password, but an empty string counts as one.
      const proof =
        oldPassword == null ? { reset_token: resetToken } : { old_password: oldPassword }
      const input = { username, new_password: newPassword, ...proof }
      await send(appInstall, input, {
        messages: {
          InvalidRequest:
            'Please check that everything is correct or go back and try again with a new pincode.',
        },
      })
    },
  ),

  async changeEmail(
    _client: HttpClient,
    _credentials: UserPassword,
    _newEmail: string,
  ): Promise<void> {
    logger.debug('cannot execute unimplemented api changeEmail')
    await sleep(1)
    throw new BackendError(BackendError.ConnectionFailed)
  },

  changePassword: mutation(
    'change_password',
    'ChangePasswordInput',
    { user: object({ id: text, email: text }) },
    async (send, credentials: UserPassword, newPassword: string) => {
      // The current password isn't part of the input. It is sent as the credentials, so a wrong
      // one fails with InvalidClientCredentials, which gets its own message below.
      const input = { new_password: newPassword }
      const { user } = await send(credentials, input, {
        messages: {
          InvalidClientCredentials:
            'Could not change your password because your current password was incorrect.',
        },
      })
      return user
    },
  ),

  /** Returns the access token of the chat service. */
  renewTwilioAccessToken: mutation(
    'renew_twilio_access_token',
    'RenewTwilioAccessTokenInput',
    { access_token: text },
    async (send, accessToken: string, input: { services: readonly string[] }) => {
      const { access_token } = await send(accessToken, input)
      return access_token
    },
  ),
}
