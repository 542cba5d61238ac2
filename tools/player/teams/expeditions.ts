/*
 * Sends spare members out into the world: to explore, conquer, negotiate, garrison, lay formations
 * or visit other forces. Most moves pass a target list and a dispatch call to one shared helper,
 * which picks the team and draws the target. The members arrive strongest first, and each move
 * decides whether the whole team goes, only its strongest or only its weakest. Recalling garrisons
 * and redirecting a team concern people already away, so these moves skip the helper.
 */
import { pickOne, rollBetween } from '../../../src/base/random';
import { ArrayPlateInstanceRepository } from '../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { getArrayPlateDefinition } from '../../../src/catalogs/recipes/ArrayPlateCatalog';
import { getCurrentSave } from '../../../src/core/save/currentSave';
import { WORLD_LOCAL_NEGOTIATION_APPROACHES } from '../../../src/expansion/conquest/WorldLocalNegotiationRules';
import type { RetaskMode } from '../../../src/tasks/expeditions/redirect';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { listUnownedBorderCells } from '../../../src/testing/opening/chooseTalks';
import { ForceKnowledgeService } from '../../../src/world/forces/ForceKnowledgeService';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';
import { canSpare } from '../sect/buildings';
import { listSpareMembers } from './spareMembers';

const MODES: readonly RetaskMode[] = ['explore', 'garrison', 'conquer'];
/**
 * The upper bound of the size roll, not a size that each team reaches.
 */
const LARGEST_TEAM = 6;

/**
 * Garrisons go to the sect's own cells, explorers to scouted ones and conquerors to unowned cells
 * on the border. A save must be loaded.
 */
function listTargets(mode: RetaskMode): string[] {
  const { world } = getCurrentSave()!;
  if (mode === 'garrison') return world.playerTerritoryCellIds;
  return mode === 'explore' ? world.scoutedCellIds : listUnownedBorderCells().map(({ id }) => id);
}

function listPlates(formationClass: string) {
  // A plate whose template isn't in the catalogue has no class and is left out.
  return ArrayPlateInstanceRepository.listStored().filter(
    ({ templateId }) => getArrayPlateDefinition(templateId)?.formationClass === formationClass,
  );
}

/** Sends the strongest free members to one of the targets. */
function sendTeam(
  random: Random,
  targets: readonly string[],
  send: (targetId: string, memberIds: string[]) => { ok: boolean },
): Outcome {
  // Takes the front of the list, so a roll of 3 gives the three strongest. Moves that send one
  // person choose from these.
  const team = listSpareMembers(random).slice(0, rollBetween(random, 1, LARGEST_TEAM));
  const memberIds = team.map(({ id }) => id);
  return team.length === 0 ? null : withOneOf(random, targets, targetId => send(targetId, memberIds).ok);
}

export const EXPEDITION_MOVES: readonly Move[] = [
  {
    name: 'explore a cell',
    timesPerYear: 0.15,
    // An exploration takes one member, here the last and so the weakest of the team: after a roll
    // of 4, the fourth strongest. The helper never passes an empty team, so there is always a last
    // one.
    play: random =>
      sendTeam(random, listTargets('explore'), (cellId, ids) =>
        Dispatch.dispatchWorldExploration(cellId, ids.at(-1)!),
      ),
  },
  {
    name: 'conquer a cell',
    timesPerYear: 0.03,
    play: random =>
      sendTeam(random, listTargets('conquer'), (cellId, ids) => {
        // With no stored team plate this is undefined, and the conquest is dispatched without a
        // formation.
        const teamFormationTemplateId = pickOne(random, listPlates('team'))?.templateId;
        return Dispatch.dispatchWorldConquest(cellId, ids, { teamFormationTemplateId });
      }),
  },
  {
    name: 'negotiate for a cell',
    timesPerYear: 0.5,
    // Only the first and strongest member goes to negotiate; the size of the roll makes no
    // difference here.
    play: random =>
      sendTeam(random, listTargets('conquer'), (cellId, [id]) => {
        const { id: wish } = pickOne(random, WORLD_LOCAL_NEGOTIATION_APPROACHES)!;
        // The price depends on cell, envoy and approach, so it is asked for after all three are
        // known. No preview counts as a price of 0. If the sect can't spare the amount, the envoy
        // intimidates instead.
        const price = Dispatch.getWorldLocalNegotiationPreview(cellId, id, wish)?.offerLingShi ?? 0;
        return Dispatch.dispatchWorldLocalNegotiation(cellId, id, canSpare(price) ? wish : 'intimidate');
      }),
  },
  {
    name: 'garrison a cell',
    timesPerYear: 0.05,
    // The dispatch takes cell and members in the order the helper passes them, so it needs no
    // wrapper.
    play: random => sendTeam(random, listTargets('garrison'), Dispatch.dispatchWorldGarrison),
  },
  {
    name: 'recall all garrisons',
    timesPerYear: 2,
    // Checked beforehand so that having nobody to recall gives null and not a failure.
    play: () =>
      Dispatch.listRecallableHeadquartersGarrisons().length > 0
        ? Dispatch.recallAllHeadquartersGarrisons().ok
        : null,
  },
  {
    name: 'lay a fixed formation',
    timesPerYear: 0.1,
    // Draws the plate first, then the team and one of the sect's own cells. A fixed formation uses
    // up a particular plate, hence the instance id where a conquest names only the template.
    play: random =>
      withOneOf(random, listPlates('fixed'), ({ instanceId }) =>
        sendTeam(random, listTargets('garrison'), (cellId, ids) =>
          Dispatch.dispatchWorldFixedFormation(cellId, instanceId, ids.at(-1)!),
        ),
      ),
  },
  {
    name: 'send an envoy',
    timesPerYear: 0.1,
    play(random) {
      const forceIds = ForceKnowledgeService.listKnownForces().map(({ id }) => id);
      // The gift tier is passed along in both cases, though the action may be a visit.
      const action = random() < 0.5 ? 'visit' : 'gift';
      return sendTeam(random, forceIds, (forceId, ids) =>
        Dispatch.dispatchWorldDiplomacy(forceId, ids.at(-1)!, action, { giftTier: 'small' }),
      );
    },
  },
  {
    name: 'send a team on to another cell',
    timesPerYear: 0.15,
    // The mode is drawn once, before the task. If it has no targets, no other mode is tried.
    play(random) {
      const mode = pickOne(random, MODES)!;
      return withOneOf(random, TaskRepository.listActive(), ({ id }) =>
        withOneOf(
          random,
          listTargets(mode),
          cellId => WorldRealtimeCombatService.redirectTask(id, mode, cellId).ok,
        ),
      );
    },
  },
];
