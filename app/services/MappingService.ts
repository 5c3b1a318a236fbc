import { Config } from 'app/core/Config'
import { Emitter, listen } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { deviceInfo } from 'app/platform/deviceInfo'
import type { ConfigValue, NavigationSdk, SdkEvents } from './navigation/types'

export interface MappingEvents
  extends Pick<SdkEvents, 'navigationStatus' | 'routeStatus' | 'mapDataStatus' | 'uiStatus'> {
  /** Both are null when the position is lost. */
  mapPositionUpdated: { latitude: number | null; longitude: number | null }
}

const logger = getLogger('app.services.mapping')

/** Starts, suspends and stops the navigation SDK, and forwards its events. */
export class MappingService extends Emitter<MappingEvents> {
  private hasStarted = false
  private ready = false
  private subscriptions: (() => void)[] = []

  constructor(readonly sdk: NavigationSdk) {
    super()
  }

  /** Returns true while the navigation is running and configured. */
  get isReady() {
    return this.ready
  }

  async start() {
    if (this.ready) return
    logger.debug('starting Copilot')
    this.subscribe()
    try {
      await this.startSdk()
    } catch (error) {
      logger.warn(`error initializing Copilot: ${describeError(error)}`)
      this.unsubscribe()
      throw error
    }
    this.ready = true
  }

  /** Stops the navigation. Without `isFull`, Android suspends it, and the next start resumes it. */
  async stop(isFull = false) {
    if (!this.ready) return
    logger.debug('stopping Copilot')
    const canSuspend = !isFull && deviceInfo.os === 'android'
    try {
      await this.sdk.clearRoute()
      await this.sdk.showNavigationView()
    } finally {
      try {
        await (canSuspend ? this.sdk.suspendModule() : this.sdk.stopMaps())
      } finally {
        // Clean up even if something failed, so that the next driver can start normally.
        if (!canSuspend) this.hasStarted = false
        this.unsubscribe()
        this.ready = false
        // Otherwise, listeners would keep showing the truck at its last position.
        this.losePosition()
      }
    }
  }

  async setConfigValue(name: ConfigValue['name'], value: ConfigValue['value']) {
    try {
      await this.sdk.setConfigValue({ name, value })
    } catch (error) {
      logger.info(`error setting config ${name} to ${value}: ${describeError(error)}`)
    }
  }

  private async startSdk() {
    if (this.hasStarted) {
      await this.sdk.resumeModule()
      // The SDK only sends these events on its first start.
      this.pass('routeStatus', { type: 'singleSearchReady' })
      this.pass('routeStatus', { type: 'readyToAddStops' })
    } else {
      await this.sdk.initMaps()
      this.hasStarted = true
    }
    await this.setConfigValue('configNotificationInterval', Config.DEBUG ? 15 : 3)
    await this.sdk.setPOIDisplaySetting('poiDisplaySettingNever')
  }

  private subscribe() {
    const { sdk } = this
    this.subscriptions = [
      listen(sdk, 'positionUpdated', position => this.emit('mapPositionUpdated', position)),
      listen(sdk, 'positionLost', () => this.losePosition()),
      listen(sdk, 'navigationStatus', status => this.emit('navigationStatus', status)),
      listen(sdk, 'routeStatus', status => this.pass('routeStatus', status)),
      listen(sdk, 'mapDataStatus', status => this.pass('mapDataStatus', status)),
      listen(sdk, 'uiStatus', status => this.pass('uiStatus', status)),
    ]
  }

  private losePosition() {
    this.emit('mapPositionUpdated', { latitude: null, longitude: null })
  }

  private unsubscribe() {
    for (const end of this.subscriptions) end()
    this.subscriptions = []
  }

  private pass<E extends 'routeStatus' | 'mapDataStatus' | 'uiStatus'>(
    event: E,
    status: MappingEvents[E],
  ) {
    logger.debug(`got ${event}: ${JSON.stringify(status)}`)
    this.emit(event, status)
  }
}
