/*
 * Puts into words what a pill will do to a member before it is taken, and what an enlightenment
 * has done afterwards. A sheet is chosen by the option's kind and gets the stock row in front;
 * most numbers come from the rules of the pill services, so that the preview follows them.
 * Describing leaves stock and member as they are: where a change of root must be tried out, that
 * is done on a copy. The sheets assume that the option has already passed its block check.
 */
import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { GONGFA_ATTRIBUTE_NAMES } from '../../catalogs/gongfa/GongfaRules';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { ItemDefinition } from '../../catalogs/items/ItemCatalog';
import type { CultivationPillDefinition } from '../../growth/pills/CultivationPillRules';
import {
  ENLIGHTENMENT_PILL_MAX_USES,
  type EnlightenmentPillResult,
  EnlightenmentPillService,
} from '../../growth/pills/EnlightenmentPillService';
import type { MemberPillDefinition } from '../../growth/pills/MemberPillCatalog';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import { MAX_PILL_TOXICITY, PillToxicityService } from '../../growth/pills/PillToxicityService';
import { getRevivedLifespan, type RevivePillDefinition } from '../../growth/pills/RevivePillService';
import { getRemovedToxicity } from '../../growth/pills/removedToxicity';
import { changeSpiritRoot, type SpiritRootPromotionChoice } from '../../growth/pills/spiritRootPills';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES, getRealmName } from '../../members/DiscipleTypes';
import { resolveActiveGongfaState } from '../../members/stats/DiscipleEffectiveStats';
import { formatNumber, palette } from '../../ui';
import type { FactorRow, FactorSheet } from '../breakdowns/FactorSheet';
import { describeRest } from '../residence/restCourse';
import type { MemberMedicineOption } from './medicineOptions';

/**
 * The title is left out because describeMedicine sets it in one place for all kinds of pill.
 */
type SheetBody = Omit<FactorSheet, 'title'>;

export function getSpiritRootName({ spiritRootId }: DiscipleRecord): string {
  return getSpiritRootById(spiritRootId)?.name ?? '未知灵根';
}

export function getFallenReasonRow({ fallenReason }: DiscipleRecord): FactorRow {
  return { name: '陨落原因', value: fallenReason ?? '不明原因' };
}

/**
 * Foretells the poison level with the same three steps for every pill: remove, add, cap. The
 * wording then depends on which of them matters, and the order of the cases below decides between
 * them.
 */
function getPillToxicityPreview(member: DiscipleRecord, productId: string): FactorRow {
  const before = member.pillToxicity;
  const removed = getRemovedToxicity(member, productId);
  const added = PillToxicityService.getToxicity(productId);
  // The cap applies to the result alone, so removal counts in full first: 100 − 100 + 8 gives 8,
  // and 50 − 0 + 8 gives 58. A sum above the maximum ends at the maximum.
  const after = Math.min(MAX_PILL_TOXICITY, before - removed + added);
  const row = { name: '丹毒变化', value: `${before} → ${after}` };
  // Pills made for detoxification come first, as they would otherwise get the sentence about
  // poison that the pill itself adds.
  if (MemberPillService.getDetoxAmount(productId) > 0) {
    return { ...row, detail: `本次清除 ${removed} 点丹毒；净毒丹不会增加丹毒。`, color: palette.jade };
  }
  if (removed > 0) {
    // Green marks a real drop. If a pill clears 5 points and adds 8, the level rises and the row
    // keeps its normal colour.
    const color = after < before ? palette.jade : undefined;
    return { ...row, detail: `药效清除 ${removed} 点丹毒，丹药自身增加 ${added} 点。`, color };
  }
  if (after < MAX_PILL_TOXICITY) return { ...row, detail: `本次增加 ${added} 点丹毒。` };
  // Must come before the last case: someone already at the maximum doesn't start a new rest, while
  // someone who reaches it with this pill does.
  if (before === MAX_PILL_TOXICITY) return { ...row, detail: '丹毒已满，不再增加，也不会延长静养。' };
  const detail = `本次增加 ${added} 点丹毒；丹毒达到100后将进入12个月静养。`;
  return { ...row, detail, color: palette.cinnabar };
}

/**
 * An item without an effect text of its own repeats the summary as its detail.
 */
function getEffectRow(summary: string, item: ItemDefinition): FactorRow {
  return { name: '药效说明', value: summary, detail: item.effect ?? summary };
}

function formatEnlightenmentUses(member: DiscipleRecord): string {
  return `${EnlightenmentPillService.getRemainingUses(member)} / ${ENLIGHTENMENT_PILL_MAX_USES}`;
}

