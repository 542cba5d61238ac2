/*
 * Exercises the pill services together against a started game rather than in isolation. Before
 * each test a new game begins at a fixed month, with one recruit stripped of talents and kept in a
 * shared variable that the helpers read. Tests set fields on that recruit, give a pill by its
 * short key, let months pass, and compare the record or the refusal text. Random draws are mocked
 * where talents are awakened, and the mocks are undone after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ActionResult } from '../../base/ActionResult';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { restUntil } from '../../members/memberRest';
import { getEffectiveSpiritRootTrait } from '../../members/stats/DiscipleEffectiveStats';
import { TALENT_CATALOG } from '../../members/talents/TalentCatalog';
import { isAtHome } from '../../members/whereabouts';
import { addRecruit, passMonths, reloadGame, startGame } from '../../testing';
import {
  CULTIVATION_SPEED_PILLS,
  getActivePillSpeedBonus,
  getCultivationPillDefinition,
} from './CultivationPillRules';
import { CultivationPillService } from './CultivationPillService';
import { EnlightenmentPillService } from './EnlightenmentPillService';
import { type MemberPillOptions, MemberPillService } from './MemberPillService';
import { PillToxicityService } from './PillToxicityService';
import { RevivePillService } from './RevivePillService';
import { applyTalentAwakening } from './talentPills';

const NOW = 600;
const STRONG_GONGFA = GONGFA_CATALOG.findLast(({ attribute }) => attribute === 'fire')!;
const METAL_COMBAT_GONGFA = GONGFA_CATALOG.find(
  ({ attribute, focus, grade }) => attribute === 'metal' && focus === 'combat' && grade === 'spirit',
)!;

let member: DiscipleRecord;

/**
 * Asks each catalog in turn, and an id that none of them knows ends up as the enlightenment pill.
 * A mistyped key would therefore reach that service instead of failing here.
 */
function use(productId: string, options?: MemberPillOptions): ActionResult<unknown> {
  const speedPill = getCultivationPillDefinition(productId);
  const revivePill = RevivePillService.getDefinition(productId);
  const memberPill = MemberPillService.getDefinition(productId);
  if (speedPill) return CultivationPillService.apply(member, speedPill);
  if (revivePill) return RevivePillService.use(member, revivePill);
  return memberPill
    ? MemberPillService.use(member, memberPill, options)
    : EnlightenmentPillService.use(member);
}

/** Stocks one pill and gives it. Returns the reason of a refusal, which must leave the pill in the warehouse. */
function give(key: string, options?: MemberPillOptions): string | null {
  const productId = `pill_${key}`;
  const before = InventoryRepository.getQuantity(productId);
  InventoryRepository.add(productId, 1);
  const result = use(productId, options);
  // The earlier quantity was read ahead of the stocking, so a used pill brings the stock back to
  // it and a refusal leaves one more.
  expect(InventoryRepository.getQuantity(productId)).toBe(result.ok ? before : before + 1);
  return result.ok ? null : result.reason;
}

beforeEach(async () => {
  await startGame({ month: NOW, lingShi: 1_000_000 });
  member = addRecruit({ seed: 11, spiritRootId: 'fire' });
  // Empty slots keep the recruit's own talents from shifting the numbers below, such as the 12
  // months of an outbreak's rest.
  const talents = member.talents.map(({ slot }) => ({ slot, talentId: null, grade: null }));
  Object.assign(member, { talents, talentBonuses: {}, realm: 1, currentGongfaId: STRONG_GONGFA.id });
});
afterEach(() => vi.restoreAllMocks());

it('names and grades every pill as the warehouse does', () => {
  for (const { productId, grade } of [...CULTIVATION_SPEED_PILLS, ...MemberPillService.listDefinitions()]) {
    expect(getItemDefinition(productId)?.grade).toBe(grade);
  }
  // Revival pills carry a gradeName but no grade, so they are compared by name alone.
  for (const { productId, name } of [
    ...RevivePillService.listDefinitions(),
    ...MemberPillService.listDefinitions(),
  ]) {
    expect(getItemDefinition(productId)?.name).toBe(name);
  }
});

