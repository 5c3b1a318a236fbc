/** iOS asks the driver by itself, and tells a refusal as the adapter's state. */
export const permission = {
  request: async () => true,
  isGranted: async () => true,
}
