/*
 * Candidates at the gate are recruited or replaced as long as the sect has room beyond a small
 * reserve, and the settings for automatic recruitment change now and then.
 */
import { pickOne, rollBetween } from '../../src/base/random';
import { DISCIPLE_SKILL_LIST } from '../../src/members/DiscipleTypes';
import {
  compareCandidates,
  createInitialShanmenAutoRecruitSettings,
  SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES,
} from '../../src/sect/gate/AutoRecruitRules';
import { ShanmenRepository } from '../../src/sect/gate/ShanmenRepository';
import type { Move, Random } from './Move';

/** Places that the player leaves for the members' children. */
const SPARE_PLACES = 2;

/**
 * With a capacity of 20, 17 reserved places still allow a recruit, which leaves 2 free; 18 don't.
 */
function hasRoomToSpare(): boolean {
  return ShanmenRepository.getReservedCapacityCount() + SPARE_PLACES < ShanmenRepository.getCapacity();
}

/** On about one time in three, then for the better roots and sometimes for one skill. */
function changeAutoRecruit(random: Random): boolean {
  // Starting from fresh settings keeps a skill minimum of an earlier change from piling up with
  // the new one.
  const settings = createInitialShanmenAutoRecruitSettings();
  settings.enabled = random() < 1 / 3;
  // The slice drops grades from the front of the list, at least the first.
  settings.spiritRootGrades = SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES.slice(rollBetween(random, 1, 3));
  if (random() < 0.5) settings.skillMinimums[pickOne(random, DISCIPLE_SKILL_LIST)!] = 60;
  ShanmenRepository.setAutoRecruitSettings(settings);
  return true;
}

export const GATE_MOVES: readonly Move[] = [
  {
    name: 'recruit the best candidate',
    timesPerYear: 1.5,
    play: () => {
      // With no candidates, best is undefined and the move ends in null.
      const [best] = ShanmenRepository.getCandidates().sort(compareCandidates);
      return best && hasRoomToSpare() ? ShanmenRepository.recruit(best.id).ok : null;
    },
  },
  {
    name: 'refresh the candidates',
    timesPerYear: 1,
    play: () => {
      // New candidates are of no use while none could be recruited.
      if (!hasRoomToSpare()) return null;
      // As after a rewarded ad.
      if (ShanmenRepository.getManualRefreshesRemaining() === 0) ShanmenRepository.grantManualRefreshes();
      return ShanmenRepository.replaceBatchUsingManualRefresh().ok;
    },
  },
  { name: 'change automatic recruitment', timesPerYear: 0.2, play: changeAutoRecruit },
];
