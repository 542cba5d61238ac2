import type { FormationCombatSide } from '../expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { getHighestTier } from '../members/DiscipleTypes';
import {
  type CombatSide,
  getTeamFormationDamageTakenMultiplier,
  resolveActiveTeamFormation,
} from '../members/stats/TeamFormationService';
import { type BattleConditions, type Combatant, createCombatant } from './Combatant';
import { calculateDamage } from './CombatRules';
import type { IndividualCombatTask } from './IndividualCombatEngine';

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
 * How much faster than the enemy a team has to beat its opponents for each chance. In the trial battles against holders of
 * cells and forces, teams won 99.9 % of the good ones, 76 % of the even ones and 6 % of the others.
 */
const LEADS = { good: 1.5, even: 0.9 };
const CHANCE_NAMES: Readonly<Record<CombatChance, string>> = {
  good: '稳操胜券',
  even: '胜负难料',
  poor: '胜算不足',
};

/** The part of a blow that is lost on an opponent who falls to less. */
const WASTED_BLOW_SHARE = 0.1;
/** A team with less of its health than this should rather recover first. */
const FIT_HEALTH_SHARE = 0.8;

interface Striker extends Pick<Combatant, 'attack' | 'attackSpeed' | 'shentong' | 'shentongMultiplier'> {}

/** On average over the blows that charge the shentong and the one that releases it. */
function getBlowMultiplier({ shentong, shentongMultiplier }: Striker): number {
  return shentong ? (shentong.chargeAttacks + shentongMultiplier) / (shentong.chargeAttacks + 1) : 1;
}

/** How long one striker alone would need for all its opponents. */
function countDays(striker: Striker, opponents: readonly Combatant[], hitShare: number): number {
  const multiplier = getBlowMultiplier(striker);
  let blows = 0;
  for (const { hp, defense } of opponents) {
    blows += hp / (hitShare * calculateDamage(striker.attack, multiplier, defense)) + WASTED_BLOW_SHARE;
  }
  return (100 * blows) / striker.attackSpeed;
}

/**
 * The share of the opponents that a side beats in a day. Total power says less, since a weak attack hardly gets through a
 * strong defence: nineteen fighters can lose to three who have a third of their total.
 */
function measurePace(
  fighters: readonly Combatant[],
  { killAttack }: FormationCombatSide,
  opponents: readonly Combatant[],
  hitShare: number,
): number {
  const pace = fighters.reduce((sum, fighter) => sum + 1 / countDays(fighter, opponents, hitShare), 0);
  const formation = { attack: killAttack, attackSpeed: 100, shentong: null, shentongMultiplier: 1 };
  const formationPace = killAttack > 0 ? 1 / countDays(formation, opponents, 1) : 0;
  // The fighters of a side fall one after the other, and only the last of them fights to the end.
  return pace * (1 + 1 / fighters.length) + formationPace;
}

const sumOf = (side: readonly Combatant[], key: 'hp' | 'maxHp' | 'displayPower') =>
  side.reduce((sum, fighter) => sum + fighter[key], 0);
const getHighestPower = (side: readonly Combatant[]) =>
  Math.max(...side.map(({ displayPower }) => displayPower));

function describeLack(team: readonly Combatant[], enemies: readonly Combatant[]): string {
  const getTier = (side: readonly Combatant[]) => getHighestTier(side.map(({ disciple }) => disciple!));
  if (sumOf(team, 'hp') < FIT_HEALTH_SHARE * sumOf(team, 'maxHp')) return '队伍带伤';
  if (getTier(team) < getTier(enemies)) return '境界不及敌方';
  if (sumOf(team, 'displayPower') < sumOf(enemies, 'displayPower')) return '战力不及敌方';
  return getHighestPower(team) < getHighestPower(enemies) ? '单人战力不及敌方' : '战力相近';
}

/**
 * How a battle would go if it began now. Counts health, the team's plate and the formations of the cell, but not the pills
 * and talismans that the fighters carry.
 */
export function estimateCombatChance(
  members: readonly DiscipleRecord[],
  defenders: readonly DiscipleRecord[],
  { locationId, teamFormationTemplateId, enemyForceId }: Battleground,
): CombatOutlook {
  const conditions: BattleConditions = {
    seed: 0,
    evaluationOnly: true,
    teamFormation: resolveActiveTeamFormation(teamFormationTemplateId, members.length),
    fixedFormationCombat: WorldFixedFormationService.createCombatSnapshot(locationId, enemyForceId),
  };
  const gather = (side: CombatSide, fighters: readonly DiscipleRecord[]) =>
    fighters.map((fighter, index) => createCombatant(fighter, side, index, conditions));
  const [team, enemies] = [gather('player', members), gather('enemy', defenders)];
  if (enemies.length === 0) return { chance: 'good', text: CHANCE_NAMES.good };

  const { player, enemy } = conditions.fixedFormationCombat;
  const takenByTeam =
    player.damageTakenMultiplier * getTeamFormationDamageTakenMultiplier(conditions.teamFormation, 'player');
  const lead =
    measurePace(team, player, enemies, enemy.damageTakenMultiplier * (1 - player.missChance)) /
    measurePace(enemies, enemy, team, takenByTeam * (1 - enemy.missChance));
  if (lead >= LEADS.good) return { chance: 'good', text: CHANCE_NAMES.good };
  const chance = lead >= LEADS.even ? 'even' : 'poor';
  return { chance, text: `${describeLack(team, enemies)}，${CHANCE_NAMES[chance]}` };
}
