/*
 * Lets tests run the app's code in Node with web variants in place of native modules, and sets the
 * limits and setup they share.
 */
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/**
 * Earlier extensions win, so an import finds a `.node.ts` file before `.web.ts`, and that before
 * `.ts`. The first alias maps `app/core/errors` to the `app` folder beside this config.
 */
export default defineConfig({
  resolve: {
    extensions: [
      '.node.tsx',
      '.node.ts',
      '.web.tsx',
      '.web.ts',
      '.web.mjs',
      '.web.js',
      '.tsx',
      '.ts',
      '.mjs',
      '.js',
      '.json',
    ],
    mainFields: ['browser', 'module', 'main'],
    alias: [
      {
        find: /^(app|simulation)\//,
        replacement: `${fileURLToPath(new URL('.', import.meta.url))}$1/`,
      },
      { find: /^react-native$/, replacement: 'react-native-web' },
      { find: /^expo$/, replacement: 'expo-modules-core' },
    ],
  },
  define: { __DEV__: 'false' },
  test: {
    include: ['{app,simulation,tools,e2e}/**/*.test.{ts,tsx}'],
    setupFiles: ['simulation/testing/setUp.ts'],
    // Prompts take their time, and a busy machine takes more.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 15_000 } },
    env: { EXPO_OS: 'web' },
    server: { deps: { inline: [/react-native|expo/] } },
    experimental: { fsModuleCache: true },
  },
})
