import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/**
 * These files take the longest, so they start first. Vitest itself goes by file size until it has timings of an earlier
 * run, and they are small.
 */
const LONG_FILES =
  /\/(breakdowns|firstHour|DamageRun|mendedDamages|damagedSaves|Monkey|Simulation)\.test\.ts$/;

class LongFilesFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const rank = ({ moduleId }: TestSpecification) => (LONG_FILES.test(moduleId) ? 0 : 1);
    return (await super.sort(files)).toSorted((a, b) => rank(a) - rank(b));
  }
}

export default defineConfig({
  test: {
    include: ['src/**/*.test.ts', 'art/**/*.test.ts', 'tools/**/*.test.ts'],
    environment: 'node',
    sequence: { sequencer: LongFilesFirst },
    // Generous, because tests that play long games keep every core busy.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
