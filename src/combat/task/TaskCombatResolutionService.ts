/*
 * Settles a commission's fight in one pass. It first derives both powers from formation, cell and
 * leader, then hashes the commission and the enemy's power into a seed. One random stream made
 * from that seed decides the victory and after it the fate of each member, so the number and order
 * of draws are part of the result. Beaten members may first spend a talisman, which changes their
 * records; everything else is returned in the result.
 */
import { fnv1a32, mulberry32 } from '../../base/random';
import { clamp } from '../../base/rounding';
import { type FupuDefinition, getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import type { FormationCombatSide } from '../../expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  applyTeamFormationToEnemyPower,
  calculateTeamFormationPower,
  resolveActiveTeamFormation,
} from '../../members/stats/TeamFormationService';
import type { EscapeTalismanUse, TaskCombatOutcome, TaskCombatResult } from './TaskCombatResult';
import {
  calculateTaskCombatCasualtyChances,
  calculateTaskCombatVictoryChance,
  getTaskCombatPowerGap,
  resolveTaskEscapeTalismanSlot,
} from './TaskCombatRules';

/** The fields that the fight needs from a commission. */
export interface TaskCombatTask {
  readonly id: string;
  readonly startMonth: number;
  readonly outboundMonths: number;
  readonly targetId: string;
  readonly locationId: string;
  readonly combatMode?: string;
  /**
   * Used only if the options give no enemy power. Without either, the enemy starts from the team's
   * power.
   */
  readonly combatEnemyPower?: number;
  readonly teamFormationTemplateId?: string | null;
  /** In the order of the members. */
  readonly discipleRosterIndices?: readonly number[];
}

export interface TaskCombatOptions {
  /**
   * Replaces the default month, which is startMonth + outboundMonths + 1.
   */
  readonly resolvedAtMonth?: number;
  readonly enemyPower?: number;
  /** Gives another fight of the same commission different rolls. */
  readonly seedSalt?: string;
}

/**
 * Final values after all bonuses, both whole and at least 1. Chances, seed and result must use
 * this same pair.
 */
interface Powers {
  readonly teamPower: number;
  readonly enemyPower: number;
}

/**
 * The lists that rollFates fills and resolve spreads into the result. Required, because the result
 * type leaves the talisman uses optional.
 */
type Fates = Required<
  Pick<TaskCombatResult, 'injuredMembers' | 'fallenRosterIndices' | 'escapeTalismanUses'>
>;

const LOWEST_HIT_RATE = 0.05;

/** Power of a side at a cell with fixed formations, a whole number of at least 1. */
function toPowerAtCell(power: number, side: FormationCombatSide): number {
  // A miss chance near or above 1 still leaves 5 percent of the power. Example: power 1000,
  // multiplier 1.5, miss chance 0.25 and kill attack 10 give 1000 * 1.5 * 0.75 + 30 = 1155.
  const hitRate = Math.max(LOWEST_HIT_RATE, 1 - side.missChance);
  return Math.max(1, Math.floor(power * side.combatPowerMultiplier * hitRate + 3 * side.killAttack));
}

/** In percent. A member who fights alone gets no leader bonus. */
function getLeaderBonus(members: readonly DiscipleRecord[]): number {
  // Also covers an empty team, so that members[0] below exists.
  if (members.length < 2) return 0;
  // Every full 10 points of prestige add 2 percent: 57 gives 10, 100 or more gives 20, and a
  // negative value gives 0. The leader is the first member, so the order of the team matters.
  return Math.min(20, 2 * Math.floor(Math.max(0, members[0].prestige / 10)));
}