describe('cultivation pills', () => {
  it('count until their end month, one at a time', async () => {
    expect(give('juqi')).toBeNull();
    // The pill taken in month 600 still works in 611 and has ended in 612: the end month itself is
    // outside.
    await passMonths(11);
    expect(getActivePillSpeedBonus(member, GameTimeService.totalMonths)).toBe(10);
    expect(give('yangqi')).toBe('当前已有生效中的修炼丹');
    await passMonths(1);
    expect(getActivePillSpeedBonus(member, GameTimeService.totalMonths)).toBe(0);
    expect(give('yangqi')).toBeNull();
    // Counted from the second pill, taken in month 612, which lasts 24 months and so ends at 636.
    expect(member).toMatchObject({ cultivationPillUntilMonth: NOW + 36, pillToxicity: 13 });
  });

  it('are refused at the ceiling, except at a tribulation gate', () => {
    Object.assign(member, { realm: 48, realmCeiling: 48 });
    expect(give('juqi')).toBe('已达实际境界上限，服用不会获得修炼收益');
    // The test leaves the ceiling at 48, so realm 49 is accepted as a gate and not because there
    // is room to grow.
    member.realm = 49;
    expect(give('juqi')).toBeNull();
  });
});

describe('member pills', () => {
  it('give less with each use, up to the lifetime limit', () => {
    member.lifespan = 100;
    // A successful give returns null, so the list holds the new lifespan, or the refusal once
    // there is one. The gains are 10, 5 and 2 years.
    const lifespans = [1, 2, 3, 4].map(() => give('changchun') ?? member.lifespan);
    expect(lifespans).toEqual([110, 115, 117, '该成员一生最多服用 3 粒长春丹']);
  });

  it.each<[string, MemberPillOptions, string]>([
    ['runmai', {}, '当前没有丹毒，无需服用'],
    ['xuduan', {}, '成员当前没有肉身伤势'],
    ['lingtaixianzhen', {}, '需先觉醒前三个天赋槽'],
    ['taiyiyanming', {}, '需先觉醒前四个天赋槽'],
    ['talent_upgrade_dao', { slot: 1 }, '该丹药仅能将灵级天赋提升为宝级'],
    ['tuotaihuangu', { targetRootId: 'wood' }, '当前灵根无需选择纯化方向'],
    ['kaihui', { automatic: true }, '该丹药已锁定，仅可手动使用'],
  ])('refuse %s with %j', (key, options, reason) => {
    // Each case runs with the pill locked. Only the automatic use is stopped for that; the manual
    // ones get as far as their own reasons.
    InventoryRepository.setLocked(`pill_${key}`, true);
    expect(give(key, options)).toBe(reason);
  });

  it.each([3, 19, 22])(
    'leave nobody at realm %i with a technique for an element that is gone while the library has any other',
    realm => {
      ScriptureRepository.collectMany([METAL_COMBAT_GONGFA.id]);
      Object.assign(member, { spiritRootId: 'metal_fire', realm, peak: 'dan' });
      // A switch to a fire technique is under way, with 9 months left, when fire disappears from
      // the root, so the pending choice has to change as well.
      member.pendingGongfaId = GONGFA_CATALOG.find(({ attribute }) => attribute === 'fire')!.id;
      member.gongfaSwitchMonthsLeft = 9;
      expect(give('jiuzhuanjindan', { targetRootId: 'metal' })).toBeNull();
      expect(member.pendingGongfaId).toBe(METAL_COMBAT_GONGFA.id);
    },
  );

  it('purify a root into one of its own elements, and raise every trait', () => {
    member.spiritRootId = 'metal_wood_fire';
    const listTargets = (id: string) =>
      MemberPillService.listSpiritRootPromotionChoices(member, id).map(({ targetRootId }) => targetRootId);
    // The same three-element root offers pairs for one pill and single elements for the other,
    // made of elements it already has.
    expect(listTargets('pill_tuotaihuangu')).toEqual(['metal_fire', 'wood_fire', 'wood_metal']);
    expect(listTargets('pill_jiuzhuanjindan')).toEqual(['metal', 'wood', 'fire']);
    expect(give('jiuzhuanjindan')).toBe('请先选择灵根纯化方向');
    expect(give('jiuzhuanjindan', { targetRootId: 'water' })).toBe('所选灵根不属于本次可纯化范围');
    const alchemy = getEffectiveSpiritRootTrait(member, 'alchemy');
    expect(give('jiuzhuanjindan', { targetRootId: 'metal' })).toBeNull();
    expect([member.spiritRootId, getEffectiveSpiritRootTrait(member, 'alchemy')]).toEqual([
      'metal',
      alchemy + 20,
    ]);
  });

  it('awaken the slots in order, at most at the grade that the pill promises', () => {
    vi.spyOn(Time, 'random').mockReturnValue(0.999);
    // The first three pills fill slots 1 to 3, the fourth finds them taken, and the last two open
    // slots 4 and 5.
    const outcomes = [
      'lingtaiqiqiao',
      'lingtaiqiqiao',
      'lingtaiqiqiao',
      'lingtaiqiqiao',
      'lingtaixianzhen',
      'taiyiyanming',
    ].map(key => give(key));
    expect(outcomes.filter(Boolean)).toEqual(['前三个天赋槽均已觉醒']);
    expect(member.talents.map(({ grade }) => grade)).toEqual([
      'spirit',
      'spirit',
      'spirit',
      'treasure',
      'dao',
    ]);
    expect(new Set(member.talents.map(({ talentId }) => talentId)).size).toBe(5);
  });

  it('record the years that a bone-root talent has added, also after a promotion', () => {
    vi.spyOn(Time, 'random').mockReturnValue(0);
    const talent = TALENT_CATALOG.find(
      ({ effect }) => effect.kind === 'core_stat' && effect.stat === 'boneRoot',
    )!;
    // The lifespan of 600 is the baseline for the check of extraLifespan below, which must cover
    // awakening and promotion together and not only the last step.
    Object.assign(member, { realm: 20, boneRoot: 50, lifespan: 600 });
    applyTalentAwakening(member, { slot: 1, talent, grade: 'common' });
    const awakenedLifespan = member.lifespan;
    expect(give('talent_upgrade_spirit')).toBe('请在天赋详情中选择要升品的天赋');
    expect(give('talent_upgrade_spirit', { slot: 1 })).toBeNull();
    expect(member.lifespan).toBeGreaterThan(awakenedLifespan);
    expect(member.talentBonuses[1]).toMatchObject({ grade: 'refined', extraLifespan: member.lifespan - 600 });
  });

  // The columns are the pill, the months of rest, the months to the outbreak's end and the
  // expected fields. The xuduan pill takes off 6 months and adds 8 toxicity: a rest of 7 with an
  // outbreak end of 8 leaves 1 and 2, and the later one, 2, decides.
  it.each([
    [
      'xuduan',
      4,
      null,
      { status: 'cultivating', injuredUntilMonth: null, currentHp: null, pillToxicity: 58 },
    ],
    ['xuduan', 10, null, { status: 'injured', injuredUntilMonth: NOW + 4, currentHp: 1 }],
    ['xuduan', 7, 8, { injuredUntilMonth: NOW + 2, pillToxicityRecoveryMonth: NOW + 2 }],
    ['xuduan', 10, 5, { injuredUntilMonth: NOW + 4, pillToxicityRecoveryMonth: null, pillToxicity: 8 }],
    ['jiuyehuisheng', 30, 8, { status: 'cultivating', currentHp: null, pillToxicity: 18 }],
  ])('%s treats a rest of %d months (outbreak: %s)', (key, months, outbreakMonths, expected) => {
    restUntil(member, NOW + months);
    Object.assign(member, { currentHp: 1, pillToxicity: 50 });
    // Null stays null here; a number becomes a month counted from NOW.
    member.pillToxicityRecoveryMonth = outbreakMonths && NOW + outbreakMonths;
    expect(give(key)).toBeNull();
    expect(member).toMatchObject(expected);
  });
});

