/*
 * Connects the evolution of the rosters to the game: it starts their catch-up work when a month
 * passes, lends recruitment the background frames and passes on word of changed forces. Each save
 * has an evolution of its own.
 */
import { once } from '../../base/once';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import { configureNpcRosterChanged } from '../../members/npc/NpcGrowthRules';
import { RosterEvolution } from './RosterEvolution';

const LABEL = 'WorldNpcEvolution';

const getEvolution = perSave(save => save && new RosterEvolution(save));

function startWork(label: string): void {
  if (getCurrentSave()?.world.forceRosters) runStepsInSettlement(getEvolution()!.getWork(), label);
}

/**
 * Registered once, however often ensureStarted is called. The listeners look up the evolution when
 * they run, so they follow the current save after a load.
 */
const listen = once(() => {
  configureNpcRosterChanged(forceId => getEvolution()?.markDirty(forceId));
  GameTimeService.onMonthPassed(() => startWork(LABEL), LABEL);
  GameTimeService.onBackgroundFrame(deltaSeconds => getEvolution()?.recruitInBackground(deltaSeconds));
});

/** The members of the other forces age, cultivate and die, and the forces recruit new ones. */
export class WorldNpcEvolutionService {
  static ensureStarted(): void {
    listen();
    if (!getEvolution()?.isInitialized) startWork(`${LABEL}.initialize`);
  }
}
