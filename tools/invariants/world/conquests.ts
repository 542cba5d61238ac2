/*
 * Follows a conquest through its stages: the army on its way, the defenders sent against it, the
 * captured cell, and the settlement of the force that lost its seat. Most rules compare tables of
 * the saved world with each other or with the services that read them. One rule can't be read from
 * a save, namely whether a cell was taken in peace, so a listener registered on loading this
 * module records such captures for the "conquests" check. Rules that need the map pass while it
 * isn't loaded.
 */
import { perSave } from '../../../src/core/save/currentSave';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { ForceDiplomacyService } from '../../../src/diplomacy/ForceDiplomacyService';
import {
  type ConquestResult,
  WorldConquestCenter,
} from '../../../src/expansion/conquest/WorldConquestCenter';
import { isLocalControllerIndependent } from '../../../src/expansion/conquest/WorldLocalNegotiationRules';
import { findStoredGroup } from '../../../src/tasks/expeditions/defenders';
import { isKind } from '../../../src/tasks/kinds/isKind';
import { isTeamCommitted } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { ForceStrongholdService } from '../../../src/world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../../src/world/forces/ForceTerritoryService';
import { listTerritoryCellIds } from '../../../src/world/WorldState';
import { type Invariant, requireAll, requireUnique } from '../Invariant';

/** Deployments are advanced once a month. */
const LONGEST_DELAY_MONTHS = 1;

/** The cells that the sect has taken from forces with which it was at peace. */
const getRaids = perSave((): ConquestResult[] => []);

// War is judged at the moment of capture, since the relation may have changed by the next check.
// Cells without a source force are passed over, as there is nobody to be at war with.
WorldConquestCenter.onCellConquered(result => {
  if (result.sourceForceId && !ForceDiplomacyService.isAtWar(result.sourceForceId)) getRaids().push(result);
});

