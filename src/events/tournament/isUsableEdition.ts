import { isIndex, isText } from '../../base/fields';
import { isGrade } from '../../base/Grade';
import { each, listOf, numbers, oneOf, optional, shape, texts } from '../../base/shapes';
import { DISCIPLE_SKILL_LIST } from '../../members/DiscipleTypes';
import { isUsableTimeline } from '../../world/terrain/WorldTravelRules';
import type {
  KunlunCompetition,
  KunlunEdition,
  KunlunJourney,
  KunlunMatch,
  KunlunMemberReward,
  KunlunMemberSnapshot,
  KunlunPlaybackCursor,
  KunlunRewardGrant,
  KunlunRewardRecord,
  KunlunRound,
  KunlunTeam,
} from './KunlunEdition';

const isJourney = shape<KunlunJourney>(
  numbers('arrivalAtMonth', 'fromX', 'fromY', 'toX', 'toY'),
  each(isUsableTimeline, 'timeline'),
);
const areMembers = listOf(
  shape<KunlunMemberSnapshot>(texts('id', 'name', 'identity', 'realm'), numbers('score', 'age')),
);
const isRound = shape<KunlunRound>(
  numbers('slot', 'leftValue', 'rightValue'),
  texts('leftQuality', 'rightQuality', 'winner'),
  each(listOf(isText), 'lines'),
);
const isMatch = shape<KunlunMatch>(
  texts('id', 'leftId', 'winnerId'),
  numbers('stage', 'leftWins', 'rightWins'),
  each(listOf(isRound), 'rounds'),
);
const isCompetition = shape<KunlunCompetition>(
  each(listOf(shape<KunlunTeam>(texts('id', 'name'), each(areMembers, 'members'))), 'teams'),
  each(listOf(isMatch), 'matches'),
  each(listOf(isText), 'qualifyingOrder', 'playerMatchIds'),
  each(shape<KunlunPlaybackCursor>(each(isIndex, 'match', 'round', 'line')), 'cursor'),
  numbers('placement'),
  texts('championId'),
);
const isMemberReward = shape<KunlunMemberReward>(
  texts('memberId', 'name'),
  numbers('rolledGain', 'actualGain', 'before', 'after'),
);
const isGrant = shape<KunlunRewardGrant>(
  texts('kind', 'id', 'name'),
  each(isGrade, 'grade'),
  numbers('count'),
);
const isReward = shape<KunlunRewardRecord>(
  each(oneOf(...DISCIPLE_SKILL_LIST), 'skill'),
  each(listOf(isMemberReward), 'members'),
  each(listOf(isGrant), 'grants'),
);

/** Tests what `normalizeEdition` can't repair. The calendar replaces an unusable edition by the next one. */
export const isUsableEdition = shape<KunlunEdition>(
  optional(each(listOf(isIndex), 'rosterIndices')),
  optional(texts('cancelledReason', 'organizerForceId', 'envoyName')),
  optional(numbers('invitationDeliveredAtMonth', 'registeredAtMonth', 'departedAtMonth', 'arrivedAtMonth')),
  optional(numbers('divisionLevel', 'returnStartedAtMonth', 'returnedAtMonth')),
  optional(each(isJourney, 'journey', 'returnJourney')),
  optional(each(areMembers, 'representatives')),
  optional(each(isCompetition, 'competition')),
  optional(each(isReward, 'rewards')),
);
