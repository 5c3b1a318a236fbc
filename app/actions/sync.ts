export const ADD_SYNC_RESOURCES = 'sync/ADD_SYNC_RESOURCES'

/** Marks resources for the next synchronisation; one that is running goes on without them. */
export const lazySync = (resources: readonly string[]) => ({
  type: ADD_SYNC_RESOURCES,
  resources,
  lazy: true,
})
