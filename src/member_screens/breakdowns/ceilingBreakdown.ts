/*
 * Explains a member's realm ceiling as rows of text, from the spirit root through bone root and
 * technique to the ceiling in force. `getCeilingBreakdown()` computes the natural ceiling once and
 * passes it to the helpers, so their figures agree. A helper whose row doesn't apply returns null,
 * and those gaps are filtered out at the end.
 */
import { getGongfaRealmCapName } from '../../catalogs/gongfa/GongfaRules';
import { isHeldAtCeiling } from '../../growth/cultivation/isHeldAtCeiling';
import { isTribulationPreparationGate } from '../../members/cultivation/CultivationMath';
import {
  computeRealmCeilingBreakdown,
  type RealmCeilingBreakdown,
} from '../../members/cultivation/RealmCeilingRules';
import { getSpiritRootById, SPIRIT_ROOT_GRADE_NAMES } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import {
  getEffectiveRealmCeiling,
  getEffectiveSpiritRootScore,
  resolveActiveGongfaState,
} from '../../members/stats/DiscipleEffectiveStats';
import type { FactorRow, FactorSheet } from './FactorSheet';

/**
 * An unknown root id changes just the name shown; score and limits are still given.
 */
function describeRoot(member: DiscipleRecord, { rootBase, rootHardCap }: RealmCeilingBreakdown): FactorRow {
  const root = getSpiritRootById(member.spiritRootId);
  const score = getEffectiveSpiritRootScore(member);
  return {
    name: '灵根品级',
    value: root ? `${SPIRIT_ROOT_GRADE_NAMES[root.grade]} · ${root.name}` : '未知灵根 · 未知',
    detail: `评分 ${score}，基础：${getRealmName(rootBase)}，硬上限：${getRealmName(rootHardCap)}`,
  };
}

function describeBoneRootShift(breakdown: RealmCeilingBreakdown): string {
  const { rootBase, rootHardCap, boneRootAdjustment, total } = breakdown;
  // The shift that really took effect, after the hard cap. With a base of 20, an adjustment of 3
  // and a total of 21 it is 1, so the text says one level up and adds that three were possible.
  const shift = total - rootBase;
  if (shift < 0) return `下沉 ${-shift} 个小境界\n（根骨每少一个完整10点档位，上限降低一个小境界）`;
  const change = shift > 0 ? `实际上浮 ${shift} 个小境界` : '不变';
  // Also applies to a shift of 0: a base already at the hard cap reads 不变, followed by the
  // adjustment that was lost.
  const capped =
    boneRootAdjustment > shift
      ? `；理论可上浮${boneRootAdjustment}级，受${getRealmName(rootHardCap)}硬上限限制`
      : '';
  return `${change}${capped}\n（根骨每满 10 点进入下一档，50～59不加不减）`;
}

/** The stored ceiling exceeds the natural one for a member who has already come further, as after a tribulation. */
function describeExcess(beyondNature: number): FactorRow | null {
  // A stored ceiling of 32 over a natural 30 gives a row with 2; an equal or lower one gives none.
  if (beyondNature <= 0) return null;
  return {
    name: '破限修正',
    value: `上浮 ${beyondNature} 个小境界`,
    detail: '已修成的境界不受资质所限；渡劫成功后可修满所在大境界。',
  };
}

function describeGongfaCap(member: DiscipleRecord): FactorRow {
  const gongfa = resolveActiveGongfaState(member)?.definition;
  return {
    name: '当前内功上限',
    value: gongfa ? getGongfaRealmCapName(gongfa) : '凡人',
    detail: gongfa ? `当前生效：${gongfa.name}` : '尚未主修正式内功，无法进入炼气期。',
  };
}

function describeState(member: DiscipleRecord): FactorRow | null {
  const name = '当前状态';
  // Checked first, so a member held at the ceiling isn't told to go on cultivating, even at a
  // tribulation gate.
  if (isHeldAtCeiling(member)) return { name, value: '已达上限，修为封顶' };
  return isTribulationPreparationGate(member.realm) ? { name, value: '渡劫关口，可继续修炼至100%' } : null;
}

/** Explains the highest realm that the member can reach. */
export function getCeilingBreakdown(member: DiscipleRecord): FactorSheet {
  const { spiritRootId, boneRoot, spiritRootScoreBonus, realmCeiling } = member;
  // A missing bonus counts as 0.
  const natural = computeRealmCeilingBreakdown(spiritRootId, boneRoot, spiritRootScoreBonus || 0);
  const rows = [
    describeRoot(member, natural),
    { name: '根骨修正', value: `根骨 ${boneRoot}`, detail: describeBoneRootShift(natural) },
    describeExcess(realmCeiling - natural.total),
    { name: '人物资质上限', value: getRealmName(realmCeiling), detail: '由灵根品级与根骨共同决定。' },
    describeGongfaCap(member),
    describeState(member),
  ];
  return {
    title: '境界上限构成',
    rows: rows.filter(row => row !== null),
    total: { name: '实际境界上限', value: getRealmName(getEffectiveRealmCeiling(member)) },
    note: '实际境界上限取人物资质与当前生效内功两者中的较低值',
  };
}
