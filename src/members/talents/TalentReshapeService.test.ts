/*
 * Runs the whole reroll path on a fresh save: the request with its advertisement, the stored
 * result and the player's choice. Clock, random number and advertisement are replaced, so a test
 * decides the day, the candidate drawn and whether the video counts. Each test starts with a
 * founder who has talents in slots 1 and 2 and three empty slots. The expected texts are the
 * service's refusals, and null means success.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { Time } from '../../engine/Time';
import { RewardedAdService } from '../../shell/services/RewardedAdService';
import { loadNewSave } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { getTalentDefinition } from './TalentCatalog';
import { listTalentCandidates } from './TalentDraws';
import { applyPermanentTalentEffect } from './TalentPermanentEffects';
import { TalentReshapeRepository } from './TalentReshapeRepository';
import { TalentReshapeService } from './TalentReshapeService';

const DAY = 86_400_000;
const AD_RESULT = { todayWatchedCount: 1, adFreeToday: false, threshold: 10 };

/**
 * The replaced clock and random source read these two variables at each call, so a test can change
 * them midway.
 */
let today = 0;
let roll = 0;
let restoreTime = () => {};
const showAd = vi.spyOn(RewardedAdService, 'showRewardedAd');

/**
 * Looked up by roster index each time, because a load gives the founder a new id.
 */
const founder = () => DiscipleRepository.getByRosterIndex(0) as DiscipleRecord;

beforeEach(() => {
  [today, roll] = [1_700_000_000_000, 0];
  restoreTime = Time.replace({ wallNow: () => today, random: () => roll });
  // The reset also clears the call count, on which the first test relies.
  showAd.mockReset().mockResolvedValue({ granted: true, reason: 'watched', ...AD_RESULT });
  loadNewSave();
  const member = founder();
  member.talents = [1, 2, 3, 4, 5].map(slot => ({ slot, talentId: null, grade: null }));
  member.talentBonuses = {};
  member.talents[0] = { slot: 1, talentId: 'tiansheng_daogu', grade: 'treasure' };
  member.talents[1] = { slot: 2, talentId: 'xinwu_pangwu', grade: 'common' };
  // Records the 10 points of slot 1. Without a record, removal would assume the full value and
  // take points that were never given.
  applyPermanentTalentEffect(member, 1, getTalentDefinition('tiansheng_daogu')!, 'treasure');
});
afterEach(() => {
  restoreTime();
  GameSaveService.replaceCurrentSave(null);
});

