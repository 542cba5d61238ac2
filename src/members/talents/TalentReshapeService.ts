/*
 * Lets a player reroll an awakened talent and then decide whether to take the result. A request
 * draws a candidate and stores it as pending, and a later choice either swaps it in or discards
 * it. The day's first reroll of a slot needs a rewarded advertisement, during which the game can
 * change, so the conditions are tested again afterwards. Both steps share one lock for all
 * persons. Counts and pending results live in the repository, while the bonuses are exchanged on a
 * copy of the person.
 */
import type { Grade } from '../../base/Grade';
import { pickOne } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import { Time } from '../../engine/Time';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { adOrGift, RewardedAdService } from '../../shell/services/RewardedAdService';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { findPerson } from '../findPerson';
import { raiseToNaturalLifespan } from '../generation/DiscipleLifespan';
import { isFallen } from '../membership';
import { getTalentDefinition } from './TalentCatalog';
import { listTalentCandidates } from './TalentDraws';
import { applyPermanentTalentEffect, removePermanentTalentEffect } from './TalentPermanentEffects';
import { TalentReshapeRepository } from './TalentReshapeRepository';
import type { PendingTalentReshape } from './TalentReshapeSection';
import { raisesBoneRoot, type TalentDefinition } from './TalentTypes';

interface AwakenedTalent {
  talent: TalentDefinition;
  grade: Grade;
}

/**
 * Gives null for a missing slot, an empty one, an unknown talent or a missing grade, so callers
 * need no separate checks.
 */
function findAwakened(person: DiscipleRecord, slot: number): AwakenedTalent | null {
  const entry = person.talents.find(talent => talent.slot === slot);
  const talent = getTalentDefinition(entry?.talentId);
  return talent && entry?.grade ? { talent, grade: entry.grade } : null;
}

/** The talents that a slot can reroll into. Its current talent is neither a conflict nor a candidate. */
function listCandidates(person: DiscipleRecord, slot: number): TalentDefinition[] {
  const others = person.talents.flatMap(entry => {
    const awakened = entry.slot === slot ? null : findAwakened(person, entry.slot);
    return awakened ? [awakened.talent] : [];
  });
  const current = findAwakened(person, slot)?.talent;
  // Definitions are compared by reference, which relies on the catalog handing out the same object
  // for the same id.
  return listTalentCandidates(person.spiritRootId, others).filter(talent => talent !== current);
}

/** The person as it would be with the new talent. */
function replaceTalent(person: DiscipleRecord, slot: number, pending: PendingTalentReshape): DiscipleRecord {
  const original = getTalentDefinition(pending.originalId)!;
  const candidate = getTalentDefinition(pending.candidateId)!;
  const { grade } = pending;
  // Working on a copy lets the lifespan check try the exchange without changing the person.
  const replaced = structuredClone(person);
  // Must come before the new bonus is applied, since that overwrites the slot's record of what the
  // old talent gave.
  removePermanentTalentEffect(replaced, slot, original, grade);
  replaced.talents.find(entry => entry.slot === slot)!.talentId = candidate.id;
  applyPermanentTalentEffect(replaced, slot, candidate, grade);
  refreshDiscipleRealmCeiling(replaced);
  const years = raiseToNaturalLifespan(replaced);
  // Applying has just set the extra years to 0. Years gained through stronger bones are noted
  // here, so that a later removal takes them back with the talent.
  if (raisesBoneRoot(candidate)) replaced.talentBonuses[slot].extraLifespan = years;
  // The speed is a stored value, so it is computed last, from the finished talents and attributes.
  replaced.cultivationSpeedPercent = CultivationService.computeSpeedPercent(replaced);
  return replaced;
}

/** Rerolls awakened talents into others that fit the person, at the same grade; the player keeps the better one. */
export class TalentReshapeService {
  private static busy = false;

  static isBusy(): boolean {
    return TalentReshapeService.busy;
  }

  static getRemaining(memberId: string, slot: number): number {
    return TalentReshapeRepository.getRemaining(memberId, slot);
  }

  static getPending(memberId: string, slot: number): PendingTalentReshape | null {
    return TalentReshapeRepository.getPending(memberId, slot);
  }

  static getPendingSlot(memberId: string): number | null {
    return TalentReshapeRepository.getPendingSlot(memberId);
  }

  static getBlockReason(memberId: string, slot: number): string | null {
    if (TalentReshapeService.busy) return '正在处理天赋重塑，请稍候';
    if (!getCurrentSave()) return '当前没有可用存档';
    const person = findPerson(memberId);
    if (!person || isFallen(person)) return '仅在世成员可重塑天赋';
    if (!findAwakened(person, slot)) return '请先觉醒这个天赋槽';
    // A result waiting in any slot blocks them all, so a person has at most one open choice.
    const pendingSlot = TalentReshapeRepository.getPendingSlot(memberId);
    if (pendingSlot !== null) return `请先处理第${pendingSlot}槽的重塑结果`;
    if (TalentReshapeRepository.getRemaining(memberId, slot) === 0) return '本槽今日已重塑十次，明日恢复';
    if (listCandidates(person, slot).length === 0) return '当前没有符合灵根与互斥规则的其他天赋';
    return null;
  }

