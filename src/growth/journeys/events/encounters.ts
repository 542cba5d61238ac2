/*
 * Handles what a traveller can run into in a cell: a member of the force that owns it, or a wild
 * group where no force does. `tryEncounter` picks a peer, checks the cooldowns, rolls for a
 * meeting and changes the sect's favor; an unfriendly meeting may go on to a conflict, which ends
 * in the peer backing down, an escape or a fight. Fights are only begun here, and their turns are
 * played by `advanceFight`. The rolls of a force meeting all draw from one generator, so adding,
 * removing or reordering a draw changes the later results for the same seed.
 */
import { pickOne } from '../../../base/random';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import { ForceRelationService } from '../../../diplomacy/ForceRelationService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { resolveDiscipleCurrentHp } from '../../../members/DiscipleTypes';
import { isFit } from '../../../members/membership';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import { deriveFinalCombatStats } from '../../../members/stats/FinalCombatStatsService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { type LogDetails, TrainingRepository } from '../TrainingRepository';
import { getSectLevel, type Traveller } from '../travel/JourneyLand';
import { returnHome } from '../travel/legs';
import {
  FRIENDLY_FLAVORS,
  FRIENDLY_SHARES,
  getConflictChance,
  getEncounterChance,
  getEscapeChance,
  UNFRIENDLY_FLAVORS,
} from './EncounterRules';
import { beginFight } from './fights';
import { getAttribute } from './journeyGrowth';
import { publishEncounter } from './publishEncounter';

/**
 * The first limit holds for one member with one force, the second for a force with all members.
 * Both must have run out.
 */
const MEMBER_COOLDOWN_MONTHS = 12;
const FORCE_COOLDOWN_MONTHS = 6;
/** How many realm steps of difference chance can outweigh in the choice of a peer. */
const PEER_REALM_SPREAD = 12;

/** Enemy power, as a multiple of the member's, that decides what happens. */
const POWER_RATIOS = { peerBacksDown: 0.6, peerIsTooStrong: 1.25, wildIsTooStrong: 0.85 } as const;
/** Below this share of full health a traveller avoids fights. */
const FIT_HEALTH_RATIO = 0.8;

/** A meeting with a member of the force that owns the cell. */
interface Meeting {
  readonly cell: WorldCell;
  readonly force: ForceDefinition;
  readonly peer: DiscipleRecord;
  readonly random: () => number;
}

const describeMeeting = ({ cell, force, peer }: Meeting): LogDetails => ({
  cellId: cell.id,
  personId: peer.id,
  forceId: force.id,
});

function isWeakened(member: DiscipleRecord): boolean {
  const { hp } = deriveFinalCombatStats(member);
  // With a maximum of 500, a member at 399 is weakened and one at 400 is not.
  return resolveDiscipleCurrentHp(member, hp) < FIT_HEALTH_RATIO * hp;
}

/** Prefers peers of about the member's realm. */
function pickPeer({ member, land }: Traveller, cell: WorldCell, random: () => number): DiscipleRecord | null {
  let best: DiscipleRecord | null = null;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (const peer of land.listPeers(cell)) {
    // A peer of the same realm scores from 0 up to 12, one 6 steps away from -6 up to 6. At 12
    // steps or more the score stays below 0, so such a peer can't win against an equal one. Each
    // peer costs one draw.
    const score = PEER_REALM_SPREAD * random() - Math.abs(peer.realm - member.realm);
    if (score <= bestScore) continue;
    best = peer;
    bestScore = score;
  }
  return best;
}

function beginForceConflict(traveller: Traveller, meeting: Meeting): void {
  const { journey, member, land } = traveller;
  const { cell, force, peer, random } = meeting;
  const publish = (title: string, text: string) =>
    publishEncounter(traveller, title, text, describeMeeting(meeting));
  const ownPower = calculateDiscipleCombatPower(member);
  const peerPower = calculateDiscipleCombatPower(peer);
  // For a member with power 1000, a peer below 600 backs down and one above 1250 makes the member
  // try to escape. In between they fight, unless the member is weakened.
  if (peerPower < POWER_RATIOS.peerBacksDown * ownPower) {
    publish('震慑退让', `${peer.name}见实力悬殊，停止争执并退让。`);
    return;
  }
  const triesToEscape = peerPower > POWER_RATIOS.peerIsTooStrong * ownPower || isWeakened(member);
  // The draw is made only if the member tries to escape. A failed attempt leads on to the fight.
  if (triesToEscape && random() < getEscapeChance(ownPower, peerPower, getAttribute(member, 'waiwu'))) {
    publish('避让脱身', `判断与${peer.name}交战风险过高，及时避让离开。`);
    returnHome(traveller, 'escaped_conflict');
    return;
  }
  // The peer's location has to be saved here, before it is overwritten below, because
  // `releaseCombat` puts it back from this value.
  beginFight(journey, cell, [peer], {
    groupId: `training-force:${journey.id}:${peer.id}`,
    forceId: force.id,
    memberId: peer.id,
    previousLocation: peer.location,
  });
  peer.location = land.getName(cell);
  publish('冲突交战', `与${force.name}的${peer.name}争执升级，双方开始真实交战。`);
}

