import { formatNumber } from '../../base/formatNumber';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { AUTONOMOUS_SAFETY_RATIO } from './WorldAutonomousRules';

/** The combat power of one side, and of its strongest member. */
export interface Strength {
  readonly total: number;
  readonly strongest: number;
}

export const listIds = (members: readonly DiscipleRecord[]) => members.map(({ id }) => id);

export function measureGroup(members: readonly DiscipleRecord[]): Strength {
  const powers = members.map(member => calculateDiscipleCombatPower(member));
  return { total: powers.reduce((sum, power) => sum + power, 0), strongest: Math.max(0, ...powers) };
}

/** A team formation raises the total only. */
export function measureTeam(members: readonly DiscipleRecord[], plateId: string | null = null): Strength {
  return {
    total: TaskDispatchService.getTeamCombatPower(listIds(members), plateId),
    strongest: measureGroup(members).strongest,
  };
}

const getRequiredPower = (enemy: Strength) => enemy.total * AUTONOMOUS_SAFETY_RATIO;

/** The test that every autonomous team passes before it fights. */
export function isSafeFight(team: Strength, enemy: Strength): boolean {
  return team.total >= getRequiredPower(enemy) && team.strongest >= enemy.strongest;
}

/** Explains a failed `isSafeFight`: a headline, then one figure on each line. Null when the fight is safe. */
export function getDefensePowerShortage(team: Strength, enemy: Strength): string | null {
  if (isSafeFight(team, enemy)) return null;
  const required = getRequiredPower(enemy);
  const reasons: string[] = [];
  const lines: string[] = [];
  if (team.total < required) {
    reasons.push('总战力不足');
    lines.push(
      `本编队总战力：${formatNumber(team.total)}`,
      `敌方总战力：${formatNumber(enemy.total)}`,
      `需达到敌方${AUTONOMOUS_SAFETY_RATIO}倍：${formatNumber(Math.ceil(required))}`,
    );
  }
  if (team.strongest < enemy.strongest) {
    reasons.push('最强单人不足');
    lines.push(
      `己方最强单人战力：${formatNumber(team.strongest)}`,
      `敌方最强单人战力：${formatNumber(enemy.strongest)}`,
      '要求己方不低于敌方，按战力而非境界比较',
    );
  }
  return [`自动防御暂缓：${reasons.join('、')}`, ...lines].join('\n');
}
