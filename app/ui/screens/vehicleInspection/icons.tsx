/*
 * Creates the icons of the inspection screens once, when the module loads, so that screens can
 * pass the same elements on every render.
 */
import { FontAwesomeIcon, IonIcon, SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { Colors, scaleFactor } from 'app/ui/theme'

/**
 * Shared by all icons below, so a change here affects each of them.
 */
const look = { size: 16 * scaleFactor, color: Colors.offWhiteColor }

export const carrierIcon = <SimpleLineIcon name="briefcase" {...look} />
export const vehicleIcon = <IonIcon name="md-checkbox-outline" {...look} />
export const dateIcon = <SimpleLineIcon name="calendar" {...look} />
export const timeIcon = <SimpleLineIcon name="clock" {...look} />
export const placeIcon = <SimpleLineIcon name="location-pin" {...look} />
export const odometerIcon = <SimpleLineIcon name="speedometer" {...look} />
export const wrenchIcon = <FontAwesomeIcon name="wrench" {...look} />