function resolveRelation(traveller: Traveller, meeting: Meeting): void {
  const { force, peer, random } = meeting;
  const isFriendly = random() < FRIENDLY_SHARES[force.alignment];
  const magnitude = ForceRelationService.rollEncounterFavorMagnitude(random);
  const oldFavor = ForceRelationService.getPlayerFavor(force.id);
  const favor = ForceRelationService.changePlayerFavor(force.id, isFriendly ? magnitude : -magnitude);
  // Taken from the favor that the service returns, so the text shows the real change even where it
  // differs from the rolled amount.
  const delta = favor - oldFavor;
  if (!isFriendly) ForceKnowledgeService.markForceKnown(force.id);

  const [title, flavor] = pickOne(random, isFriendly ? FRIENDLY_FLAVORS : UNFRIENDLY_FLAVORS)!;
  const text = `与${force.name}的${peer.name}${flavor}。宗门好感${delta >= 0 ? '+' : ''}${delta}。`;
  publishEncounter(traveller, title, text, { ...describeMeeting(meeting), delta });
  // Uses the favor after this meeting's loss. With a `waiwu` of 50 and a favor of -100, the chance
  // is 0.2 - 0.05 + 0.1 = 0.25.
  if (!isFriendly && random() < getConflictChance(getAttribute(traveller.member, 'waiwu'), favor)) {
    beginForceConflict(traveller, meeting);
  }
}

/** Rolls for an encounter with the force that owns the cell, and returns whether there was one. */
export function tryEncounter(traveller: Traveller, cell: WorldCell, random: () => number): boolean {
  const force = getForceDefinition(cell.owner);
  // Picked before the cooldowns are checked, so its draws are spent even if no meeting follows.
  const peer = pickPeer(traveller, cell, random);
  if (!force || !peer) return false;
  const month = GameTimeService.totalMonths;
  const cooldowns = TrainingRepository.state.relationCooldowns;
  const pairKey = `${traveller.member.id}:${force.id}`;
  // After a meeting in month 100 the force can be met by other members from 106, and by the same
  // member from 112 if nobody has met it since 106.
  const isCooling = (key: string, months: number) => key in cooldowns && cooldowns[key] + months > month;
  if (isCooling(pairKey, MEMBER_COOLDOWN_MONTHS) || isCooling(force.id, FORCE_COOLDOWN_MONTHS)) return false;
  // For a righteous force one level above the sect this is 0.2 / 0.4 = 0.5. As 40% of its meetings
  // are unfriendly, those come to 0.2 again.
  if (random() >= getEncounterChance(force, getSectLevel())) return false;
  cooldowns[pairKey] = month;
  cooldowns[force.id] = month;
  resolveRelation(traveller, { cell, force, peer, random });
  return true;
}

/** The traveller attacks the cell's wild group only when clearly the stronger. */
export function* beginWildFight({ journey, member, land }: Traveller, cell: WorldCell): Steps<void> {
  if (getForceDefinition(cell.owner)) return;
  const { danger } = land.cells.getResourcePreview(cell);
  const group = yield* WorldNpcGenerator.getOrCreateCombatGroupSteps(land.cells, cell, danger);
  if (!group || group.defeatedAtMonth !== undefined) return;
  // A single member with a task rules out the whole group, as `beginFight` marks enemies in that
  // way.
  if (group.members.some(({ disciple }) => disciple.currentTask)) return;
  // Only the fit ones fight, and only their power is weighed below.
  const members = group.members.filter(({ disciple }) => isFit(disciple));
  if (members.length === 0) return;

  // A member with power 1000 takes on a group of up to 850.
  const bearablePower = POWER_RATIOS.wildIsTooStrong * calculateDiscipleCombatPower(member);
  if (WorldNpcGenerator.getGroupCombatPower({ members }) > bearablePower || isWeakened(member)) {
    const text = `发现${group.locationName}的野外威胁，判断风险后绕行。`;
    // The cell is named because the journey's own cell may be another one.
    TrainingRepository.log(journey, '避开强敌', text, { cellId: cell.id });
    return;
  }
  const fighters = members.map(({ disciple }) => disciple);
  // No previous location is given, so wild enemies stay where they are when the fight is released.
  beginFight(journey, cell, fighters, { groupId: group.id });
  const names = fighters.map(({ name }) => name).join('、');
  TrainingRepository.log(journey, '野外交战', `与当地野外队伍交战：${names}。`);
}
