/*
 * Writes a save that keeps the map busy, with lone walkers on the road and several conquests being
 * fought at once. The walkers leave first and come from the higher realms, while the armies draw
 * on the lower ones, so the two don't compete for members. Travel times and health are then
 * changed on the live records, so that the walkers stay under way and the battles go on.
 */
import { WorldExplorationCenter } from '../../../src/expansion/conquest/WorldExplorationCenter';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import { bootHeadless, startServices } from '../../../src/testing/headless';
import { revealLand } from '../../../src/testing/tasks/board';
import { fightForDays, getHomeCellId, sendOnTask, sendToConquer } from '../../../src/testing/teams';
import { giveCell } from '../../../src/testing/wars';
import { CellNet } from '../../../src/world/cells/CellNet';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { startLargeSect, writeSample } from './largeSect';

const MEMBERS = 300;
const WALKERS = 100;
const BATTLES = 6;
const ARMY_SIZE = 12;
/** Keeps the first day from deciding a battle. */
const MAX_ARMY_REALM = 9;
const ENDLESS_HP = 1_000_000;
/**
 * Bounds both the revealed land and the walkers' sites, so no walker is sent beyond what is known.
 */
const KNOWN_STEPS = 12;

/** The land at a range of distances from the headquarters. */
function listLand(minSteps: number, maxSteps: number): WorldCell[] {
  // Set only once the land is loaded, so startServices must have run.
  const cells = WorldMapCellData.shared!;
  const steps = CellNet.of(cells.getCells()).walkFrom(
    [cells.getCellById(getHomeCellId())!],
    undefined,
    maxSteps,
  );
  // Water is left out of the result but not of the walk, so land across it is still found, with
  // the water counted in its distance.
  return [...steps].filter(([cell, count]) => count >= minSteps && !cell.isWater).map(([cell]) => cell);
}

/** The stored fighters get so much health that the battles outlast a benchmark. */
async function startBattles(): Promise<void> {
  // Owning the first ring turns the second into the border, where the targets are chosen.
  for (const cell of listLand(1, 1)) giveCell(cell, PLAYER_OWNER);
  const free = listLand(2, 2).filter(({ owner }) => owner === NO_OWNER);
  // Spreads the targets evenly: 30 free cells give places 0, 5, 10, 15, 20 and 25. With fewer than
  // six free cells some would be picked twice.
  const targets = Array.from({ length: BATTLES }, (_, i) => free[Math.floor((i * free.length) / BATTLES)]);
  const tasks = targets.map(cell => {
    WorldExplorationCenter.complete(cell.id);
    // Listed anew for each target, after the army before it has been sent. Six armies of 12 need
    // 72 members of low realm.
    const army = TaskDispatchService.listAvailableMembers()
      .filter(({ identity, realm }) => identity !== 'sect_master' && realm <= MAX_ARMY_REALM)
      .slice(0, ARMY_SIZE);
    return Object.assign(sendToConquer(army, cell), { outboundMonths: 1 });
  });
  // Zero days of fighting are asked for, just the start of the battle. The loop below expects a
  // battle in every task, not only in the first, which is why all have the same short way out.
  await fightForDays(tasks[0], 0);
  for (const { individualCombatRuntime: battle } of tasks) {
    for (const fighter of [...battle!.playerCombatants, ...battle!.enemyCombatants]) {
      Object.assign(fighter, { hp: ENDLESS_HP, maxHp: ENDLESS_HP });
    }
  }
}

/** Each has already covered a different share of the way. */
function sendWalkers(): void {
  const sites = listLand(5, KNOWN_STEPS);
  for (let i = 0; i < WALKERS; i++) {
    const walkers = TaskDispatchService.listAvailableMembers()
      .filter(({ realm }) => realm > MAX_ARMY_REALM)
      .slice(0, 1);
    const task = sendOnTask('general_combat_common', walkers, {
      locationId: sites[Math.floor((i * sites.length) / WALKERS)].id,
    });
    // The total must be extended before the way out is overwritten, since it needs the old value:
    // a task of 20 months with 6 outbound becomes one of 38 with 24.
    task.durationMonths += 24 - task.outboundMonths;
    task.outboundMonths = 24;
    // The share already walked runs from 3 to 20 months and starts over at every 18th walker. It
    // stays under 24, so that none has arrived yet.
    task.startMonth -= 3 + (i % 18);
  }
}

/** Starts the large sect with a hundred teams under way and six battles at its border. */
async function startCrowdedSect(): Promise<void> {
  await startLargeSect(MEMBERS);
  await startServices({ land: true });
  revealLand(KNOWN_STEPS, 1);
  sendWalkers();
  await startBattles();
}

bootHeadless();
await startCrowdedSect();
writeSample();
