// Usage: kunlunSect.ts FILE [PHASE] [THEME]. By default the sect's representatives are at the opening of a duelling edition.
import type { KunlunTheme } from '../../../src/events/tournament/KunlunEdition';
import { BuildingRepository } from '../../../src/sect/buildings/BuildingRepository';
import { SECT_LEVEL_BUILDING_IDS } from '../../../src/sect/SectAdvancementTable';
import { reachTournamentPhase, type TournamentPhase } from '../../../src/testing/events/tournament';
import { bootHeadless, startNewGame } from '../../../src/testing/headless';
import { revealLand } from '../../../src/testing/tasks/board';
import { recruitMembers, writeSample } from './largeSect';

const MEMBERS = 60;
const SECT_LEVEL = 5;

/**
 * The arguments start at index 3 because `writeSample` reads the file name from index 2. A default
 * applies when its argument is absent, so a theme can be given only after a phase.
 */
const [phase = 'opened', theme = 'wu'] = process.argv.slice(3);
bootHeadless();
await startNewGame({
  month: 1200,
  sectLevel: SECT_LEVEL,
  lingShi: 5_000_000,
  land: true,
  forceRosters: true,
});
revealLand(1, 1);
for (const id of SECT_LEVEL_BUILDING_IDS) BuildingRepository.setLevel(id, SECT_LEVEL);
recruitMembers(MEMBERS);
// Neither argument is checked, as the casts exist just for the compiler. The members are recruited
// beforehand, so the event finds a populated sect.
await reachTournamentPhase(phase as TournamentPhase, { theme: theme as KunlunTheme, keepsClock: true });
writeSample();