/**
 * The new lifespan comes from getRevivedLifespan and isn't calculated here, so a changed rule
 * shows up in the sheet by itself.
 */
function describeRevival(
  member: DiscipleRecord,
  pill: RevivePillDefinition,
  item: ItemDefinition,
): SheetBody {
  const rows = [
    getEffectRow(pill.summary, item),
    getFallenReasonRow(member),
    { name: '复生寿元', value: `${member.lifespan} → ${getRevivedLifespan(member, pill)} 年` },
  ];
  return {
    // The other pills that revive add no toxicity.
    rows: pill.perfect ? [...rows, getPillToxicityPreview(member, item.id)] : rows,
    total: { name: '服用结果', value: '成员复生' },
    note: '确认后立即消耗一粒复活丹，成员将回到正常名册。',
  };
}

function describeEnlightenment(member: DiscipleRecord, item: ItemDefinition): SheetBody {
  // The player doesn't choose the skill; the service names the highest one. The sheet promises +5
  // even near the cap, and the result sheet later shows the value reached, such as 498 → 500.
  const skill = EnlightenmentPillService.getHighestSkill(member);
  return {
    rows: [
      {
        name: '药效说明',
        value: '悟道精进',
        detail: '最高技艺永久 +5，并立即提升一个小境界；不能跨越大境界关口或实际境界上限。',
      },
      { name: '本次技艺', value: `${DISCIPLE_SKILL_NAMES[skill]} +5` },
      { name: '终生次数', value: `剩余 ${formatEnlightenmentUses(member)}` },
      getPillToxicityPreview(member, item.id),
    ],
    total: { name: '服用结果', value: `${getRealmName(member.realm)} → ${getRealmName(member.realm + 1)}` },
    note: '确认后立即消耗一粒悟道丹并生效。',
  };
}

/**
 * No choice means that the pill leaves the type of root alone, and the row explains why. It
 * doesn't mean that a choice is still open, since the popup asks for it before this sheet.
 */
function getRootChangeRow(member: DiscipleRecord, choice?: SpiritRootPromotionChoice): FactorRow {
  const name = '灵根变化';
  const current = getSpiritRootName(member);
  if (!choice) {
    const detail = '天灵根已经达到普通灵根顶点；异灵根属于特殊类型。其余永久药效正常生效。';
    return { name, value: `${current}（类型不变）`, detail };
  }
  const detail = `品级变为${choice.targetGradeName}；正向适合度不会低于服用前。`;
  return { name, value: `${current} → ${choice.targetRootName}`, detail };
}

/** "离火丹心，需火灵根"; null when any root will do. */
export function describeGongfaRoot({ currentGongfaId }: DiscipleRecord): string | null {
  const gongfa = getGongfaDefinition(currentGongfaId);
  // A universal technique and an unknown one both give null, so callers leave the row out.
  if (!gongfa || gongfa.attribute === 'universal') return null;
  return `${gongfa.name}，需${GONGFA_ATTRIBUTE_NAMES[gongfa.attribute]}灵根`;
}

/** Whether the member can go on with the present technique after the choice, and which other one will be learnt. */
function listGongfaRows(member: DiscipleRecord, { targetRootId }: SpiritRootPromotionChoice): FactorRow[] {
  // Tries the change on a copy, so that the player can still go back. The copy is shallow: nested
  // objects are shared with the member, and the preview relies on changeSpiritRoot replacing
  // top-level fields and not writing into those objects.
  const changed = { ...member };
  changeSpiritRoot(changed, targetRootId);
  const previous = getGongfaDefinition(member.pendingGongfaId);
  const next = getGongfaDefinition(changed.pendingGongfaId);
  const rows: FactorRow[] = [];
  const value = describeGongfaRoot(member);
  if (value) {
    // No active technique on the copy means that the new root can't practise the present one.
    const isKept = resolveActiveGongfaState(changed) !== null;
    // The warning about standing still is added only if no switch is pending after the change;
    // otherwise the next technique is already on its way.
    const standstill = next ? '' : '，另授适合的内功之前，修为不再增长';
    const loss = { detail: `新灵根无法修炼此功${standstill}。`, color: palette.cinnabar };
    rows.push({ name: '当前内功', value, ...(isKept ? {} : loss) });
  }
  // Three outcomes: the same switch goes on and stays uncoloured; a different one takes over and
  // is shown in red with its months; or nothing follows and the row says 中止. The first is
  // recognised by identity, so the catalogue has to return the same object for the same id.
  if (previous || next) {
    rows.push({
      name: '内功转修',
      value: next ? `${next.name}，需${changed.gongfaSwitchMonthsLeft}个月` : '中止',
      detail: previous && previous !== next ? `新灵根无法修炼正在改修的${previous.name}。` : undefined,
      color: previous === next ? undefined : palette.cinnabar,
    });
  }
  return rows;
}

