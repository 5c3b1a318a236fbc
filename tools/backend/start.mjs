import { createViteServer } from 'vitest/node'

// The back-end is written for the application's own build; the tests' settings suit Node.
const vite = await createViteServer({
  configFile: 'vitest.config.mts',
  server: { middlewareMode: true, ws: false, watch: null },
  optimizeDeps: { noDiscovery: true },
  appType: 'custom',
  logLevel: 'error',
})
await vite.ssrLoadModule('/tools/backend/main.ts')