function comparePowers(
  task: TaskCombatTask,
  members: readonly DiscipleRecord[],
  givenEnemyPower?: number,
): Powers {
  const formation = resolveActiveTeamFormation(task.teamFormationTemplateId, members.length);
  const enemyForceId = WorldFixedFormationService.getTaskEnemyForceId(task);
  const cell = WorldFixedFormationService.createCombatSnapshot(task.locationId, enemyForceId);
  const basePower = toPowerAtCell(calculateTeamFormationPower(members, formation), cell.player);
  const teamPower = Math.max(1, Math.floor(basePower * (1 + getLeaderBonus(members) / 100)));
  // The team's power must be complete before this line, since it is the last fallback. A given 0
  // is kept by ?? and not replaced; toPowerAtCell raises the final value to at least 1.
  const ownEnemyPower = givenEnemyPower ?? task.combatEnemyPower ?? teamPower;
  return {
    teamPower,
    enemyPower: toPowerAtCell(applyTeamFormationToEnemyPower(ownEnemyPower, formation), cell.enemy),
  };
}

function toEscapeUse(rosterIndex: number, talisman: FupuDefinition): EscapeTalismanUse {
  const { productId, productName: itemName, effect } = talisman;
  // Any effect other than a speed percentage is recorded as blink, without speed or duration.
  if (effect.kind !== 'member_speed_percent') return { rosterIndex, productId, itemName, kind: 'blink' };
  const { value: speedPercent, durationMonths } = effect;
  return { rosterIndex, productId, itemName, kind: 'speed', speedPercent, durationMonths };
}

/** Spends the talisman that takes a beaten member out of the fight, if it carries one. */
function tryEscape(
  member: DiscipleRecord,
  rosterIndex: number,
  { teamPower, enemyPower }: Powers,
): EscapeTalismanUse | null {
  const talismans = member.equippedTalismanProductIds.map(getFupuDefinitionByProductId);
  // Keeps one entry for each slot, null for empty or other talismans, so that a position found in
  // kinds is also valid in talismans and in the member's own list.
  const kinds = talismans.map(talisman => {
    const type = talisman?.talismanType;
    return type === 'speed' || type === 'blink' ? type : null;
  });
  // Passes false for victory, because rollFates calls this only after a lost fight. A result of -1
  // finds no talisman and ends in the null below.
  const slot = resolveTaskEscapeTalismanSlot(false, teamPower, enemyPower, kinds);
  const talisman = talismans[slot];
  if (!talisman) return null;
  // The slot is emptied, not removed, so the other talismans keep their positions.
  member.equippedTalismanProductIds[slot] = null;
  return toEscapeUse(rosterIndex, talisman);
}

/** One or two draws for every member that doesn't escape, in the order of the team. */
function rollFates(
  task: TaskCombatTask,
  members: readonly DiscipleRecord[],
  victory: boolean,
  powers: Powers,
  random: () => number,
): Fates {
  const { teamPower, enemyPower } = powers;
  const { injuryChance, deathChance } = calculateTaskCombatCasualtyChances(victory, teamPower, enemyPower);
  const gap = getTaskCombatPowerGap(teamPower, enemyPower);
  const fates: Fates = { injuredMembers: [], fallenRosterIndices: [], escapeTalismanUses: [] };
  for (const [position, member] of members.entries()) {
    // Indices stored with the task win over the repository's, and the position in the team is the
    // last resort.
    const rosterIndex =
      task.discipleRosterIndices?.[position] ?? DiscipleRepository.getRosterIndex(member.id) ?? position;
    const escapeUse = victory ? null : tryEscape(member, rosterIndex, powers);
    if (escapeUse) {
      fates.escapeTalismanUses.push(escapeUse);
      // An escape uses no draw, so the next member gets the roll that this one would have had.
      continue;
    }
    const roll = random();
    // One roll covers all fates in adjoining bands. After a defeat at 75 against 100, below 0.13
    // the member falls, from there to 0.57 it is injured, and above that it is unhurt.
    if (roll < deathChance) {
      fates.fallenRosterIndices.push(rosterIndex);
    } else if (roll < deathChance + injuryChance) {
      // Only injured members take this second draw. A gap of 0.25 gives 6 to 9 months, a gap of 1
      // gives 15 to 18.
      const recoveryMonths = clamp(Math.ceil(3 + 12 * gap + 3 * random()), 2, 18);
      fates.injuredMembers.push({ rosterIndex, recoveryMonths });
    }
  }
  return fates;
}

