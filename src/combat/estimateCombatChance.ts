import type { DiscipleRecord } from '../members/DiscipleRecord';
import { getHighestTier } from '../members/DiscipleTypes';
import { deriveFinalCombatStats } from '../members/stats/FinalCombatStatsService';
import type { CombatantStatus } from './Combatant';
import { copyForBattle, IndividualCombatEngine, type IndividualCombatTask } from './IndividualCombatEngine';

export type CombatChance = 'good' | 'even' | 'poor';

export interface CombatOutlook {
  readonly chance: CombatChance;
  /** The chance in words, after what the team lacks for a good one. */
  readonly text: string;
}

interface Battleground extends Pick<IndividualCombatTask, 'locationId' | 'teamFormationTemplateId'> {
  /** Set if the enemies belong to a force, whose formations then help them. */
  readonly enemyForceId?: string | null;
}

/**
 * The chance is good if every trial battle is won, and poor with fewer than two victories. Five are enough, since battles
 * between the same fighters differ only in who strikes first. Of 1,350 attacks by teams with half to four times the enemy's
 * power, each fought 20 times, 99.8 % were won where the chance was good, 55 % where it was even and 0.2 % elsewhere.
 */
const TRIALS = 5;
const LEAST_VICTORIES = 2;
/** Among so many fighters luck evens out, and fewer trials are enough. */
const LARGE_BATTLE = 60;
const LARGE_TRIALS = 3;
/** Ends a battle of damaged records, which might never be decided. */
const LONGEST_DAYS = 1000;
const CHANCE_NAMES: Readonly<Record<CombatChance, string>> = {
  good: '稳操胜券',
  even: '胜负难料',
  poor: '胜算不足',
};

/** A team with less of its health than this should rather recover first. */
const FIT_HEALTH_SHARE = 0.8;

type Side = readonly Pick<CombatantStatus, 'hp' | 'maxHp' | 'displayPower'>[];

const sumOf = (side: Side, key: keyof Side[number]) => side.reduce((sum, fighter) => sum + fighter[key], 0);
const getHighestPower = (side: Side) => Math.max(...side.map(({ displayPower }) => displayPower));

/** Read before the battle begins. */
function describeLack(
  battle: IndividualCombatEngine,
  members: readonly DiscipleRecord[],
  defenders: readonly DiscipleRecord[],
): string {
  const team = members.map(({ id }) => battle.getPlayerCombatantStatus(id)!);
  const enemies = defenders.map(({ id }) => battle.getEnemyCombatantStatus(id)!);
  if (sumOf(team, 'hp') < FIT_HEALTH_SHARE * sumOf(team, 'maxHp')) return '队伍带伤';
  if (getHighestTier(members) < getHighestTier(defenders)) return '境界不及敌方';
  if (sumOf(team, 'displayPower') < sumOf(enemies, 'displayPower')) return '战力不及敌方';
  return getHighestPower(team) < getHighestPower(enemies) ? '单人战力不及敌方' : '战力相近';
}

function isWon(battle: IndividualCombatEngine): boolean {
  for (let day = 0; day < LONGEST_DAYS && !battle.getSnapshot().finished; day++) battle.tick();
  return battle.getSnapshot().outcome === 'victory';
}

/** How a battle would go if it began now. */
export function estimateCombatChance(
  members: readonly DiscipleRecord[],
  defenders: readonly DiscipleRecord[],
  { locationId, teamFormationTemplateId, enemyForceId }: Battleground,
): CombatOutlook {
  if (defenders.length === 0) return { chance: 'good', text: CHANCE_NAMES.good };
  const preparedStats = new Map(
    [...members, ...defenders].map(fighter => [fighter.id, deriveFinalCombatStats(fighter)]),
  );
  const isLarge = members.length + defenders.length > LARGE_BATTLE;
  const trials = Array.from({ length: isLarge ? LARGE_TRIALS : TRIALS }, (_, trial) => {
    const task = {
      id: `trial${trial}`,
      startMonth: 0,
      outboundMonths: 0,
      locationId,
      teamFormationTemplateId,
    };
    const enemies = defenders.map(defender => ({ disciple: copyForBattle(defender) }));
    const group = { id: locationId, sourceForceId: enemyForceId, members: enemies };
    return new IndividualCombatEngine(task, members.map(copyForBattle), group, null, { preparedStats });
  });
  const lack = describeLack(trials[0], members, defenders);
  const victories = trials.filter(isWon).length;
  if (victories === trials.length) return { chance: 'good', text: CHANCE_NAMES.good };
  const chance = victories >= LEAST_VICTORIES ? 'even' : 'poor';
  return { chance, text: `${lack}，${CHANCE_NAMES[chance]}` };
}
