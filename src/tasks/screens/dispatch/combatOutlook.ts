/*
 * Sums up a coming fight for the dispatch screens. The two power figures decide the chance of
 * victory, the risk level with its text and color, and the kind of talisman that lets beaten
 * members escape. The members are needed just to count who carries that kind.
 */
import { getFupuDefinitionByProductId } from '../../../catalogs/recipes/FupuCatalog';
import {
  calculateTaskCombatVictoryChance,
  getTaskCombatRiskLevel,
  getTaskEscapeTalismanKind,
  type TaskCombatRiskLevel,
} from '../../../combat/task/TaskCombatRules';
import type { Color } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { palette } from '../../../ui';

/** `{}` stands for the chance of victory in percent. */
const RISKS: Readonly<Record<TaskCombatRiskLevel, readonly [summary: string, color: Color]>> = {
  overwhelming: ['碾压　·　预计胜率 {}%　·　伤亡风险极低', palette.jade],
  advantage: ['优势　·　预计胜率 {}%　·　可稳定出征', palette.accent],
  favorable: ['胜算较高　·　预计胜率 {}%', palette.accent],
  even: ['势均力敌　·　预计胜率 {}%', palette.inkSoft],
  dangerous: ['危险　·　预计胜率 {}%　·　建议补强队伍', palette.cinnabar],
  certain_defeat: ['悬殊　·　必败　·　仅挪移符可脱战', palette.cinnabar],
};

/**
 * Keyed by the talisman kinds that getTaskEscapeTalismanKind gives.
 */
const TALISMAN_NAMES = { speed: '神行符', blink: '挪移符' } as const;

/** What a team can expect of a fight. */
export interface CombatOutlook {
  readonly power: number;
  readonly enemyPower: number;
  /**
   * Equal power is enough.
   */
  readonly isStrongEnough: boolean;
  /**
   * A share, not a percentage: 0.667 appears in the summary as 67.
   */
  readonly victoryChance: number;
  readonly summary: string;
  readonly color: Color;
  /** Which talisman lets a beaten member escape, and how many carry one. */
  readonly escapeText: string;
  /**
   * Counts members, not talismans: someone carrying two of the right kind counts once.
   */
  readonly equippedCount: number;
}

export function assessCombat(
  members: readonly DiscipleRecord[],
  power: number,
  enemyPower: number,
): CombatOutlook {
  const victoryChance = calculateTaskCombatVictoryChance(power, enemyPower);
  // The text for certain defeat has no placeholder, so the replacement below leaves it as it is.
  const [summary, color] = RISKS[getTaskCombatRiskLevel(power, enemyPower)];
  const kind = getTaskEscapeTalismanKind(power, enemyPower);
  const equippedCount = members.filter(member =>
    member.equippedTalismanProductIds.some(id => getFupuDefinitionByProductId(id)?.talismanType === kind),
  ).length;
  return {
    power,
    enemyPower,
    isStrongEnough: power >= enemyPower,
    victoryChance,
    summary: summary.replace('{}', String(Math.round(victoryChance * 100))),
    color,
    escapeText: `战败需${TALISMAN_NAMES[kind]}　·　已配 ${equippedCount}/${members.length} 人`,
    equippedCount,
  };
}
