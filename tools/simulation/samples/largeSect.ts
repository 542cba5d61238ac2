/*
 * Builds a rich late-game sect for a sample save, and lends its steps to the other sample scripts.
 * A new game gets its money, buildings and peaks first, then scriptures, members and finally
 * offices, because recruits join unlocked peaks and offices are filled from the recruits. The
 * steps share no variables of their own and work on the repositories of the running game, so
 * `bootHeadless` comes before them. `writeSample` comes last, as it ends the process.
 */
import { writeFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { mulberry32 } from '../../../src/base/random';
import { LING_GONGFA_CATALOG } from '../../../src/catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../../src/catalogs/scriptures/ScriptureRepository';
import { refreshDiscipleRealmCeiling } from '../../../src/members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { DISCIPLE_SKILL_LIST, REGULAR_DISCIPLE_IDENTITIES } from '../../../src/members/DiscipleTypes';
import { PROFESSIONAL_PEAK_IDS } from '../../../src/members/peaks';
import { listBuildings } from '../../../src/sect/buildings/BuildingCatalog';
import { BuildingRepository } from '../../../src/sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../../src/sect/economy/EconomyRepository';
import { PeakUnlockService } from '../../../src/sect/peaks/PeakUnlockService';
import { SectStewardService } from '../../../src/sect/SectStewardService';
import { SECT_STEWARD_POST_IDS } from '../../../src/sect/SectStewardTable';
import { bootHeadless, startNewGame } from '../../../src/testing/headless';
import { addRecruit } from '../../../src/testing/members';
import { getSaveText } from '../../../src/testing/saves';
import { acknowledgeNotices } from '../../player/world/diplomacy';

export const MEMBERS = 185;
const PLOTS = 300;
/** Enough for the largest batch of candidates at the gate. */
const POPULATION = 4800;
const SPIRIT_ROOTS = ['fire', 'metal_wood_water', 'water', 'wood', 'metal', 'earth'];

function raiseBuildings(): void {
  for (const peak of PROFESSIONAL_PEAK_IDS) PeakUnlockService.tryUnlockPeak(peak);
  for (const { id, levels } of listBuildings()) {
    for (const { level } of levels) BuildingRepository.setLevel(id, level);
  }
  // Raising the buildings may already have given plots, so this adds just the difference up to
  // 300.
  BuildingRepository.addPlots('lingtian', PLOTS - BuildingRepository.getPlots('lingtian'));
  for (let plot = 0; plot < PLOTS; plot++) {
    // Spreads the plots evenly over 0 to 11 upgrades: plot 1 gets 7, plot 2 gets 14 % 12 = 2, and
    // the pattern repeats after twelve plots. The plots must exist by now.
    for (let step = 0; step < (plot * 7) % 12; step++) BuildingRepository.upgradeFarmlandPlot(plot);
  }
}

/**
 * `total` is the number of living members to reach, not the number to add, so a call does nothing
 * when the sect is already that large. The generator restarts from the same seed at each call,
 * which keeps the samples reproducible.
 */
export function recruitMembers(total: number): void {
  const random = mulberry32(1);
  const below = (limit: number) => Math.floor(random() * limit);
  for (let count = DiscipleRepository.listLiving().length; count < total; count++) {
    const spiritRootId = SPIRIT_ROOTS[below(SPIRIT_ROOTS.length)];
    const seed = DiscipleRepository.getRuntimeRosterView().length * 7919;
    const member = addRecruit({ seed, age: 12 + below(30), spiritRootId });
    refreshDiscipleRealmCeiling(member);
    // The ceiling must be refreshed first, since it bounds the draw. The result stays below both
    // 45 and the ceiling: a ceiling of 30 gives 0 to 29.
    member.realm = below(Math.min(45, member.realmCeiling));
    // Draws 2 to 6 all become index 2, so about five in seven recruits get the third identity and
    // one in seven each of the first two.
    member.identity = REGULAR_DISCIPLE_IDENTITIES[Math.min(2, below(7))];
    for (const skill of DISCIPLE_SKILL_LIST) member.skills[skill] += below(120);
    // The extra one in the divisor lets the index run past the end of the list once per round, so
    // that some members belong to no peak.
    const peak = PROFESSIONAL_PEAK_IDS[count % (PROFESSIONAL_PEAK_IDS.length + 1)];
    if (peak && PeakUnlockService.isUnlocked(peak)) DiscipleRepository.assignDiscipleToPeak(member.id, peak);
  }
}

/** Leaves one seat free where there are several, so that the pickers can be opened. */
export function fillOffices(): void {
  // Sorts a copy by realm, highest first, and leaves the given list as it was. Fewer candidates
  // than `count` simply give a shorter result.
  const best = (members: DiscipleRecord[], count: number) =>
    members.toSorted((a, b) => b.realm - a.realm).slice(0, count);
  for (const { id } of best(DiscipleRepository.getSupremeElderCandidates(), 2)) {
    DiscipleRepository.appointSupremeElder(id);
  }
  for (const peak of PROFESSIONAL_PEAK_IDS) {
    // The candidates are fetched anew for each peak, after the earlier appointments. One candidate
    // is required for the master, while missing elders are tolerated.
    const [master, ...elders] = best(DiscipleRepository.getAppointableCandidates(peak), 3);
    DiscipleRepository.appointPeakMaster(master.id, peak);
    for (const { id } of elders) DiscipleRepository.appointPeakElder(id, peak);
  }
  for (const post of SECT_STEWARD_POST_IDS) {
    // Takes the first candidate without a steward post, so that nobody holds two. The search fails
    // if all of them are taken, hence the need for enough members.
    const free = SectStewardService.listCandidates(post).find(
      each => !SectStewardService.getPostOfMember(each.id),
    );
    SectStewardService.appoint(post, free!.id);
  }
}

/** Starts a rich sect of the highest level, with every peak open, 185 members and 300 plots. */
export async function startLargeSect(memberCount = MEMBERS, month = 1200): Promise<void> {
  const save = await startNewGame({ month, sectLevel: 12, lingShi: 900_000_000, forceRosters: true });
  save.world.territoryPopulation = POPULATION;
  EconomyRepository.addShengWang(80_000);
  raiseBuildings();
  ScriptureRepository.collectMany(LING_GONGFA_CATALOG.map(({ id }) => id));
  recruitMembers(memberCount);
  fillOffices();
}

/** Ends a sample's script. The world's notices are answered first, since they would cover the screen at the load. */
export function writeSample(): never {
  acknowledgeNotices();
  writeFileSync(process.argv[2], getSaveText());
  process.exit();
}

// Holds only when this script is run directly. The other samples import its functions and must not
// trigger a save and an exit by doing so.
if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  bootHeadless();
  await startLargeSect();
  writeSample();
}