describe('toxicity', () => {
  // A member who is out on a task keeps that status through the rest, while the toxicity runs the
  // same course.
  it.each([
    [{}, 'injured', 'cultivating'],
    [{ status: 'out', currentTask: 'task_1' }, 'out', 'out'],
  ])('breaks out once and is gone after the rest (%j)', async (place, during, after) => {
    Object.assign(member, { pillToxicity: 90, ...place });
    give('longxue');
    await passMonths(11);
    // Taken at 100 already, so it must not start the 12 months anew: the end stays at 612 and does
    // not move to 623.
    give('kaihui');
    expect(member).toMatchObject({ status: during, pillToxicity: 100, injuredUntilMonth: NOW + 12 });
    await passMonths(1);
    expect(member).toMatchObject({ status: after, pillToxicity: 0, pillToxicityRecoveryMonth: null });
  });

  it('keeps the end of a longer rest, which detox pills do not shorten', () => {
    restUntil(member, NOW + 30);
    member.pillToxicity = 99;
    expect(PillToxicityService.addFromPill(member, 'pill_juqi')).toEqual({
      added: 5,
      toxicity: 100,
      outbreak: true,
    });
    give('wugou');
    // The detox pill removes all the points but leaves both end months, because reducing toxicity
    // does not touch the rest.
    expect(member).toMatchObject({
      pillToxicity: 0,
      injuredUntilMonth: NOW + 30,
      pillToxicityRecoveryMonth: NOW + 30,
    });
  });
});

