/*
 * Moves the records of a loaded training section from the member ids they were saved under to the
 * ids those members have now. Journeys go first, because they carry the best evidence of who is
 * who, and each match is remembered for progress, queue and cooldowns, which may hold little more
 * than an old id. Journeys and progress that fit no member are set aside in the unresolved fields
 * and tried again at the next load. The state is changed in place.
 */
import { groupBy } from '../../../base/groupBy';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { isDeparted, isFallen } from '../../../members/membership';
import { bringHome, rosterIndexOf, sendOut } from '../../../members/whereabouts';
import type { TrainingJourney } from '../TrainingJourney';
import type { TrainingProgress, TrainingState } from '../TrainingSection';
import { MemberMatcher } from './MemberMatcher';
import { repairJourney } from './repairTrainingState';

type Counts = Partial<Record<string, number>>;

export function createProgress(rosterIndex: number | undefined): TrainingProgress {
  return { rosterIndex, gained: {}, rareGained: {}, fractions: {}, repetitions: {}, insightUntilMonth: 0 };
}

/**
 * Takes the maximum of each key, not the sum, because both sides may count the same gains: { a: 3
 * } with { a: 5, b: 1 } becomes { a: 5, b: 1 }. Repeating the merge changes nothing.
 */
function keepLarger(target: Counts, source: Counts): void {
  for (const [key, count = 0] of Object.entries(source)) target[key] = Math.max(target[key] ?? 0, count);
}

/**
 * Finds the traveller's own rows in a saved fight by old id or roster index and leaves other
 * combatants alone. It has to run while the journey still holds the old id.
 */
function rebindFight({ combat, memberId: oldId }: TrainingJourney, member: DiscipleRecord): void {
  const rosterIndex = rosterIndexOf(member);
  const defeats = combat?.runtime?.defeatHistory?.filter(({ side }) => side === 'player') ?? [];
  for (const row of [...(combat?.runtime?.playerCombatants ?? []), ...defeats]) {
    if (row.combatantId !== oldId && row.rosterIndex !== rosterIndex) continue;
    row.combatantId = member.id;
    row.rosterIndex = rosterIndex;
  }
}

function findTraveller(journey: TrainingJourney, matcher: MemberMatcher): DiscipleRecord | null {
  const member = journey.abandoned ? null : matcher.find(journey.memberId, journey.rosterIndex, journey.id);
  // A member without a task is accepted, whereas one who is busy with another task, or has left,
  // is not.
  return member && !isDeparted(member) && (member.currentTask ?? journey.id) === journey.id ? member : null;
}

function rebindJourneys(state: TrainingState, matcher: MemberMatcher, month: number): void {
  // Active journeys come last, so that for an id present in both lists the Map keeps the active
  // copy.
  const saved = [...Object.values(state.unresolvedActive ?? {}), ...Object.values(state.active)];
  const journeys = new Map(saved.map(journey => [journey.id, journey]));
  const unresolved: TrainingJourney[] = [];
  state.active = {};
  // Journeys without a member are grouped under null and end up unresolved together.
  for (const [member, claims] of groupBy(journeys.values(), journey => findTraveller(journey, matcher))) {
    // When two journeys claim one member, neither is preferred and both are set aside.
    if (!member || claims.length > 1) {
      unresolved.push(...claims);
      continue;
    }
    const [journey] = claims;
    // The old id is about to be overwritten, so it is remembered now for the later passes.
    matcher.remember(journey.memberId, member);
    rebindFight(journey, member);
    journey.memberId = member.id;
    journey.rosterIndex = rosterIndexOf(member);
    repairJourney(journey, month);
    state.active[member.id] = journey;
    // A fallen member's journey stays active, but the member isn't marked as away again.
    if (!isFallen(member)) sendOut(member, journey.id, journey.currentActivity || '外出历练');
  }
  if (unresolved.length === 0) delete state.unresolvedActive;
  else state.unresolvedActive = Object.fromEntries(unresolved.map(journey => [journey.id, journey]));
}

/** An unresolved journey never advances and can't be recalled, so its member would be away for ever. */
function releaseStrandedMembers({ unresolvedActive = {} }: TrainingState): void {
  for (const member of DiscipleRepository.listLiving()) {
    const journey = unresolvedActive[member.currentTask ?? ''];
    if (!journey) continue;
    // The mark stays on the journey, so findTraveller won't give it back to the member at a later
    // load.
    journey.abandoned = true;
    bringHome([member], { location: '宗门', cultivates: true, isUnattended: true, isSilent: true });
  }
}

