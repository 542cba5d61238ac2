import { toWholeNumber } from '../../base/rounding';
import type { CombatSnapshot } from '../../combat/IndividualCombatEngine';
import type { CombatSide } from '../../members/stats/TeamFormationService';

/** 9999, 1.3万, 10.0万, 1.2亿. The decimal always stays, so that a label keeps its width during a battle. */
export function formatCombatMarkerNumber(value: number): string {
  const whole = toWholeNumber(value);
  if (whole < 1e4) return String(whole);
  const [unit, size] = whole >= 1e8 ? ['亿', 1e8] : ['万', 1e4];
  return `${(Math.round(whole / (size / 10)) / 10).toFixed(1)}${unit}`;
}

export function describePower(power: number): string {
  return `战力${formatCombatMarkerNumber(power)}`;
}

export function findLatestBattleLine(snapshot: CombatSnapshot | null, side: CombatSide): string | undefined {
  return snapshot?.latestEvents.findLast(event => event.side === side)?.text;
}
