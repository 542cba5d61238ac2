import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getArrayPlateDefinition } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../../core/log/RecordRepository';
import type { GameSave } from '../../../core/save/GameSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import type { DiscipleSkill } from '../../../members/DiscipleTypes';
import { isFallen } from '../../../members/membership';
import { capCultivationAttribute } from '../../../members/stats/DiscipleAttributeRules';
import { receiveGoods } from '../../trade/tradeGoods';
import { kunlunPlacementName } from '../competition/bracket';
import type { KunlunEdition, KunlunMemberReward, KunlunRewardGrant } from '../KunlunEdition';
import { areRewardsSettled, isInvitation, isPlaybackFinished, type KunlunInvitation } from '../KunlunRules';
import { KUNLUN_PLAYER_ID, KUNLUN_THEMES } from '../KunlunTable';
import { findRepresentative } from '../representatives';
import { commit, getSession } from '../session';
import { decideKunlunRewards } from './KunlunRewardRules';

export const SKILL_CAP_REASON = '达到专长上限';

function isKnown({ kind, id }: KunlunRewardGrant): boolean {
  if (kind === 'scripture') return getScriptureDefinition(id) !== null;
  if (kind === 'equipment' && !getWeaponQipuByProductId(id)) return false;
  if (kind === 'array_plate' && !getArrayPlateDefinition(id)) return false;
  return getItemDefinition(id) !== null;
}

function grantSkill(reward: KunlunMemberReward, member: DiscipleRecord | null, skill: DiscipleSkill): void {
  reward.granted = true;
  if (!member || isFallen(member)) {
    reward.reason = member ? '已陨落，未发放' : '已离宗，未发放';
    return;
  }
  reward.before = capCultivationAttribute(member.skills[skill]);
  reward.after = capCultivationAttribute(reward.before + reward.rolledGain);
  reward.actualGain = reward.after - reward.before;
  if (reward.actualGain < reward.rolledGain) reward.reason = SKILL_CAP_REASON;
  member.skills[skill] = reward.after;
  DiscipleRepository.notifyRuntimeChanged(member);
}

/** Counts each grant before making it: an interruption may lose one, but never repeats one. */
function grantGoods(grant: KunlunRewardGrant): void {
  const { kind, id, count } = grant;
  grant.grantedCount ??= 0;
  while (grant.grantedCount < count) {
    const quantity: number = kind === 'item' || kind === 'scripture' ? count - grant.grantedCount : 1;
    grant.grantedCount += quantity;
    if (kind === 'scripture') ScriptureRepository.addCopies([{ id, quantity }]);
    else receiveGoods({ itemId: id, quantity });
  }
  grant.granted = true;
}

/** Resumes the stored record of an interrupted settlement. */
function settleKunlunRewards(save: GameSave, state: KunlunInvitation): void {
  const { placement, teams } = state.competition!;
  const rewards =
    state.rewards ??
    decideKunlunRewards({
      seed: save.setup?.seed ?? 0,
      edition: state.edition,
      theme: state.kind,
      divisionLevel: state.divisionLevel ?? save.sect.level,
      placement,
      team: teams.find(({ id }) => id === KUNLUN_PLAYER_ID)?.members ?? [],
      ownsScripture: ScriptureRepository.has,
    });
  if (!rewards.grants.every(isKnown)) throw new Error('奖励清单中的物品已失效');
  state.rewards = rewards;
  DiscipleRepository.deferRuntimeNotifications(() => {
    for (const reward of rewards.members) {
      if (!reward.granted) grantSkill(reward, findRepresentative(state, reward.memberId), rewards.skill);
    }
    for (const grant of rewards.grants) if (!grant.granted) grantGoods(grant);
    rewards.settledAtMonth = GameTimeService.totalMonths;
  });
  if (placement === 0) return;
  RecordRepository.addMajor('force', 'kunlun_tournament_ended', [
    state.edition,
    KUNLUN_THEMES[state.kind].name,
    kunlunPlacementName(placement),
  ]);
}

/** Returns whether this call settled the rewards. After a failure nothing is tried until the error is cleared. */
export function settleRewards(save: GameSave, state: KunlunEdition): boolean {
  const session = getSession();
  if (session.isSettling || session.rewardError) return false;
  if (!isInvitation(state) || !isPlaybackFinished(state) || areRewardsSettled(state)) return false;
  session.isSettling = true;
  try {
    settleKunlunRewards(save, state);
    return true;
  } catch (error) {
    session.rewardError = '奖励尚未全部发放，请点击重试';
    console.warn('[KunlunTournament] 奖励结算失败', error);
    commit('请手动保存已结算的奖励进度');
    return false;
  } finally {
    DiscipleRepository.flushDeferredRuntimeNotifications();
    session.isSettling = false;
  }
}
