import { nameTable } from 'app/core/nameTable'

/** The messages of a channel are loaded so many at a time. */
export const messagePageSize = 30

/** How the driver learns of a new message. */
export const MessagingTtsOptions = nameTable('OFF', 'SPEECH', 'CHIME')
