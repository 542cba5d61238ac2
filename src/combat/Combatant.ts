import { compareIds } from '../base/collation';
import { fnv1a32 } from '../base/random';
import type { ArrayPlateDefinition } from '../catalogs/recipes/ArrayPlateCatalog';
import { getWeaponQipuByProductId } from '../catalogs/recipes/WeaponQipuCatalog';
import {
  getActiveShentongDefinition,
  resolveActiveShentongDamageMultiplier,
  type ShentongDefinition,
} from '../catalogs/shentong/ShentongCatalog';
import type { FormationCombatSnapshot } from '../expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { resolveDiscipleCurrentHp } from '../members/DiscipleTypes';
import { getEffectiveDiscipleSkill } from '../members/stats/DiscipleEffectiveStats';
import { deriveFinalCombatStats, type FinalCombatStats } from '../members/stats/FinalCombatStatsService';
import {
  applyTeamFormationToCombatStats,
  type CombatSide,
  calculateTeamFormationStatsPower,
} from '../members/stats/TeamFormationService';
import { getShentongExtraMultiplier } from '../members/talents/TalentEffectService';
import { isShentongRootMatch, meetsShentongWudao } from '../members/techniques/ShentongRules';

/** One fighter of a battle. "Standing" means not downed; dead fighters also count as downed. */
export interface Combatant {
  readonly id: string;
  readonly name: string;
  readonly side: CombatSide;
  /** The index in its side's list. */
  sourceIndex: number;
  /** The stable roster index. Set only for sect members, and never in evaluation mode. */
  readonly rosterIndex: number | null;
  /** The live record. Null for a defeated fighter who has since left the group and only holds a rank. */
  readonly disciple: DiscipleRecord | null;
  maxHp: number;
  /** 0 or below after the blow that downed the fighter. */
  hp: number;
  attack: number;
  defense: number;
  attackSpeed: number;
  /** Every action spends 1. */
  gauge: number;
  /** Gathered toward the next shentong. */
  normalAttackCharges: number;
  readonly shentong: ShentongDefinition | null;
  readonly shentongMultiplier: number;
  /** Fixed when the battle begins. Determines ranks, side totals and death chances. */
  displayPower: number;
  /** 0 for the strongest of the side. */
  battleRank: number;
  pairedTarget: Combatant | null;
  downed: boolean;
  fallen: boolean;
  usedPillNames?: string[];
  usedTalismanNames?: string[];
}

/** One fighter as a panel shows it. */
export interface CombatantStatus {
  combatantId: string;
  hp: number;
  maxHp: number;
  attack: number;
  defense: number;
  attackSpeed: number;
  displayPower: number;
  battleRank: number;
  pairedTarget: Combatant | null;
  shentongName: string | null;
  shentongDescription: string | null;
  shentongCharges: number;
  shentongChargeAttacks: number;
  /** 1 when the next action releases it. */
  attacksUntilShentong: number | null;
  usedPillNames: string[];
  usedTalismanNames: string[];
  downed: boolean;
  fallen: boolean;
}

/** The conditions that apply to every fighter at the start of a battle. */
export interface BattleConditions {
  readonly seed: number;
  readonly teamFormation: ArrayPlateDefinition | null;
  readonly fixedFormationCombat: FormationCombatSnapshot;
  readonly evaluationOnly: boolean;
  readonly preparedStats?: ReadonlyMap<string, FinalCombatStats>;
}

interface EquippedShentong {
  readonly shentong: ShentongDefinition | null;
  readonly shentongMultiplier: number;
}

const NO_SHENTONG: EquippedShentong = { shentong: null, shentongMultiplier: 1 };

/** The combat art that the member can use with the equipped weapon. */
export function resolveEquippedShentong(member: DiscipleRecord): EquippedShentong {
  const weapon = getWeaponQipuByProductId(member.equippedWeaponProductId);
  const shentong = getActiveShentongDefinition(member.equippedActiveShentongId);
  if (!weapon || !shentong || shentong.weaponType !== weapon.weaponType) return NO_SHENTONG;
  if (!meetsShentongWudao(getEffectiveDiscipleSkill(member, 'wudao'), shentong)) return NO_SHENTONG;
  const damage = resolveActiveShentongDamageMultiplier(shentong, isShentongRootMatch(member, shentong));
  return { shentong, shentongMultiplier: damage * getShentongExtraMultiplier(member, shentong) };
}

