/*
 * The current cave incident is followed through its states by three moves: a protected cave may
 * get a team, a team that is exploring may be called back, and a pending contest is answered. What
 * happens to a cave is settled by its plan, which the first two moves work out independently.
 */
import { pickByKey, pickOne, rollBetween } from '../../../src/base/random';
import { getCurrentSave } from '../../../src/core/save/currentSave';
import { WORLD_CAVE_EXPEDITION_MEMBER_LIMIT } from '../../../src/events/caves/CaveIncident';
import { WorldCaveIncidentService as Caves } from '../../../src/events/caves/WorldCaveIncidentService';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import type { Move } from '../Move';

/**
 * Repeated entries are weights: three caves in five are explored to the end, one is abandoned and
 * one ignored.
 */
const PLANS = ['explore', 'explore', 'explore', 'abandon', 'ignore'] as const;

/**
 * The key makes the plan repeatable, so nothing has to be stored between months and both moves
 * agree on it.
 */
const getPlan = (caveId: string) => pickByKey(`${getCurrentSave()!.setup?.seed}:${caveId}:plan`, PLANS);

export const CAVE_MOVES: readonly Move[] = [
  {
    name: 'send a team to a cave',
    timesPerYear: 12,
    play(random) {
      const cave = Caves.getCurrentIncident();
      if (cave?.status !== 'protected' || cave.playerTaskId || getPlan(cave.id) === 'ignore') return null;
      const size = rollBetween(random, 1, WORLD_CAVE_EXPEDITION_MEMBER_LIMIT);
      const team = TaskDispatchService.listAvailableMembers().slice(0, size);
      return TaskDispatchService.dispatchWorldCaveExpedition(
        cave.id,
        team.map(({ id }) => id),
      ).ok;
    },
  },
  {
    name: 'recall a team from a cave',
    timesPerYear: 12,
    play() {
      const cave = Caves.getCurrentIncident();
      // Only teams whose cave was planned to be abandoned are recalled; the others are left to
      // finish.
      if (cave?.status !== 'player_exploring' || getPlan(cave.id) !== 'abandon') return null;
      return WorldRealtimeCombatService.recallTask(cave.playerTaskId!).ok;
    },
  },
  {
    name: 'decide a dismissed cave contest',
    timesPerYear: 3,
    play(random) {
      const cave = Caves.getCurrentIncident();
      if (cave?.encounter?.state !== 'pending') return null;
      return Caves.handleDecision(cave.id, pickOne(random, ['fight', 'avoid'] as const)!).ok;
    },
  },
];
