/*
 * Ends journeys and turns them into reports. A member who reaches the sect has growth settled, the
 * bag moved to the store and the normal life of the sect resumed; one who has fallen or left keeps
 * the growth but loses the bag. Both ways end in closeJourney, which stores the report and removes
 * the running journey. The safe way puts the step that may fail, unpacking, before the member is
 * brought home, so a failure leaves the journey open for another attempt.
 */
import { clamp } from '../../base/rounding';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { bringHome } from '../../members/whereabouts';
import { deferToast } from '../monthNotices';
import { TRAINING_DIRECTION_NAMES } from './DiscipleTrainingCatalog';
import { releaseCombat } from './events/fights';
import { settleOrdinaryGrowth } from './events/journeyGrowth';
import { formatTrainingDuration, getReturnDetails, JOURNEY_OUTCOMES } from './journeyTexts';
import type { TrainingDirection, TrainingJourney, TrainingJourneyReport } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import type { Traveller } from './travel/JourneyLand';

const NAMES_IN_NOTICE = 3;

/** Those who came home in the open settlement share one toast. */
const getReturnedNames = perSave((): string[] => []);

function announceReturn({ name }: DiscipleRecord): void {
  const names = getReturnedNames();
  // push returns the new length, so the first name schedules the toast and later ones merely join
  // the list.
  if (names.push(name) > 1) return;
  GameTimeService.deferMonthUiTask(() => {
    // The total is read before splice empties the list. Five names give the first three followed
    // by 等5名弟子, while three names are shown without a total.
    const others = names.length > NAMES_IN_NOTICE ? `等${names.length}名弟子` : '';
    // Emptying the list lets the next return schedule a toast of its own.
    const named = names.splice(0).slice(0, NAMES_IN_NOTICE).join('、');
    ToastCenter.show(`${named}${others}历练归来，收获已结算，可在历练记录中查看`, true);
  }, 'training-returned');
}

function logDuration(journey: TrainingJourney): void {
  const planned = journey.plannedEndMonth - journey.startedAtMonth;
  const elapsed = GameTimeService.totalMonths - journey.startedAtMonth;
  // A journey planned for 36 months that ends after 30 is noted as 6 months short.
  const shortfall = elapsed < planned ? `，尚差${formatTrainingDuration(planned - elapsed)}` : '';
  const text = `原定${formatTrainingDuration(planned)}，实际历时${formatTrainingDuration(elapsed)}（含往返）${shortfall}。`;
  TrainingRepository.log(journey, '历练年限', text);
}

function settleGrowth(traveller: Traveller): void {
  const { journey } = traveller;
  // This direction has no attribute to raise; its benefit is the insight from events.
  if (journey.direction === 'cultivation') return;
  // The recall is checked before the calendar, so a recalled member gets no ordinary growth even
  // if the planned end has passed on the way home.
  if (journey.recalledAtMonth !== undefined) {
    const cause = journey.returnReason === 'summoned' ? '此番奉召收束历练' : '此番行程已中止';
    TrainingRepository.log(journey, '历练中止', `${cause}，不按期满历练计入普通成长；已得奇遇所得保留。`);
  } else if (GameTimeService.totalMonths < journey.plannedEndMonth) {
    TrainingRepository.log(journey, '历练未竟', '此番尚未满原定年限，普通成长不予计入；已得奇遇所得保留。');
  } else {
    settleOrdinaryGrowth(traveller, journey.direction);
  }
}

/** Counts what has arrived even when adding fails, so that a second attempt adds only the rest. */
function unpackBag(journey: TrainingJourney): void {
  const transferred = (journey.transferredItems ??= {});
  for (const [id, count] of Object.entries(journey.items)) {
    const before = InventoryRepository.getQuantity(id);
    // Suppose 3 were gathered and 1 has been transferred, so 2 remain. If adding fails after 1
    // more arrived, the record becomes 3 - 2 + 1 = 2, and the next attempt adds 1.
    const rest = count - (transferred[id] ?? 0);
    try {
      InventoryRepository.add(id, rest);
      transferred[id] = count;
    } catch (error) {
      // The change in stock shows how much got through; the clamp keeps the record between the old
      // count and the full one.
      const arrived = clamp(InventoryRepository.getQuantity(id) - before, 0, rest);
      transferred[id] = count - rest + arrived;
      // The error is passed on so that finishSafely stops here, with the journey and its transfer
      // record still in place.
      throw error;
    }
  }
}

function formatGains({ gains }: TrainingJourney): string {
  const parts = Object.entries(gains).map(
    ([key, points]) => `${TRAINING_DIRECTION_NAMES[key as TrainingDirection]}+${points}`,
  );
  return parts.join('、') || '本次无永久属性增长';
}

/** Replaces the running journey by its report. */
function closeJourney(
  journey: TrainingJourney,
  ending: Pick<TrainingJourneyReport, 'outcome' | 'items' | 'returnReason'>,
): void {
  const { memberId, direction, startedAtMonth, rosterIndex, plannedEndMonth, recalledAtMonth } = journey;
  const { gains, normalGains, rareGains, logs } = journey;
  // A member has one report, so this replaces that of the previous journey.
  TrainingRepository.getProgress(memberId).report = {
    memberId,
    direction,
    startedAtMonth,
    rosterIndex,
    plannedEndMonth,
    recalledAtMonth,
    endedAtMonth: GameTimeService.totalMonths,
    ...ending,
    gains,
    normalGains,
    rareGains,
    logs,
  };
  TrainingRepository.remove(journey);
  // Listeners are told last, when the report exists and the journey is gone.
  TrainingRepository.notifyChanged();
}

/** Ends the journey of a member who has reached the sect. */
export function finishSafely(traveller: Traveller): void {
  const { journey, member, land } = traveller;
  // The journey must already have a reason for its return.
  const { reason, title, text } = getReturnDetails(journey)!;
  logDuration(journey);
  // Growth comes before the sect record below, whose text lists the points gained.
  settleGrowth(traveller);
  unpackBag(journey);
  bringHome([member], {
    location: land.branchName ?? '宗门',
    cultivates: true,
    isUnattended: true,
    isSilent: true,
  });
  const direction = TRAINING_DIRECTION_NAMES[journey.direction];
  RecordRepository.addRecent('disciple', 'training_returned', [member.name, direction, formatGains(journey)]);
  announceReturn(member);
  // This entry claims that the bag has been handed over, so it must follow unpackBag; it is
  // written before closing so that the report includes it.
  TrainingRepository.log(journey, title, `${text}行囊已交入库房。`);
  closeJourney(journey, { outcome: JOURNEY_OUTCOMES.safe, items: journey.items, returnReason: reason });
}

/** Ends the journey of a member who has fallen or left the sect. The bag is lost. */
export function finishWithoutReturn(journey: TrainingJourney, cause: 'gone' | 'fallen'): void {
  const outcome = JOURNEY_OUTCOMES[cause];
  // A fight may still be running, and its enemies have to be let go before the journey disappears.
  releaseCombat(journey);
  TrainingRepository.log(journey, outcome, '本次行程结束，已有成长保留。');
  closeJourney(journey, { outcome, items: {} });
  const member = DiscipleRepository.getById(journey.memberId);
  // Someone who has merely left the sect, or has no record any more, gets no death notice.
  if (member && isFallen(member)) deferToast(`${member.name}在历练中陨落，可在历练记录中查看经过`, true);
}
