import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { listForceMembers } from '../../diplomacy/wars/sides';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { shouldTriggerRewardConflict } from '../../events/caves/CaveRewardRules';
import { WorldCaveIncidentService as Caves } from '../../events/caves/WorldCaveIncidentService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { startSectOfTravellers } from '../journeys';
import { idsOf, playUntil, unwrap } from '../teams';
import { listSectIds } from '../wars';

/** By this month the opening cave has appeared, whatever the seed. */
const LAST_OPENING_MONTH = 131;

/** The record changes with every load, so tests look it up each time. */
export const getCave = (): CaveIncident => Caves.getCurrentIncident()!;

export const getCaveTask = () => TaskRepository.getActiveById(getCave().playerTaskId);

/** Starts a game in which the opening cave has just appeared. Returns two members of the given realm. */
export async function startCaveGame(realm = 20): Promise<DiscipleRecord[]> {
  const members = await startSectOfTravellers(2, { forceRosters: true, month: LAST_OPENING_MONTH });
  for (const member of members) Object.assign(member, { realm, lifespan: 5000 });
  Caves.ensureStarted(WorldMapCellData.shared!);
  return members;
}

/** Makes one person of this realm the only other party at the cave, and the reward one that it contests. */
export function addRival(realm: number): DiscipleRecord {
  const cave = getCave();
  const [forceId] = listSectIds(1);
  const [rival] = listForceMembers(forceId).sort((a, b) => a.age - b.age);
  rival.realm = realm;
  const now = GameTimeService.getExactMonth();
  cave.npcExpeditions = [
    {
      forceId,
      memberIds: [rival.id],
      power: 100,
      startedAtMonth: now,
      arrivalAtMonth: now + 2,
      status: 'travelling',
    },
  ];
  const reward = listScriptureCatalog().find(
    ({ id, grade }) =>
      grade === cave.rewardGrade && shouldTriggerRewardConflict({ ...cave, rewardScriptureId: id }),
  )!;
  Object.assign(cave, { rewardScriptureId: reward.id, rewardScriptureName: reward.name });
  return rival;
}

export async function enterCave(members: readonly DiscipleRecord[]): Promise<void> {
  unwrap(TaskDispatchService.dispatchWorldCaveExpedition(getCave().id, idsOf(members)));
  await playUntil(() => getCave().status === 'player_exploring');
}

/** Plays until a contest with a rival of this realm, who is too strong to yield, waits for the player. */
export async function startContest(
  rivalRealm = 40,
): Promise<{ members: DiscipleRecord[]; rival: DiscipleRecord }> {
  const members = await startCaveGame();
  const rival = addRival(rivalRealm);
  await enterCave(members);
  await playUntil(() => getCave().encounter);
  return { members, rival };
}
