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

/** Starts, suspends and stops the navigation, and passes on what it tells. */
export class MappingService extends Emitter<MappingEvents> {
  private hasStarted = false
  private ready = false
  private subscriptions: (() => void)[] = []

  constructor(readonly sdk: NavigationSdk) {
    super()
  }

  /** The navigation runs and is configured. */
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

  /** Unless `isFull`, Android only suspends the navigation, and the next start resumes it. */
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
        // Whatever failed, the next driver begins anew.
        if (!canSuspend) this.hasStarted = false
        this.unsubscribe()
        this.ready = false
        // Else the truck would stay there for everybody who takes the position from here.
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
      // What the first start tells by itself.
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