/**
 * Groups equal names in the order of their first use: two of one talisman become one entry with
 * quantity 2.
 */
function countItems(names: readonly string[]): TaskCombatResult['consumedItems'] {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return [...counts].map(([itemName, quantity]) => ({ itemName, quantity }));
}

const OUTCOME_TEXTS: Readonly<Record<TaskCombatOutcome, string>> = {
  victory: '战斗告捷',
  retreat: '战斗失利，队伍撤回',
  defeat: '队伍溃败',
};

function summarize(outcome: TaskCombatOutcome, fates: Fates): string {
  const escaped = (kind: EscapeTalismanUse['kind']) =>
    fates.escapeTalismanUses.filter(use => use.kind === kind).length;
  // Returns a list so that a count of 0 adds nothing to the joined text, not even a comma.
  const counted = (count: number, text: string) => (count > 0 ? [text] : []);
  const casualties = [
    ...counted(fates.injuredMembers.length, `受伤 ${fates.injuredMembers.length} 人`),
    ...counted(fates.fallenRosterIndices.length, `陨落 ${fates.fallenRosterIndices.length} 人`),
  ];
  // Only a victory says that all are unhurt; a retreat without casualties gets no such note.
  if (outcome === 'victory' && casualties.length === 0) casualties.push('全员无恙');
  const escapes =
    outcome === 'retreat'
      ? [
          ...counted(escaped('speed'), `${escaped('speed')}人借神行符脱战`),
          ...counted(escaped('blink'), `${escaped('blink')}人借挪移符脱战`),
        ]
      : [];
  return [OUTCOME_TEXTS[outcome], ...escapes, ...casualties].join('，');
}

function judge(victory: boolean, fallen: number, members: number): TaskCombatOutcome {
  if (victory) return 'victory';
  // One member who escapes, is injured or stays unhurt turns a defeat into a retreat. A lost fight
  // with no members counts as a defeat, since 0 >= 0.
  return fallen >= members ? 'defeat' : 'retreat';
}

/** Settles a whole fight at once with seeded rolls: the same commission always ends the same way. */
export class TaskCombatResolutionService {
  static resolve(
    task: TaskCombatTask,
    members: readonly DiscipleRecord[],
    options: TaskCombatOptions = {},
  ): TaskCombatResult {
    // Stands before all other steps, so a refused task spends no talisman.
    if (task.combatMode === 'realtime_individual') {
      throw new Error('[TaskCombatResolutionService] 实时逐人战斗不得回退到概率伤亡结算');
    }
    const powers = comparePowers(task, members, options.enemyPower);
    const { teamPower, enemyPower } = powers;
    const salt = options.seedSalt ?? 'main';
    // Uses the enemy's final power, so a change in formation, cell or given power can change every
    // roll.
    const seed = fnv1a32(`${task.id}:${task.startMonth}:${task.targetId}:${enemyPower}:${salt}`);
    const random = mulberry32(seed);
    const chance = calculateTaskCombatVictoryChance(teamPower, enemyPower);
    // A certain outcome consumes no random number, so the casualty rolls then start with the first one.
    const victory = chance >= 1 || (chance > 0 && random() < chance);
    // Must follow the victory check, as it continues the same random stream. One more draw before
    // it would shift all fates.
    const fates = rollFates(task, members, victory, powers, random);
    const outcome = judge(victory, fates.fallenRosterIndices.length, members.length);
    return {
      outcome,
      seed,
      resolvedAtMonth: options.resolvedAtMonth ?? task.startMonth + task.outboundMonths + 1,
      teamPower,
      enemyPower,
      rewardMultiplier: victory ? 1 : 0,
      consumedItems: countItems(fates.escapeTalismanUses.map(use => use.itemName)),
      escapedRosterIndices: fates.escapeTalismanUses.map(use => use.rosterIndex),
      ...fates,
      summary: summarize(outcome, fates),
    };
  }
}
