import { defineConfig } from 'vitest/config'

const build = { CLIENT_BUILD: '"2026-01-01.1"' }

export default defineConfig({
  define: build,
  test: {
    projects: [
      {
        define: build,
        test: { name: 'units', include: ['{common,server,client}/**/*.test.ts'], isolate: false, environment: 'node' },
      },
      {
        define: build,
        test: {
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          globalSetup: 'tests/build.ts',
          testTimeout: 30_000,
          hookTimeout: 60_000,
          maxWorkers: 4,
        },
      },
    ],
  },
})
