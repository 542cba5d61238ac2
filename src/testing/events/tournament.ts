// Tools use this file too, so it must not import vitest.
import { NOTIFICATION_GROUPS } from '../../core/log/NotificationSettingsSection';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { rankCandidates, recommendSeats } from '../../events/tournament/candidates';
import type { KunlunTheme } from '../../events/tournament/KunlunEdition';
import type { KunlunInvitation } from '../../events/tournament/KunlunRules';
import { KUNLUN_NOTICE_MONTHS } from '../../events/tournament/KunlunTable';
import { KunlunTournamentService as Service } from '../../events/tournament/KunlunTournamentService';
import { listRegistered } from '../../events/tournament/representatives';
import { listForces } from '../../world/forces/ForceCatalog';
import { reloadGame } from '../headless';
import { currentSave } from '../saves';
import { unwrap } from '../teams';

export const TOURNAMENT_PHASES = [
  'invited',
  'registered',
  'travelling',
  'arrived',
  'opened',
  'finished',
  'returning',
  'home',
] as const;
export type TournamentPhase = (typeof TOURNAMENT_PHASES)[number];

export interface TournamentOptions {
  /** `dan` by default. */
  theme?: KunlunTheme;
  /** Sets the representatives' skills, which decide every theme but `wu`. With 400 the sect is the favourite. */
  skill?: number;
  /** Lets all but this many of the sects that could compete fall. */
  rivals?: number;
  /** Moves the edition's dates instead of the clock, so that other events skip no months. For games past month 60. */
  keepsClock?: boolean;
}

/** Sets the clock without settling the months between, then reloads the game, which runs the calendar. */
export async function jumpToMonth(month: number): Promise<void> {
  GameTimeService.initFromSave({ totalMonths: month, speed: 0, monthProgress: 0 }, currentSave());
  await reloadGame();
}

const DATES = [
  'heldAtMonth',
  'invitationDeliveredAtMonth',
  'registeredAtMonth',
  'departedAtMonth',
  'arrivedAtMonth',
  'returnStartedAtMonth',
] as const;

/** Makes `month` of the edition's calendar the present. */
async function skipTo(month: number, { keepsClock }: TournamentOptions): Promise<void> {
  if (!keepsClock) return jumpToMonth(month);
  const state = Service.getState()!;
  const skipped = month - GameTimeService.totalMonths;
  for (const date of DATES) if (state[date] !== undefined) state[date] -= skipped;
  for (const journey of [state.journey, state.returnJourney]) if (journey) journey.arrivalAtMonth -= skipped;
  await reloadGame();
}

function keepRivals(count: number): void {
  const { world, sect } = currentSave();
  const sects = listForces().filter(
    ({ type, level }) => type === 'sect' && level >= sect.level && level < 11,
  );
  for (const { id } of sects.sort((a, b) => a.level - b.level).slice(count)) {
    world.forceRuntimeById[id] = { status: 'defeated', headquartersCellId: '' };
  }
}

/** The jumps in time raise other events, whose cards would cover the tournament's. */
function silenceOtherNotices(): void {
  for (const { items } of NOTIFICATION_GROUPS) {
    for (const { id } of items)
      if (id !== 'kunlun') void NotificationSettingsService.setItemMode(id, 'record');
  }
}

type Step = (state: KunlunInvitation, options: TournamentOptions) => unknown;

const STEPS: Record<Exclude<TournamentPhase, 'invited'>, Step> = {
  registered(state, { skill }) {
    Service.markRead();
    unwrap(Service.register(state.edition, recommendSeats(finishSteps(rankCandidates(state.kind)))));
    if (skill === undefined) return;
    for (const { skills } of listRegistered(state)) {
      Object.assign(skills, { dandao: skill, lianqi: skill, fulu: skill, zhenfa: skill });
    }
  },
  travelling: state => unwrap(Service.depart(state.edition)),
  arrived: (state, options) => skipTo(Math.ceil(state.journey!.arrivalAtMonth), options),
  opened(state, options) {
    Service.acknowledgeArrival();
    return skipTo(state.heldAtMonth, options);
  },
  finished(state) {
    Service.acknowledgeOpening(state.edition);
    Service.finishPlayback();
  },
  returning: () => unwrap(Service.returnHome()),
  home: (state, options) => skipTo(Math.ceil(state.returnJourney!.arrivalAtMonth), options),
};

/**
 * Brings a game with land and force rosters, whose next edition isn't announced yet, to a phase of that edition. Only the
 * notice of that phase is left pending. The game is reloaded on the way, so records taken earlier are stale.
 */
export async function reachTournamentPhase(
  phase: TournamentPhase,
  options: TournamentOptions = {},
): Promise<KunlunInvitation> {
  silenceOtherNotices();
  if (options.rivals !== undefined) keepRivals(options.rivals);
  const next = Object.assign(Service.getState()!, { kind: options.theme ?? 'dan', announced: true });
  await skipTo(next.heldAtMonth - KUNLUN_NOTICE_MONTHS, options);
  for (const each of TOURNAMENT_PHASES.slice(1, TOURNAMENT_PHASES.indexOf(phase) + 1)) {
    await STEPS[each as keyof typeof STEPS](Service.getInvitation()!, options);
  }
  return Service.getInvitation()!;
}
