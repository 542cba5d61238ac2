import { ToastCenter } from '../../core/log/ToastCenter';
import { formatCultivationDuration } from '../../core/time/calendar';
import { type AdRitual, openAdRitualDialog } from './adRitualDialog';
import type { RewardedAdOffer } from './RewardedAdOffer';

/** A bonus that a rewarded ad grants for a number of months, and that can't be renewed while it runs. */
export interface TimedBoost {
  getRemainingMonths(): number;
  /** Returns the month in which the boost ends, or null without a game. */
  activate(): number | null;
  /** The toast for each way in which a request can end. */
  readonly toasts: Readonly<Record<'granted' | 'cancelled' | 'unavailable', string>> & { noGame?: string };
}

/** Null while the boost doesn't run. */
export function formatBoostRemainder(boost: TimedBoost): string | null {
  const months = boost.getRemainingMonths();
  return months > 0 ? formatCultivationDuration(months) : null;
}

/** Shows the ad and starts the boost, unless it is already running. */
export async function requestBoost(boost: TimedBoost, offer: RewardedAdOffer): Promise<void> {
  if (boost.getRemainingMonths() > 0) return;
  const { toasts } = boost;
  await offer.request(({ granted, reason }) => {
    if (!granted) ToastCenter.show(reason === 'cancelled' ? toasts.cancelled : toasts.unavailable);
    else if (boost.activate() === null) ToastCenter.show(toasts.noGame ?? toasts.unavailable);
    else ToastCenter.show(toasts.granted, true);
  });
}

/** Opens the ritual dialog, or says how long the boost still runs: `stillRunning`, followed by the time left. */
export function askForBoost(
  boost: TimedBoost,
  offer: RewardedAdOffer,
  ritual: Omit<AdRitual, 'confirm'> & { stillRunning: string },
): void {
  if (offer.isPending) return;
  const remainder = formatBoostRemainder(boost);
  if (remainder) ToastCenter.show(ritual.stillRunning + remainder);
  else openAdRitualDialog({ ...ritual, confirm: () => void requestBoost(boost, offer) });
}
