/*
 * Turns a member's final combat stats into one comparable number and adds it up over groups. A
 * call without an override gathers everything the stats depend on, compares that list with the one
 * kept for the same record, and derives the stats again only when something differs. Nothing
 * clears the cache by hand: it relies on the input list being complete, so a new influence on the
 * final stats has to be added to that list as well.
 */
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { TalismanSacrificePlatformRepository } from '../../production/sacrifice/TalismanSacrificePlatformRepository';
import { getMentorshipTeachingGain } from '../cultivation/MentorshipTeachingRules';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import {
  type CombatLoadoutOverride,
  deriveFinalCombatStats,
  type FinalCombatStats,
} from './FinalCombatStatsService';

export interface CombatPowerBreakdown {
  readonly baseOffense: number;
  /**
   * The part of offense owed to the shentong, kept at 0 rather than negative if the multiplier is
   * below 1.
   */
  readonly shentongBonus: number;
  readonly offense: number;
  readonly survival: number;
  /** Rounded on its own, so it can differ by one from offense + survival. */
  readonly total: number;
}

/** Combat power is the single number by which members, teams, groups and forces are compared. */
export function calculateCombatPowerBreakdown(stats: FinalCombatStats): CombatPowerBreakdown {
  // With attack 50, attack speed 80, hp 350, defense 100 and a multiplier of 1.1, base offense is
  // 50 × 0.8 × 3 = 120, offense 132, survival 350 + 200 = 550 and the total 682.
  const baseOffense = stats.attack * (stats.attackSpeed / 100) * 3;
  const offense = baseOffense * stats.shentongSustainedDamageMultiplier;
  const survival = stats.hp + 2 * stats.defense;
  return Object.freeze({
    baseOffense: Math.round(baseOffense),
    shentongBonus: Math.max(0, Math.round(offense - baseOffense)),
    offense: Math.round(offense),
    survival: Math.round(survival),
    total: Math.max(1, Math.round(offense + survival)),
  });
}

export function calculateCombatPower(stats: FinalCombatStats): number {
  return calculateCombatPowerBreakdown(stats).total;
}

/** Lists are sorted by power many times per frame, so each total is cached until its inputs change. */
const knownPowers = new WeakMap<DiscipleRecord, { inputs: readonly unknown[]; total: number }>();

function describeWeapon(member: DiscipleRecord): string {
  const piece = EquipmentInstanceRepository.get(member.equippedWeaponInstanceId);
  if (!piece) return member.equippedWeaponInstanceId ?? '';
  return `${piece.instanceId}:${piece.quality}:${piece.affixIds.sort().join()}`;
}

/** Every input of the final stats. */
function listInputs(member: DiscipleRecord): unknown[] {
  // Burned talismans strengthen roster members only, so the totals of others stay cached when the
  // talismans change.
  const isMember = DiscipleRepository.getRosterIndex(member.id) !== null;
  const minimums = member.spiritRootTraitMinimums ?? {};
  const inputs: unknown[] = [
    member.realm,
    member.worldCreatureKind,
    member.innateBodyStatMultiplier,
    member.spiritRootId,
    member.currentGongfaId,
    member.boneRoot,
    member.insight,
    member.skills.wudao,
    getMentorshipTeachingGain(member, 'wudao'),
    member.equippedWeaponProductId,
    describeWeapon(member),
    member.equippedActiveShentongId,
    isMember ? TalismanSacrificePlatformRepository.getCombatSignature() : '',
    member.spiritRootAptitudeBonus,
    minimums.offense,
    minimums.survival,
    minimums.guard,
    minimums.agility,
  ];
  // Each talent adds three entries, so gaining or losing one changes the length of the list.
  // Reordering talents counts as a change too.
  for (const { slot, talentId, grade } of member.talents) inputs.push(slot, talentId, grade);
  return inputs;
}

export function calculateDiscipleCombatPower(
  member: DiscipleRecord,
  override?: CombatLoadoutOverride,
): number {
  // A trial loadout neither reads nor replaces the cached total, which stands for the equipped
  // one.
  if (override) return calculateCombatPower(deriveFinalCombatStats(member, override));
  const inputs = listInputs(member);
  const known = knownPowers.get(member);
  // Without an entry the left side is undefined and equals no length. The length has to be
  // compared as well, because every() walks the old entries only and would miss a talent appended
  // at the end.
  if (known?.inputs.length === inputs.length && known.inputs.every((input, i) => input === inputs[i]))
    return known.total;
  const total = calculateCombatPower(deriveFinalCombatStats(member));
  knownPowers.set(member, { inputs, total });
  return total;
}

/**
 * An empty list gives 0; otherwise each member adds at least 1.
 */
export function sumPower(members: readonly DiscipleRecord[]): number {
  return members.reduce((sum, member) => sum + calculateDiscipleCombatPower(member), 0);
}
