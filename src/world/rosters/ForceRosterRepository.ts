import type { GameSave } from '../../core/save/GameSave';
import { finishSteps, type Steps } from '../../core/time/steps';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { NPC_REALM_CAPS } from '../../members/npc/AptitudeTier';
import type { GeneratedNpc } from '../../members/npc/NpcGenerator';
import { notifyNpcRosterChanged } from '../../members/npc/NpcGrowthRules';
import { NPC_SPECIALTIES, type NpcSpecialty } from '../../members/npc/NpcSpecialty';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getRealmStatCoefficient } from '../../members/stats/DiscipleDerivedStats';
import { maintainForceRosterPositionsInSave } from './ForcePostMaintenance';
import {
  generateAllForceRostersSteps,
  generateForceRoster,
  listForceDefinitions,
} from './ForceRosterGenerator';
import type { ForceRosterMember } from './ForceRosterMember';
import { getLowestTierForRealm } from './ForceRosterStructureTable';

/** Increment to regenerate the rosters in saves whose NPCs have not yet been simulated. */
export const FORCE_ROSTER_VERSION = 19;

/** The approximate combat power of a first-realm cultivator. Half of it is implausibly low. */
const TYPICAL_POWER = 40;
const WEAK_SHARE = 0.5;

type ForceRosters = Record<string, ForceRosterMember[]>;

export function toRosterMember(npc: GeneratedNpc): ForceRosterMember {
  const { seed, forceId, aptitudeTier, specialty, positionId, disciple } = npc;
  return { seed, forceId, aptitudeTier, specialty, positionId, disciple };
}

/** Generates the rosters of all forces and yields the progress as a fraction. */
export function* buildAllForceRosterSaveDataSteps(): Steps<ForceRosters, number> {
  const rosters = yield* generateAllForceRostersSteps();
  return Object.fromEntries(rosters.map(({ force, members }) => [force.id, members.map(toRosterMember)]));
}

export function buildAllForceRosterSaveData(): ForceRosters {
  return finishSteps(buildAllForceRosterSaveDataSteps());
}

/** Members who joined later or have begun to grow are exempt from the plausibility check. */
function isAsGenerated({ origin, growth }: ForceRosterMember): boolean {
  return origin !== 'player_defector' && !growth;
}

/** Detects rosters that the generator can't have produced: from an early version, or damaged. */
function areImplausible(rosters: ForceRosters | undefined): boolean {
  if (!rosters || Object.values(rosters).some(roster => !Array.isArray(roster))) return true;
  return Object.values(rosters).some(roster =>
    roster.some(
      member =>
        isAsGenerated(member) &&
        (member.disciple.realm > NPC_REALM_CAPS[member.aptitudeTier] ||
          !getSpiritRootById(member.disciple.spiritRootId)),
    ),
  );
}

function hasWeakMember(rosters: ForceRosters): boolean {
  const isWeak = ({ disciple }: ForceRosterMember) =>
    calculateDiscipleCombatPower(disciple) <
    WEAK_SHARE * TYPICAL_POWER * getRealmStatCoefficient(disciple.realm);
  return Object.values(rosters).some(roster =>
    roster.some(member => isAsGenerated(member) && isWeak(member)),
  );
}

/** Carries defectors from the player's sect over into the regenerated rosters. */
function keepDefectors(fresh: ForceRosters, old: ForceRosters | undefined): void {
  for (const [forceId, roster] of Object.entries(old ?? {})) {
    const target = fresh[forceId];
    if (!target || !Array.isArray(roster)) continue;
    const ids = new Set(target.map(member => member.disciple.id));
    target.push(
      ...roster.filter(member => member?.origin === 'player_defector' && !ids.has(member.disciple.id)),
    );
  }
}

/**
 * Ensures that every force has a roster and that its required posts are filled. Most calls return at once; a new game
 * generates thousands of members, one per step, and yields the progress as a fraction.
 */
export function* ensureForceRostersInSaveSteps(save: GameSave): Steps<void, number> {
  const { world } = save;
  const isOutdated = !(world.forceRosterVersion! >= FORCE_ROSTER_VERSION);
  const haveBegunToLive = Boolean(world.forceEvolutionById);
  if (
    !haveBegunToLive &&
    (isOutdated || areImplausible(world.forceRosters) || hasWeakMember(world.forceRosters!))
  ) {
    const fresh = yield* buildAllForceRosterSaveDataSteps();
    keepDefectors(fresh, world.forceRosters);
    world.forceRosters = fresh;
    world.forceRosterVersion = FORCE_ROSTER_VERSION;
    return;
  }
  world.forceRosters ??= {};
  for (const force of listForceDefinitions()) {
    if (Array.isArray(world.forceRosters[force.id])) continue;
    world.forceRosters[force.id] = generateForceRoster(force).map(toRosterMember);
  }
  maintainForceRosterPositionsInSave(save);
  world.forceRosterVersion = FORCE_ROSTER_VERSION;
}

export function ensureForceRostersInSave(save: GameSave): void {
  finishSteps(ensureForceRostersInSaveSteps(save));
}

function getBestSpecialty({ skills }: DiscipleRecord): NpcSpecialty {
  return NPC_SPECIALTIES.reduce((best, skill) => ((skills[skill] ?? 0) > (skills[best] ?? 0) ? skill : best));
}

/** Copies the defector's record for the new force. The original stays in the sect's history. */
function copyDefector(record: DiscipleRecord, location: string): DiscipleRecord {
  return {
    ...structuredClone(record),
    identity: 'outer_disciple',
    peak: 'main',
    previousIdentity: null,
    previousPeak: null,
    position: null,
    currentTask: null,
    expelledAtMonth: null,
    status: 'idle',
    starred: false,
    location,
    cultivationSpeedPercent: 100,
  };
}

/** Adds a defector from the player's sect. Returns false if the force has no roster or already has the member. */
export function addDefectedMemberToForceRoster(
  save: GameSave,
  forceId: string,
  location: string,
  record: DiscipleRecord,
  month: number,
  seed: number,
): boolean {
  const roster = save.world.forceRosters?.[forceId];
  if (!Array.isArray(roster) || roster.some(member => member.disciple.id === record.id)) return false;
  roster.push({
    seed: seed >>> 0,
    forceId,
    aptitudeTier: getLowestTierForRealm(record.realm),
    specialty: getBestSpecialty(record),
    positionId: null,
    origin: 'player_defector',
    joinedAtMonth: Math.max(0, Math.floor(month)),
    disciple: copyDefector(record, location),
  });
  notifyNpcRosterChanged(forceId);
  return true;
}
