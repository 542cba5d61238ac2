/*
 * Turns one member of a party into the display strings for that person's row and drawer.
 * describeMember first settles on a status, either the live one from the party's battle lookup or
 * an idle one built from the member's own stats and the party's formation. The remaining helpers
 * read that status without caring where it came from, so both cases share one set of texts.
 * Equipment is read from the member record itself, because the status carries no item slots.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { clamp } from '../../../base/rounding';
import { COMBAT_ATTRIBUTE_NAMES } from '../../../catalogs/CombatAttribute';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getFupuDefinitionByProductId } from '../../../catalogs/recipes/FupuCatalog';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { type CombatantStatus, resolveEquippedShentong } from '../../../combat/Combatant';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName, resolveDiscipleCurrentHp } from '../../../members/DiscipleTypes';
import { deriveFinalCombatStats } from '../../../members/stats/FinalCombatStatsService';
import {
  applyTeamFormationToCombatStats,
  calculateTeamFormationStatsPower,
} from '../../../members/stats/TeamFormationService';
import { SECT_TASK_GRADE_NAMES } from '../../catalog/SectTaskPrototype';
import { formatFigure, type Party } from './Party';

type ShownStatus = Pick<
  CombatantStatus,
  | 'hp'
  | 'maxHp'
  | 'attack'
  | 'defense'
  | 'attackSpeed'
  | 'displayPower'
  | 'shentongName'
  | 'attacksUntilShentong'
  | 'usedPillNames'
>;

export type Line = readonly [name: string, value: string];

/** Everything that a person's row and drawer say. */
export interface MemberTexts {
  readonly realm: string;
  /** From 0 to 1. */
  readonly healthRatio: number;
  readonly health: string;
  readonly power: string;
  readonly shentong: string | null;
  readonly readiness: string;
  readonly stats: readonly Line[];
  readonly loadout: readonly Line[];
}

/**
 * Fills the same fields as a battle status for someone who has none, with null and an empty list
 * where a battle would have progress to report.
 */
function createIdleCombatStatus(member: DiscipleRecord, { formation = null }: Party): ShownStatus {
  // These stats stay unadjusted: the formation is handed separately to the stats call and to the
  // power call below.
  const stats = deriveFinalCombatStats(member);
  const { hp, attack, defense, attackSpeed } = applyTeamFormationToCombatStats(stats, formation, 'player');
  // The formation's hp serves as the maximum, and current hp is resolved against that figure
  // rather than against the bare stat.
  return {
    hp: resolveDiscipleCurrentHp(member, hp),
    maxHp: hp,
    attack,
    defense,
    attackSpeed,
    displayPower: calculateTeamFormationStatsPower(stats, formation, 'player'),
    shentongName: resolveEquippedShentong(member).shentong?.name ?? null,
    attacksUntilShentong: null,
    usedPillNames: [],
  };
}

/**
 * Null means no battle is counting, which differs from a count of 0. A count of 3 gives "再攻击3次",
 * while 1 or 0 announces the next attack.
 */
function describeReadiness({ shentongName, attacksUntilShentong }: ShownStatus): string {
  if (!shentongName) return '未装备神通';
  if (attacksUntilShentong === null) return '未进入战斗';
  return attacksUntilShentong <= 1 ? '下次攻击释放' : `再攻击${attacksUntilShentong}次`;
}

function describeShentong(member: DiscipleRecord, { shentongName }: ShownStatus): Line[] {
  const { shentong, shentongMultiplier } = resolveEquippedShentong(member);
  // The name in the status decides whether anything is shown; without details from the member
  // record, the name stands alone.
  if (!shentongName || !shentong) return [['神通', shentongName ?? '未装备可用主动神通']];
  const { name, rootAttribute, grade } = shentong;
  const affinity = rootAttribute ? `${COMBAT_ATTRIBUTE_NAMES[rootAttribute]}属性` : '通用';
  return [
    ['神通', `${name}　${affinity} · ${GRADE_NAMES[grade]}`],
    ['伤害', `造成普通攻击${Math.round(100 * shentongMultiplier)}%的伤害`],
  ];
}

/**
 * Empty slots are dropped, so a list without ids yields an empty string, which callers replace
 * through ||.
 */
function listProducts(slots: readonly (string | null)[]): string {
  const nameOf = (id: string) =>
    getFupuDefinitionByProductId(id)?.productName ?? getItemDefinition(id)?.name ?? id;
  return slots.flatMap(id => (id ? nameOf(id) : [])).join('、');
}

/** Takes the figures from the person's running battle, if there is one. */
export function describeMember(party: Party, member: DiscipleRecord): MemberTexts {
  const status = party.getBattleStatus?.(member.id) ?? createIdleCombatStatus(member, party);
  const { hp, maxHp } = status;
  // A maximum of 0 gives 0 instead of dividing by it, and the clamp keeps the ratio within bounds.
  const healthRatio = maxHp > 0 ? clamp(hp / maxHp, 0, 1) : 0;
  // Rounding up keeps 0.4 remaining hp from being shown as zero.
  const points = `${formatFigure(Math.ceil(hp))}/${formatFigure(Math.ceil(maxHp))}`;
  const weapon = getWeaponQipuByProductId(member.equippedWeaponProductId);
  return {
    realm: getRealmName(member.realm),
    healthRatio,
    health: `${points} · ${Math.round(100 * healthRatio)}%`,
    power: formatFigure(status.displayPower),
    shentong: status.shentongName,
    readiness: describeReadiness(status),
    stats: [
      ['气血', points],
      ['攻击', formatFigure(status.attack)],
      ['防御', formatFigure(status.defense)],
      ['攻速', (status.attackSpeed / 100).toFixed(2)],
    ],
    loadout: [
      ['武器', weapon ? `${weapon.productName} · ${SECT_TASK_GRADE_NAMES[weapon.grade]}` : '未装备'],
      ...describeShentong(member, status),
      ['符箓', listProducts(member.equippedTalismanProductIds) || '未携带'],
      ['本场已服', status.usedPillNames.join('、') || '无'],
      ['剩余丹药', listProducts(member.equippedPillProductIds) || '无'],
    ],
  };
}