describe('talent reshaping', () => {
  it('asks for one advertisement a day and slot, and stops after ten rerolls', async () => {
    const { id } = founder();
    for (let used = 1; used <= 10; used++) {
      expect(await TalentReshapeService.request(id, 2)).toBeNull();
      expect(TalentReshapeService.getRemaining(id, 2)).toBe(10 - used);
      // A waiting result blocks the next request, so each one is discarded first. Discarding does
      // not give the reroll back.
      expect(await TalentReshapeService.choose(id, 2, false)).toBeNull();
    }
    expect(showAd).toHaveBeenCalledTimes(1);
    expect(await TalentReshapeService.request(id, 2)).toBe('本槽今日已重塑十次，明日恢复');
    // The unlock belongs to a single slot, so slot 1 needs its own advertisement although slot 2
    // had one today.
    await TalentReshapeService.request(id, 1);
    expect(showAd).toHaveBeenCalledTimes(2);

    today += DAY;
    expect([
      TalentReshapeService.getRemaining(id, 2),
      TalentReshapeRepository.isUnlockedToday(id, 2),
    ]).toEqual([10, false]);
  });

  it('keeps counts and results of founders, whose ids change with every load', async () => {
    const oldId = founder().id;
    await TalentReshapeService.request(oldId, 2);
    const pending = TalentReshapeService.getPending(oldId, 2);
    expect(pending).toMatchObject({ originalId: 'xinwu_pangwu', grade: 'common' });
    const save = getCurrentSave()!;
    // Loading a copy of the save gives the founder a new id, while the reroll state is found again
    // through the roster index.
    GameSaveService.replaceCurrentSave(structuredClone(save));

    const { id } = founder();
    expect(id).not.toBe(oldId);
    expect(TalentReshapeService.getPending(id, 2)).toEqual(pending);
    expect(TalentReshapeService.getRemaining(id, 2)).toBe(9);
    expect(TalentReshapeService.getBlockReason(id, 1)).toBe('请先处理第2槽的重塑结果');
  });

  it('offers what fits beside the other slots, and not the talent itself', async () => {
    const { id, talents } = founder();
    await TalentReshapeService.request(id, 2);
    // The slot's own cultivation talent causes no conflict; the catalog's first talent is of that kind too.
    expect(TalentReshapeService.getPending(id, 2)?.candidateId).toBe('qinxiu_buchuo');
    // Puts the offered talent into another slot after the draw, so it no longer fits when the
    // player accepts it.
    talents[2] = { slot: 3, talentId: 'qinxiu_buchuo', grade: 'dao' };
    expect(await TalentReshapeService.choose(id, 2, true)).toBe(
      '新天赋与当前灵根或其他槽位不相容，请保留原天赋',
    );
  });

  it('exchanges what the talents have added', async () => {
    const member = founder();
    const { boneRoot, daoHeart } = member;
    // Rebuilds the list that the service draws from: slot 2 counts as the other talent, and slot
    // 1's own talent is left out.
    const candidates = listTalentCandidates(member.spiritRootId, [getTalentDefinition('xinwu_pangwu')!]);
    const choices = candidates.map(({ id }) => id).filter(id => id !== 'tiansheng_daogu');
    // Aims at the middle of the wanted candidate's share of the range from 0 to 1. Index 2 of 8
    // would give 2.5 / 8 = 0.3125.
    roll = (choices.indexOf('chizi_zhixin') + 0.5) / choices.length;
    await TalentReshapeService.request(member.id, 1);

    expect(await TalentReshapeService.choose(member.id, 1, true)).toBeNull();
    // The exchange writes into the existing record, so references to the member stay valid.
    expect(founder()).toBe(member);
    expect(member).toMatchObject({ boneRoot: boneRoot - 10, daoHeart: daoHeart + 10 });
    expect(member.talents[0]).toEqual({ slot: 1, talentId: 'chizi_zhixin', grade: 'treasure' });
    expect(TalentReshapeService.getPendingSlot(member.id)).toBeNull();
    expect(await TalentReshapeService.choose(member.id, 1, true)).toBe('该重塑结果已经处理');
  });

  it('refuses to take a talent with which the member would be dead', async () => {
    const member = founder();
    Object.assign(member, { age: 500, lifespan: 501 });
    // Giving up the talent also takes these 5 years: 501 - 5 = 496, which is below the age of 500.
    member.talentBonuses[1].extraLifespan = 5;
    await TalentReshapeService.request(member.id, 1);
    expect(await TalentReshapeService.choose(member.id, 1, true)).toBe(
      '替换后寿元不足，请先延寿或保留原天赋',
    );
    // The outcome was tried on a copy, so the refusal leaves the member as it was.
    expect(member.lifespan).toBe(501);
  });

  it('counts nothing when the video fails or the game changes meanwhile', async () => {
    const { id } = founder();
    showAd.mockResolvedValueOnce({ granted: false, reason: 'cancelled', ...AD_RESULT });
    expect(await TalentReshapeService.request(id, 2)).toBe('此刻无法重塑，本槽次数未扣除');
    // With an adapter installed, the same cancelled result is reported in the advertisement
    // wording.
    RewardedAdService.installAdapter({ show: vi.fn() });
    showAd.mockResolvedValueOnce({ granted: false, reason: 'cancelled', ...AD_RESULT });
    expect(await TalentReshapeService.request(id, 2)).toBe('广告未完整观看，本槽次数未扣除');
    showAd.mockResolvedValueOnce({ granted: false, reason: 'failed', ...AD_RESULT });
    expect(await TalentReshapeService.request(id, 2)).toBe('广告暂不可用，本槽次数未扣除');

    // Not awaited on purpose: the request is now waiting for the video, so the next lines act
    // while it plays.
    const request = TalentReshapeService.request(id, 2);
    expect(TalentReshapeService.getBlockReason(id, 2)).toBe('正在处理天赋重塑，请稍候');
    founder().talents[1].grade = 'refined';
    expect(await request).toBe('成员或天赋状态已变化，本槽次数未扣除');
    expect(TalentReshapeService.getRemaining(id, 2)).toBe(10);

    const switched = TalentReshapeService.request(id, 2);
    loadNewSave({ edit: save => Object.assign(save, { slotId: 'slot_2' }) });
    expect(await switched).toBe('存档已切换，本次未重塑天赋');
    // The lock must be released after a refusal too, or no further reroll could start.
    expect(TalentReshapeService.isBusy()).toBe(false);
  });

  it.each([
    [3, '请先觉醒这个天赋槽'],
    [1.5, '请先觉醒这个天赋槽'],
  ])('needs an awakened slot: %s', (slot, reason) => {
    // Slot 3 exists but is empty, and 1.5 matches no slot at all. Both count as not awakened.
    expect(TalentReshapeService.getBlockReason(founder().id, slot)).toBe(reason);
    expect(TalentReshapeService.getBlockReason('nobody', slot)).toBe('仅在世成员可重塑天赋');
  });
});