/** Staggers the first actions deterministically over the first days. */
function rollFirstGauge(seed: number, side: CombatSide, rosterIndex: number | null, id: string): number {
  const key = rosterIndex === null ? `member:${id}` : `roster:${rosterIndex}`;
  return (fnv1a32(`${seed}:${side}:${key}`) % 60) / 100;
}

export function createCombatant(
  member: DiscipleRecord,
  side: CombatSide,
  sourceIndex: number,
  conditions: BattleConditions,
): Combatant {
  const { seed, teamFormation, evaluationOnly } = conditions;
  const formations = conditions.fixedFormationCombat[side];
  const base = conditions.preparedStats?.get(member.id) ?? deriveFinalCombatStats(member);
  const { hp, attack, defense, attackSpeed } = WorldFixedFormationService.applyCombatStats(
    applyTeamFormationToCombatStats(base, teamFormation, side),
    formations,
  );
  const power =
    calculateTeamFormationStatsPower(base, teamFormation, side) * formations.combatPowerMultiplier;
  const killBonus = sourceIndex === 0 ? formations.killAttack : 0;
  const isMember = side === 'player' && !evaluationOnly;
  const rosterIndex = isMember ? DiscipleRepository.getRosterIndex(member.id) : null;
  return {
    id: member.id,
    name: member.name,
    side,
    sourceIndex,
    rosterIndex,
    disciple: member,
    maxHp: hp,
    hp: resolveDiscipleCurrentHp(member, hp),
    attack,
    defense,
    attackSpeed,
    gauge: rollFirstGauge(seed, side, rosterIndex, member.id),
    normalAttackCharges: 0,
    ...resolveEquippedShentong(member),
    displayPower: Math.max(1, Math.round(power + 3 * killBonus)),
    battleRank: 0,
    pairedTarget: null,
    downed: false,
    fallen: false,
  };
}

/** Sorts the strongest first, with a deterministic tie-break. */
export function compareByRank(a: Combatant, b: Combatant): number {
  return b.displayPower - a.displayPower || compareStableCombatantOrder(a, b);
}

function compareStableCombatantOrder(a: Combatant, b: Combatant): number {
  if (a.rosterIndex !== null && b.rosterIndex !== null) return a.rosterIndex - b.rosterIndex;
  return compareIds(a.id, b.id);
}

/** The fighter's key in rolls. Founders get a new id on every load, but their roster index is stable. */
export function getRollName({ id, rosterIndex }: Combatant): string {
  return rosterIndex === null ? id : `roster:${rosterIndex}`;
}

export function isShentongReady({ shentong, normalAttackCharges }: Combatant): boolean {
  return shentong !== null && normalAttackCharges >= shentong.chargeAttacks;
}

export function createCombatantStatus(combatant: Combatant): CombatantStatus {
  const { shentong, normalAttackCharges } = combatant;
  const chargeAttacks = shentong?.chargeAttacks ?? 0;
  return {
    combatantId: combatant.id,
    hp: Math.max(0, combatant.hp),
    maxHp: combatant.maxHp,
    attack: combatant.attack,
    defense: combatant.defense,
    attackSpeed: combatant.attackSpeed,
    displayPower: combatant.displayPower,
    battleRank: combatant.battleRank,
    pairedTarget: combatant.pairedTarget,
    shentongName: shentong?.name ?? null,
    shentongDescription: shentong?.description ?? null,
    shentongCharges: Math.min(normalAttackCharges, chargeAttacks),
    shentongChargeAttacks: chargeAttacks,
    attacksUntilShentong: shentong && Math.max(1, chargeAttacks - normalAttackCharges + 1),
    usedPillNames: [...(combatant.usedPillNames ?? [])],
    usedTalismanNames: [...(combatant.usedTalismanNames ?? [])],
    downed: combatant.downed,
    fallen: combatant.fallen,
  };
}
