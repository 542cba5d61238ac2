import { GONGFA_CATALOG } from '../../src/catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../src/catalogs/scriptures/ScriptureRepository';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { addRecruit } from '../../src/testing/members';
import { loadNewSave, reloadSave } from '../../src/testing/saves';

const MEMBERS = 500;
const WARM_UP_ROUNDS = 5;
const ROUNDS = 20;
const CHANGES = 2000;

export interface RosterBenchResult {
  members: number;
  /** Rebuilding the roster from a loaded record, after warm-up; typical and worst. */
  rebuildMs: number;
  slowestRebuildMs: number;
  /** Collecting the progress entries of all living members, as every autosave does. */
  collectMs: number;
  /** Reporting the change of one member, in microseconds; the second figure is for a sect a tenth of the size. */
  changeUs: number;
  smallSectChangeUs: number;
}

function measure(work: () => void): number {
  const startedAt = performance.now();
  work();
  return performance.now() - startedAt;
}

function foundSect(members: number): void {
  loadNewSave({ pursuit: 'recruitment', month: 1200 });
  // With every technique in the library, each member may qualify for a better one.
  ScriptureRepository.collectMany(GONGFA_CATALOG.map(({ id }) => id));
  for (let seed = 1; DiscipleRepository.getRuntimeRosterView().length < members; seed++) {
    const member = addRecruit({ seed: seed * 7919, age: 12 + (seed % 30) });
    Object.assign(member, { realm: seed % 40, peak: ['main', 'dan', 'wu', 'qi', 'fu', 'zhen'][seed % 6] });
  }
}

/** Measures the changes that play makes to one member: growth, starring, death and saving. */
function measureOneMembersChanges(): number {
  const members = DiscipleRepository.getRuntimeRosterView();
  const ms = measure(() => {
    for (let i = 0; i < CHANGES; i++) {
      const member = members[i % members.length];
      member.skills.wudao += 0.5;
      DiscipleRepository.notifyRuntimeChanged(member);
      DiscipleRepository.toggleStarred(member.id);
    }
    for (const member of members.slice(10, 40)) DiscipleRepository.markFallen(member.id);
  });
  return (1000 * ms) / (2 * CHANGES + 30);
}

/** Measures loading, saving and changing the roster of a large sect. */
export function benchRoster(): RosterBenchResult {
  foundSect(MEMBERS / 10);
  const smallSectChangeUs = measureOneMembersChanges();

  foundSect(MEMBERS);
  const rebuilds: number[] = [];
  for (let round = 0; round < WARM_UP_ROUNDS + ROUNDS; round++) {
    reloadSave();
    rebuilds.push(measure(() => DiscipleRepository.ensureInitialized()));
  }
  const warm = rebuilds.slice(WARM_UP_ROUNDS).sort((a, b) => a - b);
  return {
    members: MEMBERS,
    rebuildMs: warm[ROUNDS / 2],
    slowestRebuildMs: warm[ROUNDS - 1],
    collectMs: measure(() => DiscipleRepository.collectProgressState()),
    changeUs: measureOneMembersChanges(),
    smallSectChangeUs,
  };
}
