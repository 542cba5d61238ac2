/*
 * Defines how teams sent to a cave or a secret realm travel, work and come home. Both kinds share
 * one advance function, which starts the work on arrival and makes a returning team claimable;
 * titles, recall handling and homecoming toasts are their own.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { releaseDefenders } from '../expeditions/defenders';
import type { ActiveTaskEntry, TaskStatus } from '../TaskEntry';
import type { TaskClock, TaskKind } from './TaskKind';

/** Only the travel is timed here; the cave or the realm ends the work and starts the way home. */
function advance(task: ActiveTaskEntry, { hasReached }: TaskClock): TaskStatus {
  const { status, outboundMonths, returnMonths, returnStartedAtMonth } = task;
  if (status === 'travelling' && hasReached(outboundMonths)) return 'working';
  // A return without a recorded start doesn't count as home. With a start at 12.5 and two return
  // months, the team is home from 14.5 on.
  const isHome =
    returnStartedAtMonth !== undefined &&
    GameTimeService.getExactMonth() - returnStartedAtMonth >= returnMonths;
  return status === 'returning' && isHome ? 'claimable' : status;
}

export const CAVE_KIND: TaskKind = {
  getTitle: ({ locationName }) => `洞府探索·${locationName}`,
  advance,
  onBattleEnd: (_task, _result, canStay) => (canStay ? { stay: 'at_work' } : {}),
  pay: 'silent',
  callOff: task => releaseDefenders(task),
  describeHomecoming: ({ title }) => ({ text: `洞府探索队已返宗：${title}` }),
};

export const SECRET_REALM_KIND: TaskKind = {
  getTitle: ({ locationName }) => `秘境赴会·${locationName}`,
  advance,
  callOff: (task, isHome) => WorldSecretRealmService.syncRecalledTask(task, isHome),
  describeHomecoming: ({ title }) => ({ text: `秘境队伍已返宗：${title}` }),
};
