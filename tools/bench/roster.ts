import { GONGFA_CATALOG } from '../../src/catalogs/gongfa/GongfaCatalog';
import { selectDefaultPeakGongfaId } from '../../src/catalogs/gongfa/PeakGongfaSelector';
import { listScriptureCatalog } from '../../src/catalogs/scriptures/ScriptureCatalog';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { joinTestSect, reloadTestSect, startTestSect } from '../../src/testing/testSect';

const MEMBERS = 500;
const WARM_UP_ROUNDS = 5;
const ROUNDS = 20;
const CHANGES = 2000;

export interface RosterBenchResult {
  members: number;
  /** From the loaded record to a roster that answers, cold code left out; typically and at worst. */
  rebuildMs: number;
  slowestRebuildMs: number;
  /** The entries of all living members, as every autosave writes them. */
  collectMs: number;
  /** Reporting the change of one member, in microseconds; the second figure for a sect a tenth of the size. */
  changeUs: number;
  smallSectChangeUs: number;
}

function measure(work: () => void): number {
  const startedAt = performance.now();
  work();
  return performance.now() - startedAt;
}

function foundSect(members: number): void {
  startTestSect({ pursuit: 'recruitment' }, 1200);
  for (let seed = 1; DiscipleRepository.getRuntimeRosterView().length < members; seed++) {
    const member = joinTestSect({ seed: seed * 7919, age: 12 + (seed % 30) });
    Object.assign(member, { realm: seed % 40, peak: ['main', 'dan', 'wu', 'qi', 'fu', 'zhen'][seed % 6] });
  }
}

/** One member grows, is starred, dies and is written off: everything that play does to a single person. */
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

/** How long the people of a large sect take to load, to save and to change. */
export function benchRoster(): RosterBenchResult {
  // As in a running game whose library holds every technique: each member may be up for a better one.
  const library = listScriptureCatalog().filter(({ kind }) => kind === 'gongfa');
  if (library.length !== GONGFA_CATALOG.length) throw new Error('The library lacks techniques');
  DiscipleRepository.configurePeakGongfaResolver((member, peak) =>
    selectDefaultPeakGongfaId(member, peak, library),
  );
  foundSect(MEMBERS / 10);
  const smallSectChangeUs = measureOneMembersChanges();

  foundSect(MEMBERS);
  const rebuilds: number[] = [];
  for (let round = 0; round < WARM_UP_ROUNDS + ROUNDS; round++) {
    reloadTestSect();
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
