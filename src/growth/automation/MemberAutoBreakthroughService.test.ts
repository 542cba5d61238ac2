/*
 * Plays the automation of breakthroughs and pills through a real headless game. A typical case
 * stocks pills, saves rules, runs frames until the queue is idle, and then compares the member's
 * record with what is left in the stores. The setup before each case leaves one known recruit, an
 * empty warehouse and an idle queue, and the cases rely on all three.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { restUntil } from '../../members/memberRest';
import type { MemberSettingsState } from '../../members/settings/MemberSettingsSection';
import type { MemberRuleGroup } from '../../members/settings/MemberSettingsTable';
import { bringHome, type Homecoming, sendOut } from '../../members/whereabouts';
import { addRecruit, passMonths, play, readToasts, reloadGame, startGame } from '../../testing';
import { runFrame } from '../../testing/headless';
import { BreakthroughService } from '../cultivation/BreakthroughService';
import { MemberAutoBreakthroughService } from './MemberAutoBreakthroughService';
import { MemberSettingsService } from './MemberSettingsService';

const STRONG_GONGFA = GONGFA_CATALOG.findLast(({ attribute }) => attribute === 'fire')!;

let member: DiscipleRecord;

/**
 * Saving rules or adding stock only requests work; the pills are taken in later frames. Checks on
 * the outcome therefore have to wait for this.
 */
async function finishQueue(): Promise<void> {
  while (!MemberAutoBreakthroughService.isIdle()) await runFrame();
}

/** Sets the rules of inner disciples and starred members. Only the test's own members are either. */
async function saveRules(
  rules: Partial<MemberRuleGroup>,
  insufficient: MemberSettingsState['insufficient'] = 'bare',
) {
  // Rows 0 and 7 of the main peak are `starred` and `inner_disciple`. The other rows keep what the
  // draft holds.
  const draft = { ...MemberSettingsService.createDraft(), insufficient };
  for (const row of [0, 7]) Object.assign(draft.peakGroups.main[row], rules);
  await MemberSettingsService.save(draft, 'medicine');
}

/**
 * Changes and returns the repository's own record, so later checks on it see what the queue did.
 */
function recruit(seed: number): DiscipleRecord {
  const { id } = addRecruit({ seed, spiritRootId: 'fire' });
  const recruited = DiscipleRepository.getById(id)!;
  return Object.assign(recruited, { identity: 'inner_disciple', identityAssignmentMode: 'manual', realm: 1 });
}

/**
 * Adds `count` of each key, not `count` in total.
 */
function stock(count: number, ...keys: string[]): void {
  InventoryRepository.addMany(keys.map(key => ({ id: `pill_${key}`, count })));
}
const countLeft = (...keys: string[]) => keys.map(key => InventoryRepository.getQuantity(`pill_${key}`));

// The founders lose their stars and inner rank before the recruit joins; recruiting first would
// demote the recruit too, and the saved rules would no longer reach anyone.
beforeEach(async () => {
  await startGame({ lingShi: 1_000_000, edit: save => Object.assign(save, { warehouse: { items: {} } }) });
  for (const founder of DiscipleRepository.listLiving()) {
    founder.starred = false;
    if (founder.identity === 'inner_disciple') founder.identity = 'outer_disciple';
    founder.identityAssignmentMode = 'manual';
  }
  member = recruit(11);
  // Keeps the slots but empties them, so that talents rolled from the seed can't affect a result.
  member.talents = member.talents.map(({ slot }) => ({ slot, talentId: null, grade: null }));
  member.talentBonuses = {};
  // A new queue starts with every rule requested for everyone. Draining it here lets a case tell
  // its own requests from those.
  await finishQueue();
});
afterEach(() => vi.restoreAllMocks());

