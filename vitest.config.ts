import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Short files that play for a long time. Without results of an earlier run, the largest files would start first. */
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
    // Generous, because the long games among the tests share the machine with the others.
    testTimeout: 180_000,
    hookTimeout: 180_000,
  },
});
