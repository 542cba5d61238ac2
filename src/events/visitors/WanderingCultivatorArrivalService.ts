/*
 * Rolls for a wandering cultivator who asks to join the sect, keeps the visitor while they wait,
 * and carries out the player's answer. Each passing month either ends a stay that has run out or,
 * once the next check is due, makes a new roll. The section holds at most one visitor, and no roll
 * is made while one is pending. Accepting, declining and expiry all end in `finish`, which clears
 * the place and puts the next check a year ahead.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { once } from '../../base/once';
import { mixSeed, mulberry32 } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { offspringSection } from '../../growth/kinship/OffspringSection';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import {
  wanderingCultivatorSection as section,
  type WanderingCultivatorArrival,
} from './WanderingCultivatorSection';
import { generateWandererProfile } from './wandererProfile';

export const WANDERER_GONE = '这名散修已经离开山门';

const STAY_MONTHS = 6;
/** Nobody comes before a member has laid a foundation. */
const MIN_BEST_REALM = 10;

/** Once a year a wandering cultivator may ask to join the sect, and waits at the gate for an answer. */
export class WanderingCultivatorArrivalService {
  private static readonly subscribe = once(() => {
    // `once` keeps repeated starts from adding a second listener, which would process each month
    // twice.
    GameTimeService.onMonthPassed(() => this.processCurrentMonth(), 'WanderingCultivatorArrivalService');
  });

  static ensureStarted(): void {
    this.subscribe();
    // The listener only hears of months still to pass, so the current one is handled here. Calling
    // this again in the same month does no harm, as a roll moves the next check a year on.
    this.processCurrentMonth();
  }

  static onChanged(listener: () => void): () => void {
    return section.onChanged(listener);
  }

  static listPending(): WanderingCultivatorArrival[] {
    const { pending } = section.state;
    // A visitor who came in month 100 has expiry month 106 and is listed from 100 to 105. Testing
    // the month here hides an expired visitor even if the monthly processing hasn't cleared them
    // yet.
    return pending && GameTimeService.totalMonths < pending.expiresAtMonth ? [pending] : [];
  }

  static getById(arrivalId: string): WanderingCultivatorArrival | null {
    return this.listPending().find(({ id }) => id === arrivalId) ?? null;
  }

  /** Returns the new member's name. */
  static accept(arrivalId: string): ActionResult<string> {
    const arrival = this.getById(arrivalId);
    if (!arrival) return refuse(WANDERER_GONE);
    const member = ShanmenRepository.registerWanderingCultivator(arrival.profile);
    // On a refusal the visitor stays pending, so the player can make room and try again before the
    // stay ends.
    if (!member) {
      // If the head count is still below capacity, the free beds must be the reserved ones, and
      // the text says so.
      return refuse(
        ShanmenRepository.getMemberCount() < ShanmenRepository.getCapacity()
          ? '居所床舍已为宗门中身怀六甲的弟子预留，暂不能再收入门人'
          : '宗门居所已满，暂不能再收入门人',
      );
    }
    this.finish();
    return succeed(member.name);
  }

  /** Returns the visitor's name. */
  static decline(arrivalId: string): ActionResult<string> {
    const arrival = this.getById(arrivalId);
    if (!arrival) return refuse(WANDERER_GONE);
    this.finish();
    return succeed(arrival.profile.name);
  }

  private static finish(): void {
    section.state.pending = null;
    // The year runs from the answer, not from the arrival: a visitor who came in month 100 and is
    // declined in 103 puts the next check in 115.
    section.state.nextCheckAtMonth = GameTimeService.totalMonths + MONTHS_PER_YEAR;
    section.commit();
  }

  private static processCurrentMonth(): void {
    const save = getCurrentSave();
    if (!save) return;
    const { state } = section;
    const month = GameTimeService.totalMonths;
    if (state.pending) {
      // A stay that ends this month isn't followed by a roll in the same month.
      if (month >= state.pending.expiresAtMonth) this.finish();
    } else if (month >= state.nextCheckAtMonth) {
      // Set before the roll and whatever its result, so a year without a visitor also uses up its
      // chance.
      state.nextCheckAtMonth = month + MONTHS_PER_YEAR;
      // The sequence goes up even when nobody comes, which gives each roll its own seed.
      state.pending = this.rollArrival(save.setup?.seed ?? 1, month, state.sequence++);
      section.commit();
    }
  }

  private static rollArrival(
    setupSeed: number,
    month: number,
    sequence: number,
  ): WanderingCultivatorArrival | null {
    const members = DiscipleRepository.listLiving();
    // The 0 covers a sect without living members, where `Math.max` would otherwise give minus
    // infinity.
    const bestRealm = Math.max(0, ...members.map(({ realm }) => realm));
    if (bestRealm < MIN_BEST_REALM || ShanmenRepository.getCapacityBlockReason()) return null;
    const sectLevel = ShanmenRepository.getSectLevel();
    // The seed depends only on the save, the month and the sequence, so loading the game and
    // playing the month again gives the same roll.
    const random = mulberry32(mixSeed(setupSeed, month, sequence));
    // The chance is the sect's level plus two, in percent: 5 in 100 at level 3.
    if (random() >= (sectLevel + 2) / 100) return null;
    const seed = mixSeed(sequence, month, 2147483647 * random());
    return {
      id: `wandering_arrival_${sequence.toString(36)}_${month.toString(36)}`,
      createdAtMonth: month,
      expiresAtMonth: month + STAY_MONTHS,
      profile: generateWandererProfile(seed, {
        sectLevel,
        bestRealm,
        takenNames: [...members, ...offspringSection.state.children].map(({ name }) => name),
      }),
    };
  }
}
