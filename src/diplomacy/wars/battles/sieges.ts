import { perSave } from '../../../core/save/currentSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { MountainGuardArrayNexusService as GuardArray } from '../../../production/guard_array/MountainGuardArrayNexusService';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { WarWorld } from '../WarWorld';
import { listActiveWars } from '../warRecords';
import { SiegeBattle } from './SiegeBattle';

const getRunning = perSave<{ siege: SiegeBattle | null }>(() => ({ siege: null }));

export function isAimedAtPlayerHeadquarters(land: WarWorld, war: NpcWarRecord): boolean {
  return war.targetKind === 'player' && war.targetCellId === land.playerHeadquartersCellId;
}

/** Whether the sect is under attack in this war. */
export function isSiege(war: NpcWarRecord): boolean {
  return getRunning().siege?.war === war;
}

/** Whether the guard array still keeps the army out of the sect. */
export function isHeldByGuardArray(land: WarWorld, war: NpcWarRecord): boolean {
  return isAimedAtPlayerHeadquarters(land, war) && GuardArray.isBlockingSectEntry(war.id);
}

/**
 * Keeps the sect under attack for as long as an army fights at its headquarters, however that ends. In a loaded game it
 * also claims the battle that was under way. Relaxed mode has no sieges, because it protects the headquarters.
 */
export function followSiege(): void {
  const land = WarWorld.find();
  if (!land?.isChallenge) return;
  const running = getRunning();
  const war = listActiveWars().find(
    entry => entry.status === 'fighting' && isAimedAtPlayerHeadquarters(land, entry),
  );
  if (running.siege?.war === war) return;
  if (running.siege) GuardArray.endSectDefense(running.siege.war.id, running.siege.war.resultSummary);
  running.siege = war ? new SiegeBattle(war) : null;
  if (war) GuardArray.beginSectDefense(war.id, getForceDefinition(war.attackerForceId)?.name, running.siege);
}

export function passSiegeDays(daysPassed: number): void {
  followSiege();
  const today = GameTimeService.getElapsedDaySerial();
  for (let day = today - daysPassed + 1; day <= today; day++) getRunning().siege?.storm(day);
}