function describeMemberPill(
  member: DiscipleRecord,
  { productId, summary, effect, limit }: MemberPillDefinition,
  item: ItemDefinition,
  choice?: SpiritRootPromotionChoice,
): SheetBody {
  const rows = [getEffectRow(summary, item)];
  // Shown for root pills even without a choice, to say that the type stays; the technique rows
  // need a choice, because without one the root doesn't change.
  if (effect.kind === 'spirit_root') rows.push(getRootChangeRow(member, choice));
  if (choice) rows.push(...listGongfaRows(member, choice));
  // A limit of null means no lifetime limit, so there is no count to show. A pill the member has
  // never taken has no entry in memberPillUses and counts as 0.
  if (limit !== null) {
    rows.push({
      name: '终生次数',
      value: `剩余 ${MemberPillService.getRemainingUses(member, productId)} / ${limit}`,
      detail: `该成员已服用 ${member.memberPillUses[productId] ?? 0} 粒。`,
    });
  }
  return {
    rows: [...rows, getPillToxicityPreview(member, productId)],
    total: { name: '本次消耗', value: '1 粒' },
    note: '确认后立即消耗一粒丹药并生效。',
  };
}

/**
 * These pills are compared by speed and duration alone; there is no limit row, and the poison row
 * comes last as on the other sheets.
 */
function describeCultivationPill(member: DiscipleRecord, pill: CultivationPillDefinition): SheetBody {
  const { productId, speedBonus, durationMonths } = pill;
  return {
    rows: [
      {
        name: '药效说明',
        value: '修炼增速',
        detail: `修炼速度提高 ${speedBonus}%；同一时间只会生效一种修炼丹。`,
      },
      { name: '修炼速度', value: `+${speedBonus}%` },
      { name: '持续时间', value: `${durationMonths} 个月` },
      { name: '适用境界', value: '不限境界' },
      getPillToxicityPreview(member, productId),
    ],
    total: { name: '服用结果', value: `修炼速度 +${speedBonus}%` },
    note: '确认后立即消耗一粒修炼丹并开始计时。',
  };
}

function describeEffect(
  member: DiscipleRecord,
  option: MemberMedicineOption,
  choice?: SpiritRootPromotionChoice,
): SheetBody {
  // The kind narrows the option to its own definition, so each sheet gets the right type of pill.
  // The choice matters to member pills alone.
  switch (option.kind) {
    case 'revive':
      return describeRevival(member, option.pill, option.item);
    case 'enlightenment':
      return describeEnlightenment(member, option.item);
    case 'member':
      return describeMemberPill(member, option.pill, option.item, choice);
    case 'cultivation':
      return describeCultivationPill(member, option.pill);
  }
}

/** What the player confirms before a pill is taken. */
export function describeMedicine(
  member: DiscipleRecord,
  option: MemberMedicineOption,
  choice?: SpiritRootPromotionChoice,
): FactorSheet {
  const { id, name } = option.item;
  const { rows, total, note } = describeEffect(member, option, choice);
  // Read when the sheet is built, before the pill is taken, so the count still includes the one
  // about to be used.
  const stock = { name: '库存', value: `${formatNumber(InventoryRepository.getQuantity(id))} 粒` };
  return { title: `确认服用${name}`, rows: [stock, ...rows], total, note };
}

/**
 * To be called after the pill has worked: the old skill and realm come from the result, the new
 * ones from the disciple as stored now. That is why a capped gain shows as 498 → 500, and why the
 * remaining uses already leave this one out. The note mentions a rest if the pill has brought one
 * on, and otherwise says that cultivation continues.
 */
export function describeEnlightenmentResult(result: EnlightenmentPillResult): FactorSheet {
  const { disciple, skill, previousSkillValue, previousRealm } = result;
  return {
    title: '悟道丹生效',
    rows: [
      { name: '成员', value: disciple.name },
      {
        name: '技艺提升',
        value: `${DISCIPLE_SKILL_NAMES[skill]} ${previousSkillValue} → ${disciple.skills[skill]}`,
      },
      { name: '境界提升', value: `${getRealmName(previousRealm)} → ${getRealmName(disciple.realm)}` },
    ],
    total: { name: '终生剩余次数', value: formatEnlightenmentUses(disciple) },
    note: `悟道丹已消耗，${describeRest(disciple) ?? '成员将按新境界继续修炼。'}`,
  };
}
