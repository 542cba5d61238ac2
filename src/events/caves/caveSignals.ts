import { ListenerSet } from '../../base/ListenerSet';
import { createPauseSwitch } from '../../core/time/createPauseSwitch';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { CaveChangeKind, CaveIncident } from './CaveIncident';
import { isContestPending } from './caveRecords';

const OWNER = 'WorldCaveIncidentService';

export const caveChanged = new ListenerSet<readonly [CaveIncident, CaveChangeKind]>(OWNER);
export const caveAppeared = new ListenerSet<CaveIncident>(OWNER);
export const decisionRequired = new ListenerSet<CaveIncident>(OWNER);

const setDecisionPause = createPauseSwitch(OWNER);

export function shouldShowDecisionNotice(cave: CaveIncident): boolean {
  return isContestPending(cave) && !cave.encounter?.decisionNoticeDismissed;
}

/**
 * Sets the clock from the cave's state alone, so that nothing stays held after a load or an early end. An exploration
 * runs in day mode. A waiting contest stops the clock; once it is dismissed, time flows in months.
 */
export function syncClock(cave: CaveIncident): void {
  const isExploring = cave.status === 'player_exploring';
  const isAsking = isExploring && shouldShowDecisionNotice(cave);
  GameTimeService.setDailyModeRequest(
    `world-cave:${cave.id}`,
    isAsking || (isExploring && !isContestPending(cave)),
  );
  setDecisionPause(isAsking);
}

export function publishChange(cave: CaveIncident, kind: CaveChangeKind): void {
  syncClock(cave);
  caveChanged.notify([cave, kind]);
}
