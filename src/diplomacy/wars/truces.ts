import { GameTimeService } from '../../core/time/GameTimeService';
import type { WorldState } from '../../world/WorldState';

/** The key of two parties in the truce map. Code-unit order keeps it the same on every device. */
export function getUnorderedPairKey(a: string, b: string): string {
  return a <= b ? `${a}::${b}` : `${b}::${a}`;
}

export function isPairUnderTruce(world: WorldState, a: string, b: string): boolean {
  return isRestricted(world.npcWarTruceUntilMonthByPair, getUnorderedPairKey(a, b));
}

/** Whether a truce, a recovery or an integration is still running. */
export function isRestricted(untilMonths: Readonly<Record<string, number>>, key: string): boolean {
  return GameTimeService.totalMonths < (untilMonths[key] ?? 0);
}

/** Starts a truce, a recovery or an integration. One that ends later is kept. */
export function restrictFor(untilMonths: Record<string, number>, key: string, months: number): void {
  untilMonths[key] = Math.max(untilMonths[key] ?? 0, GameTimeService.totalMonths + months);
}