// That the save's territory and the land's owners agree is checked by "cell owners".
export const CONQUEST_INVARIANTS: readonly Invariant[] = [
  {
    name: 'force settlements',
    *check({ world }) {
      const { pendingForceSettlement: pending, queuedForceSettlements: queue = [], forceRuntimeById } = world;
      // Holds the queue and the pending settlement together: entries may queue up only behind a
      // pending one, and the pending force must carry the matching status. A pending force without
      // a runtime entry fails.
      yield* requireAll(
        { pending, queue },
        {
          'a queued settlement waits for a pending one': queue.length === 0 || pending !== undefined,
          'the pending force is marked':
            !pending || forceRuntimeById[pending.forceId]?.status === 'pending_settlement',
        },
      );
      for (const [forceId, state] of Object.entries(forceRuntimeById)) {
        const isVassal = state.status === 'vassal';
        // Stays undefined without a map or when the id finds no cell; the headquarters rule then
        // passes, because the owner can't be told.
        const seat = WorldMapCellData.shared?.getCellById(state.headquartersCellId);
        const isPending = state.status === 'pending_settlement';
        // The first rule is the converse of "the pending force is marked", so the status and the
        // pending entry point at each other. The vassal rule compares two booleans and thus
        // catches a vassal missing from either table. Secondary strongholds are tolerated while
        // the decision is pending, and in no other state listed here.
        yield* requireAll(
          { forceId, ...state },
          {
            'only the pending force awaits a decision': !isPending || pending?.forceId === forceId,
            'a vassal keeps its headquarters': !isVassal || !seat || seat.owner === forceId,
            'a vassal is one in diplomacy too': isVassal === (world.forceDiplomacyById[forceId] === 'vassal'),
            'a settled force has no strongholds':
              isPending || ForceStrongholdService.getForceSecondaryStrongholds(forceId).length === 0,
          },
        );
      }
    },
  },
  {
    name: 'conquests',
    *check() {
      // Nothing here empties the list, so a raid is reported again at later checks of the same
      // save.
      yield* requireAll(getRaids(), { 'land is taken only in war': getRaids().length === 0 });
      // Holds committed teams of every kind, not just conquests, because the search for an envoy
      // below has to see the other tasks too.
      const tasks = TaskRepository.getActiveRuntimeView().filter(isTeamCommitted);
      for (const army of tasks.filter(task => isKind(task, 'conquest'))) {
        const forceId = findStoredGroup(army.targetId)?.sourceForceId;
        // An army whose target has no stored group, or a group without a force, needs no war. The
        // envoy rule matches by location, so it applies to such armies as well.
        yield* requireAll(army, {
          'an army marches only against an enemy': !forceId || ForceDiplomacyService.isAtWar(forceId),
          'no envoy is sent to the same cell': !tasks.some(
            ({ locationId, localNegotiationApproach }) =>
              locationId === army.locationId && localNegotiationApproach !== undefined,
          ),
        });
      }
    },
  },
  {
    name: 'conquered land',
    *check({ world }) {
      const cells = WorldMapCellData.shared;
      const revealed = new Set(world.revealedCellIds);
      const territory = new Set(listTerritoryCellIds(world));
      // Without the map the list is empty and no force is examined, since a headquarters can't be
      // located.
      for (const forceId of cells ? (world.knownForceIds ?? []) : []) {
        const seatId = ForceTerritoryService.getForceHeadquartersLocation(forceId)?.cellId ?? '';
        const isSettled = forceId in world.forceRuntimeById;
        const isQueued = Boolean(world.queuedForceSettlements?.some(queued => queued.forceId === forceId));
        // A runtime entry counts as settled whatever its status. The queue counts too: a seat may
        // fall while another force's settlement is still pending.
        yield* requireAll(forceId, {
          'a captured headquarters is settled': !territory.has(seatId) || isSettled || isQueued,
        });
      }
      // Runs with or without the map, as both rules read the saved world alone. A cell without a
      // local controller passes the second.
      for (const id of territory) {
        const controller = world.localControllers[id];
        yield* requireAll(id, {
          'own land is revealed': revealed.has(id),
          'its local controller has lost or submitted':
            !controller || !isLocalControllerIndependent(controller),
        });
      }
    },
  },
  {
    name: 'explored land',
    *check({ world }) {
      const cells = WorldMapCellData.shared;
      const known = new Set([...world.revealedCellIds, ...world.scoutedCellIds]);
      for (const id of cells ? world.revealedCellIds : []) {
        // Neighbours are listed as cell indices, whereas the save stores ids, so each index is
        // turned into a cell and its id before the lookup. A neighbour may be revealed or scouted;
        // either makes it known.
        const neighbors = cells?.getCellById(id)?.neighbors ?? [];
        yield* requireAll(id, {
          'the land around it is scouted': neighbors.every(index =>
            known.has(cells!.getCellByIndex(index)!.id),
          ),
        });
      }
      // Origins may stay pending while there is no map to survey; once it is loaded, the list has
      // to be empty by the time of the check.
      yield* requireAll(world.pendingExplorationScoutOriginIds, {
        'no survey is left to do': !cells || world.pendingExplorationScoutOriginIds.length === 0,
      });
    },
  },
  {
    name: 'defence deployments',
    *check({ world, tasks }) {
      const deployments = Object.values(world.forceDefenseDeployments);
      // In month 50 this is 49: a return due in month 49 may still be open, one due in month 48 is
      // overdue.
      const overdueMonth = GameTimeService.totalMonths - LONGEST_DELAY_MONTHS;
      // Flattened over the deployments, so one defender can't stand in two of them at once.
      yield* requireUnique(
        deployments.flatMap(({ memberIds }) => memberIds),
        'deployed member',
        id => id,
      );
      for (const deployment of deployments) {
        const { forceId, playerTaskId, status, returnArrivalAtMonth = 0 } = deployment;
        // Looked up in the active tasks of the save. A task that has ended, is of another kind, or
        // is past travelling and fighting no longer holds the defenders, who must then be
        // returning.
        const attack = tasks.active.find(({ id }) => id === playerTaskId);
        const isAttacked =
          attack !== undefined &&
          isKind(attack, 'conquest') &&
          ['travelling', 'fighting'].includes(attack.status);
        // A returning deployment without an arrival month counts as due in month 0 and so fails
        // from month 2 on. A force without a runtime entry passes the last rule.
        yield* requireAll(deployment, {
          'it answers an attack or is going home': isAttacked || status === 'returning',
          'it gets home': status !== 'returning' || returnArrivalAtMonth >= overdueMonth,
          'its force is not settled': world.forceRuntimeById[forceId]?.settledAtMonth === undefined,
        });
      }
    },
  },
];
