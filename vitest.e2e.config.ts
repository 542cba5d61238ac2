import { defineConfig } from 'vitest/config';

/** Tests in a real browser. Each file starts its own, which renders in software and keeps several cores busy. */
export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    environment: 'node',
    globalSetup: 'e2e/buildSiteOnce.ts',
    maxWorkers: '50%',
    testTimeout: 600_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 60_000 } },
  },
});
