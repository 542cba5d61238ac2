import { getCurrentSave } from '../../core/save/currentSave';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { WorldState } from '../../world/WorldState';
import type { NpcWarRecord } from '../NpcWarRecord';
import { MAX_ACTIVE_WARS } from './WarRules';

const MAX_FINISHED_WAR_HISTORY = 32;
const MAX_ACKNOWLEDGED_FALL_NOTICES = 24;
const MAX_ACKNOWLEDGED_THREAT_NOTICES = 32;

/** The army holds its target: it is on its way there or fights. */
export function isEngaged({ status }: NpcWarRecord): boolean {
  return status === 'marching' || status === 'fighting';
}

export function isActive(war: NpcWarRecord): boolean {
  return isEngaged(war) || war.status === 'returning';
}

export function findWar(warId: string): NpcWarRecord | null {
  return getCurrentSave()?.world.npcWars[warId] ?? null;
}

export function listActiveWars(): NpcWarRecord[] {
  return Object.values(getCurrentSave()?.world.npcWars ?? {}).filter(isActive);
}

export function hasRoomForWar(): boolean {
  return listActiveWars().length < MAX_ACTIVE_WARS;
}

/** The war whose army marches on the cell or fights there. */
export function findWarAtCell(cellId: string): NpcWarRecord | undefined {
  return listActiveWars().find(war => isEngaged(war) && war.targetCellId === cellId);
}

export function hasActiveWarAtCell(cellId: string): boolean {
  return findWarAtCell(cellId) !== undefined;
}

/** The defending force or the player; undefined when the war is for unincorporated land. */
export function getDefenderPartyId(war: NpcWarRecord): string | undefined {
  return war.targetKind === 'player' ? PLAYER_OWNER : war.defenderForceId;
}

/** A party takes part in one war at a time. The defender is free again once the army has turned home. */
export function isInvolved(partyId: string): boolean {
  return listActiveWars().some(
    war => war.attackerForceId === partyId || (isEngaged(war) && getDefenderPartyId(war) === partyId),
  );
}

/** Deletes all but the newest `kept` of the records that are over, and returns whether there were more. */
function prune<Entry>(
  records: Record<string, Entry>,
  kept: number,
  isOver: (entry: Entry) => unknown,
  getMonth: (entry: Entry) => number,
): boolean {
  const over = Object.keys(records).filter(id => isOver(records[id]));
  if (over.length <= kept) return false;
  over.sort((a, b) => getMonth(records[b]) - getMonth(records[a]));
  for (const id of over.slice(kept)) delete records[id];
  return true;
}

/** Keeps the save from growing with the game's age. Returns whether anything was deleted. */
export function pruneFinishedWars(world: WorldState): boolean {
  const pruneNotices = (notices: WorldState['forceFallNotices' | 'playerThreatNotices'], kept: number) =>
    prune<(typeof notices)[string]>(
      notices,
      kept,
      notice => notice.acknowledged,
      notice => notice.occurredAtMonth,
    );
  return [
    prune(
      world.npcWars,
      MAX_FINISHED_WAR_HISTORY,
      war => !isActive(war),
      war => war.resolvedAtMonth ?? war.startedAtMonth,
    ),
    pruneNotices(world.forceFallNotices, MAX_ACKNOWLEDGED_FALL_NOTICES),
    pruneNotices(world.playerThreatNotices, MAX_ACKNOWLEDGED_THREAT_NOTICES),
  ].includes(true);
}
