/*
 * Passes push tokens and push messages on to listeners, and starts or stops the foreground service
 * with a given notification. `initialize` registers the push callbacks, so neither event is
 * emitted before it has run. Incoming messages take the way through `receive`, which turns them
 * into an `FcmMessage` first, while the current token can also be requested directly.
 */
import { Emitter } from 'app/core/Emitter'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { FcmMessage } from 'app/models/FcmMessage'
import { deviceInfo } from 'app/platform/deviceInfo'
import { foregroundService } from 'app/platform/foregroundService'
import type { ServiceNotification } from 'app/platform/foregroundService/types'
import { push } from 'app/platform/push'
import type { PushMessage } from 'app/platform/push/types'

export interface NotificationEvents {
  fcmTokenRefresh: string
  fcmMessageReceived: FcmMessage
}

const logger = getLogger('app.services.notification')

const channel = { id: 'KOVA_Channel', name: 'Korvanta' }

/** Receives push messages, and shows the notification that keeps the app running when hidden. */
export class NotificationService extends Emitter<NotificationEvents> {
  /** Null on other platforms, because only Android has notification channels. */
  get channelId() {
    return deviceInfo.os === 'android' ? channel.id : null
  }

  async initialize() {
    try {
      // A failure here is only logged, so that the push callbacks below are registered even
      // without a channel.
      await foregroundService.createChannel(channel)
    } catch (error) {
      logger.debug(`error from createNotification: ${toError(error).message}`)
    }
    push.listen({
      onToken: token => {
        logger.debug('the push token was updated')
        this.emit('fcmTokenRefresh', token)
      },
      onMessage: message => this.receive(message),
    })
  }

  getFcmToken() {
    return push.getToken()
  }

  startForegroundService(notification: ServiceNotification) {
    return foregroundService.start(notification)
  }

  stopForegroundService() {
    return foregroundService.stop()
  }

  private receive(message: PushMessage) {
    const { messageId, data } = message
    logger.debug(`received fcm message=${messageId} with data=${JSON.stringify(data)}`)
    const fcmMessage = FcmMessage.fromMessage(message)
    // Messages from which `fromMessage` makes nothing are dropped, with only the log entry above
    // as a trace.
    if (fcmMessage) this.emit('fcmMessageReceived', fcmMessage)
  }
}