  /** Returns null when a result is ready for the player, otherwise the reason for the refusal. */
  static async request(memberId: string, slot: number): Promise<string | null> {
    const reason = TalentReshapeService.getBlockReason(memberId, slot);
    if (reason) return reason;
    // Set before anything is awaited, so a second call can't slip in between the check and the
    // lock.
    TalentReshapeService.busy = true;
    try {
      // The await is needed here: without it, the lock would be released while the video still
      // plays, and a rejection would bypass the catch.
      return await TalentReshapeService.reroll(memberId, slot);
    } catch (error) {
      console.warn('[TalentReshape] 广告重塑或结果生成失败', error);
      // The result is put into the state before it is committed, so it can exist even when an
      // error ends the reroll.
      return TalentReshapeRepository.getPending(memberId, slot)
        ? '重塑结果已保留，请重新打开天赋详情'
        : '重塑暂未完成，请稍后重试';
    } finally {
      TalentReshapeService.busy = false;
    }
  }

  private static async reroll(memberId: string, slot: number): Promise<string | null> {
    // Kept to be compared by reference after the video, as another save is another object.
    const save = getCurrentSave();
    // Neither lookup can fail, because the block check has passed and nothing was awaited since.
    const original = findAwakened(findPerson(memberId)!, slot)!;
    if (!TalentReshapeRepository.isUnlockedToday(memberId, slot)) {
      const { granted, reason } = await RewardedAdService.showRewardedAd('member_talent_reset');
      if (!granted) {
        return adOrGift(
          reason === 'cancelled' ? '广告未完整观看，本槽次数未扣除' : '广告暂不可用，本槽次数未扣除',
          '此刻无法重塑，本槽次数未扣除',
        );
      }
    }

    // The game may have changed during the video.
    if (getCurrentSave() !== save) return '存档已切换，本次未重塑天赋';
    // Looked up again, because the record found before the video may have been replaced or may
    // have fallen.
    const person = findPerson(memberId);
    const current = person && !isFallen(person) ? findAwakened(person, slot) : null;
    if (!person || current?.talent !== original.talent || current.grade !== original.grade) {
      return '成员或天赋状态已变化，本槽次数未扣除';
    }
    const isOpen =
      TalentReshapeRepository.getRemaining(memberId, slot) > 0 &&
      TalentReshapeRepository.getPendingSlot(memberId) === null;
    if (!isOpen) return '请重新查看本槽重塑状态';
    // Listed only now, since the person's other talents may have changed during the video.
    const candidates = listCandidates(person, slot);
    if (candidates.length === 0) return '已无合法重塑候选，本槽次数未扣除';

    const candidate = pickOne(Time.random, candidates)!;
    // The count goes up only here, so every refusal above leaves it alone. A first reroll takes
    // the remaining number from 10 to 9.
    TalentReshapeRepository.addResult(memberId, slot, {
      originalId: original.talent.id,
      candidateId: candidate.id,
      grade: original.grade,
    });
    return null;
  }

  /** Why the waiting new talent can't be taken, or null. */
  static getReplacementBlockReason(memberId: string, slot: number): string | null {
    const pending = TalentReshapeRepository.getPending(memberId, slot);
    const person = findPerson(memberId);
    if (!pending || !person) return '未找到待处理的重塑结果';
    if (isFallen(person)) return '成员已陨落，可保留原天赋或复生后再选择';
    const current = findAwakened(person, slot);
    // The exchange removes the old bonus by the pending talent and grade, so both must still match
    // what the slot holds.
    if (current?.talent.id !== pending.originalId || current.grade !== pending.grade) {
      return '原天赋已变化，请保留当前天赋';
    }
    if (!listCandidates(person, slot).some(talent => talent.id === pending.candidateId)) {
      return '新天赋与当前灵根或其他槽位不相容，请保留原天赋';
    }
    const isMember = DiscipleRepository.getById(memberId) !== null;
    // Equality is refused too: at age 500, a lifespan of 500 is not enough. Persons outside the
    // roster skip this check.
    if (isMember && replaceTalent(person, slot, pending).lifespan <= person.age) {
      return '替换后寿元不足，请先延寿或保留原天赋';
    }
    return null;
  }

  /** Resolves a pending result: the new talent replaces the old one or is discarded. */
  static async choose(memberId: string, slot: number, replace: boolean): Promise<string | null> {
    if (TalentReshapeService.busy) return '正在处理重塑，请稍候';
    const pending = TalentReshapeRepository.getPending(memberId, slot);
    if (!pending || !findPerson(memberId)) return '该重塑结果已经处理';
    // Discarding skips these checks, so a result that no longer fits can still be cleared away.
    const reason = replace ? TalentReshapeService.getReplacementBlockReason(memberId, slot) : null;
    if (reason) return reason;
    TalentReshapeService.busy = true;
    try {
      // A child that can't be changed leaves the pending result in place, so the player can choose
      // again.
      if (replace && !TalentReshapeService.takeCandidate(memberId, slot, pending)) {
        return '子嗣状态已变化，请重新打开';
      }
      TalentReshapeRepository.deletePending(memberId, slot);
      if (replace) DiscipleRepository.notifyRuntimeChanged(findPerson(memberId) ?? undefined);
      return null;
    } catch (error) {
      console.warn('[TalentReshape] 处理天赋选择失败', error);
      return '处理天赋选择时发生异常，请重新打开天赋详情';
    } finally {
      TalentReshapeService.busy = false;
    }
  }

  private static takeCandidate(memberId: string, slot: number, pending: PendingTalentReshape): boolean {
    const member = DiscipleRepository.getById(memberId);
    // Whoever is found but not on the roster is handled as a child of the sect, whose service
    // makes the exchange itself.
    if (!member) {
      return SectOffspringService.reshapeChildTalent(memberId, slot, pending.candidateId, pending.grade);
    }
    // Copies the result onto the live record to keep its identity. Nested objects such as the
    // talent list are replaced, so references to them taken earlier go stale.
    Object.assign(member, replaceTalent(member, slot, pending));
    return true;
  }
}
