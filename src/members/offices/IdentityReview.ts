/*
 * Ranks the disciples of each peak by score and works out who changes rank, without changing any
 * member. `prepareReview` is a generator in three stages: it takes a snapshot of the candidates,
 * sorts and ranks them peak by peak, and then compares the snapshot with the roster. Because the
 * game goes on between its steps, a result counts only if that comparison and the repository's
 * change revision both hold; otherwise it returns null and the caller has to start over. Sorting
 * and ranking work on the snapshot, so a change in mid-review cannot mix old and new values.
 */
import type { Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import {
  DISCIPLE_IDENTITY_NAMES,
  HOLY_SON_POSITION,
  type RegularDiscipleIdentity,
  type SectPeakId,
} from '../DiscipleTypes';
import { PEAK_IDS } from '../peaks';
import { calculateDiscipleCombatPower } from '../stats/CombatPowerService';
import { getEffectiveDiscipleSkill } from '../stats/DiscipleEffectiveStats';
import type { IdentityReviewChange } from './RegularIdentities';
import { holdsHolySonPosition, isLivingHolySon } from './SectOffices';

/** The scope of a review, captured when it begins. */
export interface IdentityReviewScope {
  roster: readonly DiscipleRecord[];
  /** Members who join later are not reviewed. */
  rosterLength: number;
  /** Members whose identity is set manually after this revision are not reviewed. */
  managementRevision: number;
}

/**
 * A snapshot of what the ranking depends on. `isUnchanged` later compares it with the live member,
 * so a new field that influences the result belongs in that check as well.
 */
export interface IdentityReviewCandidate {
  member: DiscipleRecord;
  peak: SectPeakId;
  /**
   * The stable roster index, which serves as the final tie-breaker: the smaller one wins.
   */
  rosterIndex: number;
  score: number;
  previousIdentity: RegularDiscipleIdentity;
  previousPosition: string | null;
  qualifiesForTrue: boolean;
}

interface RankedIdentity {
  identity: RegularDiscipleIdentity;
  holySon: boolean;
}

const TRUE_DISCIPLE_LOYALTY = 80;
/**
 * Shares of the candidates on one peak. The true places are part of the inner ones: 20 candidates
 * have 6 inner places, the first of which is also the true place.
 */
const INNER_PERCENT = 30;
const TRUE_PERCENT = 5;

const IDENTITY_RANKS: Readonly<Record<RegularDiscipleIdentity, number>> = {
  outer_disciple: 0,
  inner_disciple: 1,
  true_disciple: 2,
};
/**
 * Ranks above a true disciple, so gaining the seat counts as a promotion and losing it as a
 * demotion even when the identity stays the same.
 */
const HOLY_SON_RANK = 3;

/**
 * Describes in words what `getRankingScore` measures for each peak, so the two have to be changed
 * together.
 */
const RANKING_BASES: Readonly<Record<SectPeakId, string>> = {
  main: '外务',
  dan: '丹道、药道较高值',
  wu: '战力',
  qi: '炼器',
  fu: '符箓',
  zhen: '阵法',
};

export function getRankingBasis(peak: SectPeakId): string {
  return RANKING_BASES[peak];
}

/** The score by which the member's peak ranks its disciples. */
export function getRankingScore(member: DiscipleRecord): number {
  switch (member.peak) {
    case 'wu':
      return calculateDiscipleCombatPower(member);
    case 'dan':
      return Math.max(
        getEffectiveDiscipleSkill(member, 'dandao'),
        getEffectiveDiscipleSkill(member, 'yaodao'),
      );
    case 'qi':
      return getEffectiveDiscipleSkill(member, 'lianqi');
    case 'fu':
      return getEffectiveDiscipleSkill(member, 'fulu');
    case 'zhen':
      return getEffectiveDiscipleSkill(member, 'zhenfa');
    // The main peak has no case of its own and is ranked here.
    default:
      return getEffectiveDiscipleSkill(member, 'waiwu');
  }
}

/**
 * Excludes manually assigned members. The id must also resolve to this member, or the result would apply to another.
 */
export function isCandidate(member: DiscipleRecord, { managementRevision }: IdentityReviewScope): boolean {
  // The mode alone is not enough: a member whom the player sets manually and then returns to
  // automatic during the review has the mode `auto` again, but a newer revision, and stays
  // excluded.
  return (
    DiscipleRepository.canAssignRegularDiscipleIdentity(member) &&
    DiscipleRepository.getIdentityAssignmentMode(member) === 'auto' &&
    DiscipleRepository.getIdentityManagementRevision(member) <= managementRevision &&
    DiscipleRepository.getById(member.id) === member
  );
}

function isLoyalEnough({ loyalty }: DiscipleRecord): boolean {
  // A missing loyalty counts as 0 and so does not qualify.
  return (loyalty ?? 0) >= TRUE_DISCIPLE_LOYALTY;
}

function wasHolySon({ previousPosition }: IdentityReviewCandidate): boolean {
  return holdsHolySonPosition({ position: previousPosition });
}

/** Negative when the first ranks higher. */
export function compareCandidates(a: IdentityReviewCandidate, b: IdentityReviewCandidate): number {
  // A difference of 0 passes the decision on to the next line: score, then the holy son's seat,
  // then the former rank, then the roster index. Scores have to be finite, because NaN would count
  // as a tie here.
  return (
    b.score - a.score ||
    Number(wasHolySon(b)) - Number(wasHolySon(a)) ||
    IDENTITY_RANKS[b.previousIdentity] - IDENTITY_RANKS[a.previousIdentity] ||
    a.rosterIndex - b.rosterIndex
  );
}

/** A merge sort that yields after every element it places. */
export function* sortCandidates(
  candidates: readonly IdentityReviewCandidate[],
): Steps<IdentityReviewCandidate[]> {
  // Works on a copy, so the caller's array keeps its order.
  let source = [...candidates];
  // Each pass merges neighbouring sorted runs of `width` elements into runs twice as long. Five
  // elements take three passes, with widths 1, 2 and 4.
  for (let width = 1; width < source.length; width *= 2) {
    const sorted: IdentityReviewCandidate[] = [];
    for (let start = 0; start < source.length; start += 2 * width) {
      // Both limits are cut off at the end of the array, so the last run may be shorter or have no
      // partner.
      const middle = Math.min(start + width, source.length);
      const end = Math.min(start + 2 * width, source.length);
      let left = start;
      let right = middle;
      while (left < middle || right < end) {
        // Once the right run is used up, the left one must supply the rest. On a tie the left
        // element goes first, which keeps the sort stable.
        const takesLeft =
          right >= end || (left < middle && compareCandidates(source[left], source[right]) <= 0);
        sorted.push(source[takesLeft ? left++ : right++]);
        yield;
      }
    }
    source = sorted;
  }
  return source;
}

function getTitle({ identity, holySon }: RankedIdentity): string {
  return holySon ? HOLY_SON_POSITION : DISCIPLE_IDENTITY_NAMES[identity].replace('弟子', '');
}

function getRank({ identity, holySon }: RankedIdentity): number {
  return holySon ? HOLY_SON_RANK : IDENTITY_RANKS[identity];
}

function describeChange(
  candidate: IdentityReviewCandidate,
  after: RankedIdentity,
): IdentityReviewChange | null {
  const before = { identity: candidate.previousIdentity, holySon: wasHolySon(candidate) };
  // Both parts are compared, so a true disciple who merely gains or loses the seat is still
  // reported.
  if (after.identity === before.identity && after.holySon === before.holySon) return null;
  return {
    memberId: candidate.member.id,
    memberName: candidate.member.name,
    peak: candidate.peak,
    ...after,
    promoted: getRank(after) > getRank(before),
    titles: [getTitle(before), getTitle(after)],
  };
}

function getPlaces(count: number, percent: number): number {
  // Rounds down but grants at least one place, so that a small peak also has a true disciple: 5%
  // of 19 is 0.95 and still gives 1.
  return Math.max(1, Math.floor((percent * count) / 100));
}

function* rankPeak(
  group: readonly IdentityReviewCandidate[],
  isHolySonSeatKept: boolean,
): Steps<IdentityReviewChange[]> {
  // Passes the yields of the sort on to the caller, so sorting is spread over frames too.
  const ranked = yield* sortCandidates(group);
  const innerPlaces = getPlaces(ranked.length, INNER_PERCENT);
  const truePlaces = getPlaces(ranked.length, TRUE_PERCENT);
  const changes: IdentityReviewChange[] = [];
  for (const [place, candidate] of ranked.entries()) {
    let identity: RegularDiscipleIdentity = 'outer_disciple';
    // A candidate in a true place who lacks loyalty falls through to an inner place, and the true
    // place stays empty instead of moving to the next in line.
    if (place < truePlaces && candidate.qualifiesForTrue) identity = 'true_disciple';
    else if (place < innerPlaces) identity = 'inner_disciple';
    // The seat goes to the first place or to nobody. If the first lacks loyalty, a true disciple
    // in second place does not get it.
    const holySon = !isHolySonSeatKept && place === 0 && identity === 'true_disciple';
    const change = describeChange(candidate, { identity, holySon });
    if (change) changes.push(change);
    yield;
  }
  return changes;
}

function isUnchanged({
  member,
  peak,
  previousIdentity,
  previousPosition,
  qualifiesForTrue,
}: IdentityReviewCandidate): boolean {
  // Loyalty is compared by its effect, not its value: a drop from 95 to 85 changes nothing in the
  // ranking, one from 80 to 79 does.
  return (
    member.peak === peak &&
    member.identity === previousIdentity &&
    member.position === previousPosition &&
    isLoyalEnough(member) === qualifiesForTrue
  );
}

/**
 * Ranks the disciples of every peak and returns the changes; null when the roster changed meanwhile. It yields after
 * every small step, so that it can be spread over frames.
 */
export function* prepareReview(scope: IdentityReviewScope): Steps<IdentityReviewChange[] | null> {
  const { roster, rosterLength } = scope;
  // Read in the generator's first step, before any member is looked at, so that the check at the
  // end covers the whole run.
  const changeRevision = DiscipleRepository.getChangeRevision();
  const candidates = new Map<DiscipleRecord, IdentityReviewCandidate>();
  const keptHolySonSeats = new Set<SectPeakId>();

  for (const member of DiscipleRepository.iterateNonFallenRoster(roster, rosterLength)) {
    const rosterIndex = DiscipleRepository.getStableIndexOf(member);
    if (isCandidate(member, scope) && rosterIndex !== null) {
      // Scores that are negative or not finite are stored as 0 below, since the comparison relies
      // on proper numbers.
      const score = getRankingScore(member);
      candidates.set(member, {
        member,
        peak: member.peak,
        rosterIndex,
        score: Number.isFinite(score) ? Math.max(0, score) : 0,
        previousIdentity: member.identity as RegularDiscipleIdentity,
        previousPosition: member.position,
        qualifiesForTrue: isLoyalEnough(member),
      });
    } else if (isLivingHolySon(member)) {
      // Someone outside the review, such as a holy son named by the player, keeps the seat. A holy
      // son who is a candidate doesn't reserve it and has to come first again.
      keptHolySonSeats.add(member.peak);
    }
    yield;
  }

  const changes: IdentityReviewChange[] = [];
  for (const peak of PEAK_IDS) {
    // Groups by the peak in the snapshot. A member who has moved since then is caught by the check
    // below.
    const group = [...candidates.values()].filter(candidate => candidate.peak === peak);
    changes.push(...(yield* rankPeak(group, keptHolySonSeats.has(peak))));
  }

  for (const member of DiscipleRepository.iterateNonFallenRoster(roster, rosterLength)) {
    const candidate = candidates.get(member);
    // Catches members who have become candidates or stopped being candidates since the first pass,
    // for example because the player set their identity.
    if (isCandidate(member, scope) !== (candidate !== undefined)) return null;
    if (candidate && !isUnchanged(candidate)) return null;
    yield;
  }
  // Covers changes that the comparison above doesn't look at, as far as the repository has counted
  // them.
  return changeRevision === DiscipleRepository.getChangeRevision() ? changes : null;
}
