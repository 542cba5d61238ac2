/*
 * Runs the visits of a travelling merchant: it schedules them, opens and closes them as months
 * pass, and lets the player sell goods during one. `advance` does all the timekeeping, at the
 * start and after each month, and works on the section's state. A visit exists while both of its
 * months are set. Its serial ties a notice or an open sale to that visit, so neither carries over
 * to a later one.
 */
import { type ActionResult, refuse } from '../../base/ActionResult';
import { once } from '../../base/once';
import { hashSeed, linearCongruential } from '../../base/random';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getStock, getUnitPrice, type SaleLine, sellGoods } from './merchantSale';
import {
  wanderingMerchantSection as section,
  UNSCHEDULED,
  type WanderingMerchantState,
} from './WanderingMerchantSection';

export interface WanderingMerchantVisit {
  readonly serial: number;
  readonly arrivedAtMonth: number;
  readonly leavesAtMonth: number;
  /**
   * At least 1, since the visit is over once the leaving month begins.
   */
  readonly remainingMonths: number;
}

const LABEL = 'WanderingMerchantService';

function getFirstRandomState({ createdAt, slotId }: GameSave): number {
  // The shift turns the creation time into an unsigned 32-bit number, and 1 stands in for a result
  // of 0.
  return hashSeed(slotId, createdAt >>> 0 || 1);
}

/** Sets the next arrival to 50 to 100 whole years from now. */
function scheduleArrival(state: WanderingMerchantState, month: number): void {
  const draw = linearCongruential(state.randomState)();
  // The draw is the generator's new state as a fraction of 2 ** 32. Multiplying it back stores
  // that state, so the next call continues the sequence, also after loading.
  state.randomState = draw * 2 ** 32;
  // A draw of 0.5 gives 50 + 25 = 75 years. The factor 51 makes 100 reachable, as the draw stays
  // below 1.
  state.nextArrivalMonth = month + MONTHS_PER_YEAR * (50 + Math.floor(draw * 51));
}

/** A merchant who stays for a year, once or twice a century, and buys goods at half their value. */
export class WanderingMerchantService {
  private static readonly subscribe = once(() => {
    GameTimeService.onMonthPassed(() => this.advance(), LABEL);
  });

  static ensureStarted(): void {
    this.subscribe();
    this.advance();
  }

  /** Called when a visit begins or ends. */
  static onChanged(listener: () => void): () => void {
    return section.onChanged(listener);
  }

  /** The visit that is running. */
  static getVisit(): WanderingMerchantVisit | null {
    const { visitSerial: serial, arrivedAtMonth, leavesAtMonth } = section.state;
    const month = GameTimeService.totalMonths;
    if (arrivedAtMonth === undefined || leavesAtMonth === undefined) return null;
    if (month < arrivedAtMonth || month >= leavesAtMonth) return null;
    return { serial, arrivedAtMonth, leavesAtMonth, remainingMonths: leavesAtMonth - month };
  }

  static getPendingNotice(): WanderingMerchantVisit | null {
    return section.state.noticeAcknowledged ? null : this.getVisit();
  }

  static acknowledgeNotice(serial: number): void {
    // A notice left open from an earlier visit can't acknowledge the current one.
    if (serial === section.state.visitSerial) section.state.noticeAcknowledged = true;
  }

  static readonly getUnitPrice = getUnitPrice;
  static readonly getStock = getStock;

  /** `serial` and `save` are those of the moment when the sale was opened. Returns the price. */
  static sell(lines: readonly SaleLine[], serial: number, save: GameSave | null): ActionResult<number> {
    // Compares the object itself: a sale opened before another save was loaded must not sell from
    // the new one.
    if (!save || save !== getCurrentSave()) return refuse('宗门账册已更换，请重新打开库存');
    // Refuses both when nobody is here and when a later merchant has come since the sale was
    // opened.
    if (this.getVisit()?.serial !== serial) return refuse('云游商人已辞别本宗，暂不能出售');
    return sellGoods(lines);
  }

  private static advance(): void {
    const save = getCurrentSave();
    if (!save) return;
    const { state } = section;
    const month = GameTimeService.totalMonths;
    // True only before the first scheduling. Any scheduled date is at least 50 years ahead, so it
    // can't equal the initial value and be drawn again.
    if (state.visitSerial === 0 && state.nextArrivalMonth === UNSCHEDULED.nextArrivalMonth) {
      if (state.randomState === UNSCHEDULED.randomState) state.randomState = getFirstRandomState(save);
      scheduleArrival(state, month);
      section.replace(state);
    }
    const leaves = state.leavesAtMonth !== undefined && month >= state.leavesAtMonth;
    if (leaves) {
      // Dated to the month in which the stay ended, even if this runs later.
      RecordRepository.addRecent('economy', 'wandering_merchant_departed', [], state.leavesAtMonth);
      delete state.arrivedAtMonth;
      delete state.leavesAtMonth;
      state.noticeAcknowledged = true;
    }
    // Reads the leaving month again after the deletion above, so a new visit can begin in the same
    // call that ends an old one, but never during one.
    const arrives = state.leavesAtMonth === undefined && month >= state.nextArrivalMonth;
    if (arrives) {
      state.arrivedAtMonth = month;
      state.leavesAtMonth = month + MONTHS_PER_YEAR;
      state.visitSerial++;
      state.noticeAcknowledged = false;
      // Counted from this arrival. The shortest gap of 50 years far exceeds the stay of one year,
      // so visits don't overlap.
      scheduleArrival(state, month);
      RecordRepository.addRecent('economy', 'wandering_merchant_arrived');
    }
    // The state has already changed by now; only the commit is deferred, and one commit covers a
    // departure and an arrival together.
    if (leaves || arrives) GameTimeService.deferMonthUiTask(() => section.commit(), `${LABEL}.notice`);
  }
}
