import { pickOne, rollBetween } from '../../../src/base/random';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { DISCIPLE_SKILL_LIST, FIRST_MAJOR_REALM } from '../../../src/members/DiscipleTypes';
import { SectMemberManagementService as Management } from '../../../src/members/SectMemberManagementService';
import {
  createInitialShanmenAutoRecruitSettings,
  SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES,
} from '../../../src/sect/gate/AutoRecruitRules';
import { ShanmenRepository } from '../../../src/sect/gate/ShanmenRepository';
import { findBest, type Move, type Outcome, type Random } from '../Move';

/** Places that the player leaves for the members' children. */
const SPARE_PLACES = 2;
/** A member makes way for a candidate who can rise this many realms higher. */
const CEILING_GAIN = 9;

function hasRoomToSpare(): boolean {
  return ShanmenRepository.getReservedCapacityCount() + SPARE_PLACES < ShanmenRepository.getCapacity();
}

const getCeiling = ({ realmCeiling }: DiscipleRecord) => realmCeiling;

const hasLittleToLose = ({ realm, realmCeiling }: DiscipleRecord) =>
  realm < FIRST_MAJOR_REALM || realm >= realmCeiling;

/** A member's power grows exponentially with the realm, so a full sect trades low ceilings for high ones. */
function recruitBest(): Outcome {
  const best = findBest(ShanmenRepository.getCandidates(), getCeiling);
  if (!best) return null;
  if (!hasRoomToSpare()) {
    const outclassed = DiscipleRepository.listLiving().filter(
      member =>
        hasLittleToLose(member) &&
        getCeiling(member) + CEILING_GAIN <= getCeiling(best) &&
        !Management.getExpelBlockReason(member.id),
    );
    const weakest = findBest(outclassed, member => -getCeiling(member));
    if (!weakest) return null;
    Management.expelDisciple(weakest.id);
  }
  return ShanmenRepository.recruit(best.id).ok;
}

/** On about one time in three, then for the better roots and sometimes for one skill. */
function changeAutoRecruit(random: Random): boolean {
  const settings = createInitialShanmenAutoRecruitSettings();
  settings.enabled = random() < 1 / 3;
  settings.spiritRootGrades = SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES.slice(rollBetween(random, 2, 3));
  if (random() < 0.5) settings.skillMinimums[pickOne(random, DISCIPLE_SKILL_LIST)!] = 60;
  ShanmenRepository.setAutoRecruitSettings(settings);
  return true;
}

export const GATE_MOVES: readonly Move[] = [
  {
    name: 'recruit the best candidate',
    timesPerYear: 12,
    play: recruitBest,
  },
  {
    name: 'refresh the candidates',
    timesPerYear: 6,
    play: () => {
      // As after a rewarded ad.
      if (ShanmenRepository.getManualRefreshesRemaining() === 0) ShanmenRepository.grantManualRefreshes();
      return ShanmenRepository.replaceBatchUsingManualRefresh().ok;
    },
  },
  { name: 'change automatic recruitment', timesPerYear: 0.2, play: changeAutoRecruit },
];