describe('revival', () => {
  const fall = (fields: Partial<DiscipleRecord> = {}) =>
    DiscipleRepository.markFallen(Object.assign(member, fields).id);

  it('needs a pill that is strong enough, while an ad works at any realm', () => {
    expect(give('niepan')).toBe('仅已陨落成员可服用复活丹');
    fall({ realm: 24, age: 90, lifespan: 90 });
    expect(give('niepan')).toBeNull();
    expect(member).toMatchObject({ status: 'cultivating', lifespan: 98, currentHp: null, pillToxicity: 0 });
    fall({ realm: 25, age: 98, location: '交战区域' });
    expect(give('niepan')).toBe('该复活丹不足以复生此境界成员');
    expect(RevivePillService.reviveFromAd(member).ok).toBe(true);
    expect(member.lifespan).toBe(99);
    expect(isAtHome(member)).toBe(true);
    expect(DiscipleRepository.listLiving()).toContain(member);
  });

  it('is perfect only once', () => {
    fall({ age: 90, lifespan: 90, boneRoot: 50, pillToxicity: 80 });
    expect(give('taisuhuitian')).toBeNull();
    // The lifespan is 90 plus the pill's 10 years plus the perfect bonus of 10. The old toxicity
    // of 80 is gone, and the 35 is the pill's own.
    expect(member).toMatchObject({ lifespan: 110, boneRoot: 60, pillToxicity: 35 });
    fall();
    expect(give('taisuhuitian')).toBe('该成员已接受过一次太素回天丹复生');
  });

  it('gives the lifespan of the stronger bone root without waiting for a load', () => {
    // Without the natural lifespan of the stronger bone root the result would be 6240 plus 10, so
    // 6400 shows that the raise was applied at once.
    fall({ realm: 44, age: 800, lifespan: 6240, boneRoot: 140 });
    expect(give('taisuhuitian')).toBeNull();
    expect(member).toMatchObject({ boneRoot: 150, lifespan: 6400 });
  });

  it('does not count the years spent dead, nor keep an outbreak', async () => {
    // Born in month 0 and dead at 50 in month 600, the member returns in 640 and is 51 in 652. The
    // outbreak's month, 699, still lies ahead, so it is the revival that clears the toxicity.
    fall({ bornAtMonth: 0, age: 50, lifespan: 50, pillToxicity: 100, pillToxicityRecoveryMonth: NOW + 99 });
    await passMonths(40);
    expect(give('huihun')).toBeNull();
    await passMonths(12);
    expect(member).toMatchObject({ status: 'cultivating', age: 51, pillToxicity: 0 });
    await reloadGame();
    expect(DiscipleRepository.getById(member.id)?.monthsSpentDead).toBe(40);
  });
});

describe('the enlightenment pill', () => {
  it('raises the best skill and the realm, but not across a gate nor more than three times', () => {
    Object.assign(member, { realm: 13, cultivation: 60 });
    member.skills.waiwu = 400;
    expect(give('wudao')).toBeNull();
    expect(member).toMatchObject({ realm: 14, cultivation: 0, pillToxicity: 25, skills: { waiwu: 405 } });
    expect(give('wudao')).toBe('当前处于大境界关口，悟道丹不能跨越关口');
    // Steps past the gate by hand. The use at realm 13 counts as the first and the refused one not
    // at all, so two more succeed.
    member.realm = 15;
    expect([1, 2, 3].map(() => give('wudao'))).toEqual([null, null, '该成员一生最多服用三粒悟道丹']);
  });
});
