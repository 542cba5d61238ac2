import { defineConfig } from 'vitest/config';

/** Tests in a real browser: few, one after another, as they share the machine's one processor for drawing. */
export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    environment: 'node',
    fileParallelism: false,
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