function mergeProgress(target: TrainingProgress, source: TrainingProgress): void {
  for (const key of ['gained', 'rareGained', 'fractions', 'repetitions'] as const) {
    keepLarger(target[key], source[key]);
  }
  target.insightUntilMonth = Math.max(target.insightUntilMonth, source.insightUntilMonth);
  // The report that ended later is kept. The -1 lets a report that ended in month 0 replace a
  // missing one.
  if (source.report && source.report.endedAtMonth > (target.report?.endedAtMonth ?? -1)) {
    target.report = source.report;
  }
}

function rebindProgress(state: TrainingState, matcher: MemberMatcher): void {
  const saved = [...Object.entries(state.unresolvedMembers ?? {}), ...Object.entries(state.members)];
  const unresolved: Record<string, TrainingProgress> = {};
  state.members = {};
  for (const [oldId, progress] of saved) {
    // Progress without its own index can still be matched by the index in its last report.
    const member = matcher.find(oldId, progress.rosterIndex ?? progress.report?.rosterIndex);
    if (!member) {
      unresolved[oldId] = progress;
      continue;
    }
    matcher.remember(oldId, member);
    const rosterIndex = rosterIndexOf(member);
    progress.rosterIndex = rosterIndex;
    if (progress.report) Object.assign(progress.report, { memberId: member.id, rosterIndex });
    // Two saved entries can lead to the same member, for example an unresolved one and a newer
    // one, and are then merged.
    if (state.members[member.id]) mergeProgress(state.members[member.id], progress);
    else state.members[member.id] = progress;
  }
  if (Object.keys(unresolved).length === 0) delete state.unresolvedMembers;
  else state.unresolvedMembers = unresolved;

  // A lifetime total is never less than what the running journey has brought.
  for (const journey of Object.values(state.active)) {
    const progress = (state.members[journey.memberId] ??= createProgress(journey.rosterIndex));
    // Inferred gains are only a copy of the journey's overall gains, so they don't raise the
    // separate total of normal ones.
    if (!journey.normalGainsInferred) keepLarger(progress.gained, journey.normalGains);
    keepLarger(progress.rareGained, journey.rareGains);
  }
}

/**
 * The two arrays belong together by position, so both are written at the same index. An id without
 * a match keeps its place, which leaves the cursor valid.
 */
function rebindQueue({ dispatchQueue: queue }: TrainingState, matcher: MemberMatcher): void {
  if (!queue) return;
  for (const [position, oldId] of queue.memberIds.entries()) {
    const member = matcher.find(oldId, queue.rosterIndices[position]);
    if (!member) continue;
    queue.memberIds[position] = member.id;
    queue.rosterIndices[position] = rosterIndexOf(member);
  }
}

function rebindCooldowns(state: TrainingState, matcher: MemberMatcher): void {
  const saved = Object.entries(state.relationCooldowns);
  state.relationCooldowns = {};
  for (const [key, month] of saved) {
    // A key is a member id, a colon and a rest that is kept: 'disciple_ab_3:x' becomes
    // 'disciple_ab_7:x' if that member now has the id disciple_ab_7. Keys without a match stay as
    // they are.
    const colon = key.indexOf(':');
    const member = colon > 0 ? matcher.find(key.slice(0, colon)) : null;
    // Two old keys can become the same new one, and the later month then stands.
    keepLarger(state.relationCooldowns, { [member ? member.id + key.slice(colon) : key]: month });
  }
}

/** Files every record of a loaded section under the id that its member has now. */
export function rebindSavedMembers(state: TrainingState, month: number): void {
  // One matcher serves every pass, so ids remembered from journeys help the others. Releasing
  // members needs the unresolved list from rebindJourneys, and rebindProgress needs the rebound
  // active journeys.
  const matcher = new MemberMatcher(DiscipleRepository.listAll());
  rebindJourneys(state, matcher, month);
  releaseStrandedMembers(state);
  rebindProgress(state, matcher);
  rebindQueue(state, matcher);
  rebindCooldowns(state, matcher);
}
