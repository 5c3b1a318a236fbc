/** iOS asks the driver automatically, and reports a denied permission as the adapter's state. */
export const permission = {
  request: async () => true,
  isGranted: async () => true,
}
