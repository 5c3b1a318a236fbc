import type { Point } from 'app/core/sphere'

const dayMs = 86_400_000
const toRadians = Math.PI / 180
/** The altitude of the sun's center when its upper edge is at the horizon, in degrees. */
const horizon = -0.833

/** Returns true if the sun is below the horizon there. */
export function isNight({ latitude, longitude }: Point, time: number) {
  const days = time / dayMs - 10_957.5
  const anomaly = (357.53 + 0.9856003 * days) * toRadians
  const ecliptic =
    (280.46 + 0.9856474 * days + 1.915 * Math.sin(anomaly) + 0.02 * Math.sin(2 * anomaly)) *
    toRadians
  const tilt = 23.44 * toRadians
  const declination = Math.asin(Math.sin(tilt) * Math.sin(ecliptic))
  const ascension = Math.atan2(Math.cos(tilt) * Math.sin(ecliptic), Math.cos(ecliptic))
  const siderealAngle = (280.46 + 360.9856474 * days + longitude) * toRadians
  const [north, hourAngle] = [latitude * toRadians, siderealAngle - ascension]
  const altitude = Math.asin(
    Math.sin(north) * Math.sin(declination) +
      Math.cos(north) * Math.cos(declination) * Math.cos(hourAngle),
  )
  return altitude < horizon * toRadians
}