describe('automatic breakthroughs', () => {
  const RULES = { autoBreakthrough: true, autoUseBreakthroughPills: true };

  // Runs after the outer setup, so the recruit exists by now. A roll of 0 makes the attempt
  // succeed; the case about failure replaces it with 0.999.
  beforeEach(() => {
    Object.assign(member, { realm: 9, cultivation: 100, currentGongfaId: STRONG_GONGFA.id });
    vi.spyOn(Time, 'random').mockReturnValue(0);
  });

  // The warehouse is empty, so reaching realm 10 shows that no pill was needed.
  it('go ahead without a pill under the policy "bare"', async () => {
    await saveRules(RULES);
    await finishQueue();
    expect(member.realm).toBe(10);
  });

  // While guyuan is locked, the member stays at realm 9 although jiejin is in stock. Unlocking it
  // must wake the waiting member without another save of the rules, and guyuan is then spent while
  // jiejin and bingxin remain.
  it('wait for a pill under the policy "wait", and prefer the one made for the gate', async () => {
    stock(1, 'guyuan', 'jiejin');
    InventoryRepository.setLocked('pill_guyuan', true);
    await saveRules(RULES, 'wait');
    await finishQueue();
    expect(member.realm).toBe(9);

    InventoryRepository.setLocked('pill_guyuan', false);
    stock(1, 'bingxin');
    await finishQueue();
    expect([member.realm, ...countLeft('guyuan', 'jiejin', 'bingxin')]).toEqual([10, 0, 1, 1]);
  });

  it('repeat a harmless failure in the next month, and never during the settlement', async () => {
    vi.spyOn(Time, 'random').mockReturnValue(0.999);
    // Gets one entry per finished attempt, so its length counts the attempts and its values tell
    // whether any fell into the settlement.
    const duringSettlement: boolean[] = [];
    const stop = BreakthroughService.onResult(() =>
      duringSettlement.push(GameTimeService.isMonthSettlementInProgress()),
    );
    stock(5, 'zhuji');
    await saveRules(RULES);
    await finishQueue();
    // Asks for the rules again within the same month; the list must still hold a single attempt.
    MemberAutoBreakthroughService.notifySettingsChanged();
    await finishQueue();
    expect(duringSettlement).toEqual([false]);
    await passMonths(1);
    await finishQueue();
    stop();
    expect(duringSettlement).toEqual([false, false]);
  });
});

