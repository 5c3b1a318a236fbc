/** What is exchanged with the back-end, each on its own. */
export const SyncResources = {
  UPLOAD_DAILY_LOGS: 'UPLOADS/DAILY_LOGS',
} as const
