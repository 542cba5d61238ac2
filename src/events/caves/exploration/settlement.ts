/*
 * Pays out a finished exploration: spirit stones according to the team's standing among the
 * parties that arrived, and a chance of a bonus scripture raised by exploration skill and one
 * talisman. `settleExploration` writes each figure to the cave first, then pays, and finally
 * builds the log entry and messages from the cave. A flag on the cave makes a second call do
 * nothing.
 */
import { formatNumber } from '../../../base/formatNumber';
import { roundTo } from '../../../base/rounding';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { listCaveSettlementArgs } from '../../../core/log/caveSettlementArgs';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../core/save/currentSave';
import {
  getDiscipleExploration,
  getEquippedExplorationTalisman,
} from '../../../expansion/conquest/WorldExplorationRules';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { listAttachedMembers } from '../../../tasks/dispatch/team';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import type { CaveIncident } from '../CaveIncident';
import {
  getBonusChancePercent,
  getTalismanBonus,
  isBonusFound,
  listRewardScriptures,
  pickBonusReward,
  resolveStanding,
} from '../CaveRewardRules';
import { listArrivedExpeditions } from '../caveRecords';

/** Uses up the team's best exploration talisman and returns its bonus, or 0 without one. */
function useTalisman(cave: CaveIncident, members: readonly DiscipleRecord[]): number {
  const [best] = members
    .flatMap(member => {
      // Members without an exploration talisman contribute an empty array and so drop out of the
      // comparison.
      const talisman = getEquippedExplorationTalisman(member);
      return talisman
        ? { ...talisman, member, bonus: getTalismanBonus(talisman.definition, cave.grade) }
        : [];
    })
    .sort((a, b) => b.bonus - a.bonus);
  // With nothing equipped, the cave's talisman name stays unset.
  if (!best) return 0;
  // Emptying the slot is what consumes the talisman; the other members keep theirs.
  best.member.equippedTalismanProductIds[best.slotIndex] = null;
  cave.explorationTalismanUsedName = best.definition.productName;
  return best.bonus;
}

function grantBonusScripture(cave: CaveIncident): void {
  const scriptures = listRewardScriptures(getCurrentSave()?.setup?.pursuit);
  const bonus = pickBonusReward(scriptures, cave, id => ScriptureRepository.has(id));
  // Having no scripture to give is a valid result: the bonus fields stay unset, and the texts then
  // leave out the bonus.
  if (!bonus) return;
  cave.explorationBonusScriptureId = bonus.id;
  cave.explorationBonusScriptureName = bonus.name;
  cave.explorationBonusScriptureGrade = bonus.grade;
  ScriptureRepository.addCopies([{ id: bonus.id, quantity: 1 }]);
}

/** Pays a finished exploration, once. */
export function settleExploration(cave: CaveIncident, task: ActiveTaskEntry): void {
  if (cave.explorationSettlementGranted) return;
  const members = listAttachedMembers(task);
  // Parties that came too late don't count towards the standing, just as they can't contest the
  // main reward.
  const rivalPowers = listArrivedExpeditions(cave).map(({ power }) => power);
  const { rank, partyCount, multiplier, lingShi } = resolveStanding(
    cave.grade,
    sumPower(members),
    rivalPowers,
  );
  // The best single explorer sets the score, not the sum. The leading 0 gives an empty team a
  // score of 0 instead of negative infinity.
  const score = Math.max(0, ...members.map(getDiscipleExploration));
  // Computing the chance also uses up the talisman, so this line must stay behind the check at the
  // top and run once.
  const chance = getBonusChancePercent(cave.grade, score, useTalisman(cave, members));
  cave.explorationSettlementGranted = true;
  cave.explorationLingShiReward = lingShi;
  cave.explorationStrengthRank = rank;
  cave.explorationParticipantCount = partyCount;
  // Rounded for the record, so 1.2345 is kept as 1.23; the stones paid come straight from
  // `resolveStanding`.
  cave.explorationStrengthMultiplier = roundTo(multiplier, 2);
  cave.explorationScore = score;
  cave.explorationBonusChancePercent = chance;
  EconomyRepository.addLingShi(lingShi);
  if (isBonusFound(cave.id, task.id, chance)) grantBonusScripture(cave);

  const stones = `灵石×${formatNumber(lingShi)}`;
  // Read after the draw, because `grantBonusScripture` is what fills in the name.
  const bonus = cave.explorationBonusScriptureName;
  RecordRepository.addRecent('affair', 'world_cave_exploration_settled', listCaveSettlementArgs(cave));
  // Extends the summary about the main reward instead of replacing it, so `finishExploration` has
  // to set that one before it settles.
  cave.summary = `${cave.summary ?? '本宗'}完成余下探索，获得${stones}${bonus ? `，另发现《${bonus}》` : ''}。`;
  ToastCenter.show(`洞府结算：${stones}${bonus ? `，另获《${bonus}》` : ''}`, true);
}