describe('automatic pills', () => {
  // One yangqi and two juqi are free to use, ningyuan is locked. The starred member is served
  // first and gets yangqi, which leaves juqi for the other.
  it('keep the best unlocked cultivation pill running, starred members first', async () => {
    const starred = Object.assign(recruit(12), { starred: true });
    stock(1, 'yangqi', 'ningyuan');
    stock(2, 'juqi');
    InventoryRepository.setLocked('pill_ningyuan', true);
    await saveRules({ autoUseCultivationPills: true });
    await finishQueue();
    expect([starred, member].map(each => each.cultivationPillProductId)).toEqual([
      'pill_yangqi',
      'pill_juqi',
    ]);
    await passMonths(12);
    await finishQueue();
    expect([member.cultivationPillUntilMonth, ...countLeft('juqi')]).toEqual([24, 0]);
  });

  // `left` counts xuduan, then jiuyehuisheng. Four months of rest cost the xuduan; nine are too
  // many for it, so the jiuyehuisheng goes instead.
  it.each([
    [4, [0, 1]],
    [9, [1, 0]],
  ])('heal a rest of %d months with the weakest pill that ends it', async (months, left) => {
    restUntil(member, months);
    stock(1, 'xuduan', 'jiuyehuisheng');
    await saveRules({ autoUseHealingPills: true });
    await finishQueue();
    expect([member.status, countLeft('xuduan', 'jiuyehuisheng')]).toEqual(['cultivating', left]);
  });

  it.each<[string, Homecoming]>([
    ['a commission', {}],
    ['a journey', { cultivates: true, isUnattended: true, isSilent: true }],
  ])('heal a member who comes home hurt from %s', async (_, homecoming) => {
    stock(1, 'jiuyehuisheng');
    await saveRules({ autoUseHealingPills: true });
    await finishQueue();
    // The rules are saved and the queue is idle before the member leaves, so only the homecoming
    // can prompt the healing. The member is still injured right after it, as the pill comes with
    // the next frames.
    sendOut(member, 'kunlun:1');
    restUntil(member, 9);
    bringHome([member], homecoming);
    expect(member.status).toBe('injured');
    await finishQueue();
    expect([member.status, ...countLeft('jiuyehuisheng')]).toEqual(['cultivating', 0]);
  });

  // At 40 one huazhuo is enough, and at 99 one wugou clears everything. At 90 without wugou both
  // pills are spent, which takes off 80 and leaves 10.
  it.each([
    [40, ['runmai', 'huazhuo', 'jingmai', 'wugou'], [1, 0, 1, 1], 0],
    [99, ['runmai', 'huazhuo', 'jingmai', 'wugou'], [1, 1, 1, 0], 0],
    [90, ['runmai', 'huazhuo'], [0, 0], 10],
  ])('treat toxicity %d with %j', async (toxicity, pills, left, rest) => {
    member.pillToxicity = toxicity;
    stock(1, ...pills);
    await saveRules({ autoUseDetoxPills: true });
    await finishQueue();
    expect([countLeft(...pills), member.pillToxicity]).toEqual([left, rest]);
  });

  // No frame runs after stocking, so a busy queue can only come from the new pill. No rules are
  // saved here either: the kind of pill decides, not the settings.
  it.each([
    ['qingxin', false],
    ['zhuyan', false],
    ['wanshou', false],
    ['jiazi', true],
    ['taiyiyanming', true],
  ])('replan the roster only for pills that a rule gives (%s: %s)', (key, isReplanned) => {
    stock(1, key);
    expect(MemberAutoBreakthroughService.isIdle()).toBe(!isReplanned);
  });

  it('awaken and promote talents, then save, and warn when that fails', async () => {
    // Makes the save fail, which must lead to the toast and not undo the talents already gained.
    const flush = vi
      .spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately')
      .mockRejectedValue(new Error('full'));
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    stock(
      9,
      'lingtaiqiqiao',
      'talent_upgrade_spirit',
      'talent_upgrade_treasure',
      'talent_upgrade_dao',
      'wugou',
    );
    await saveRules({
      autoUseTalentAwakeningPills: true,
      autoUseTalentPromotionPills: true,
      autoUseDetoxPills: true,
    });
    await finishQueue();
    // The queue saves only once it is idle, so the game has to run on a little before the failed
    // save shows.
    await play(1);
    expect(member.talents.map(({ grade }) => grade)).toEqual([
      'treasure',
      'treasure',
      'treasure',
      null,
      null,
    ]);
    // Several pills were taken, yet they share one save.
    expect(flush).toHaveBeenCalledOnce();
    expect(readToasts()).toContain('天赋用丹已生效，保存未完成，请手动保存后再退出。');
  });

  it('take four pills a frame at most, and go on in a game that was saved halfway', async () => {
    stock(5, 'zhuanggu', 'kaihui', 'zhuangshen', 'wanshou');
    await saveRules({ autoUseLimitedPills: true });
    await runFrame();
    // Three zhuanggu and one kaihui make the four actions of the first frame.
    expect(countLeft('zhuanggu', 'kaihui', 'zhuangshen')).toEqual([2, 4, 5]);

    await reloadGame();
    await finishQueue();
    // Loading creates new records, so the member has to be fetched again. The uses made before the
    // save count towards the limit of three: kaihui gets two more, not three.
    const loaded = DiscipleRepository.getById(member.id)!;
    expect(loaded.memberPillUses).toEqual({ pill_zhuanggu: 3, pill_kaihui: 3, pill_zhuangshen: 3 });
    expect([loaded.pillToxicity, ...countLeft('zhuanggu', 'kaihui', 'zhuangshen', 'wanshou')]).toEqual([
      45, 2, 2, 2, 5,
    ]);
    // The record from before the reload stays at four pills, which shows that the old game's queue
    // stopped working on it.
    expect(member.memberPillUses).toEqual({ pill_zhuanggu: 3, pill_kaihui: 1 });
  });
});
