import geo from '../../../assets/geo.db'
import land from '../../../assets/land.geojson'
import notification from '../../../assets/notification.wav'
import roads from '../../../assets/roads.bin'

/** The bundler's asset IDs, by file name. */
export const sources: Record<string, number> = {
  'geo.db': geo,
  'land.geojson': land,
  'notification.wav': notification,
  'roads.bin': roads,
}
