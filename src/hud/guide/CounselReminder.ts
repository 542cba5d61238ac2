import { ToastCenter } from '../../core/log/ToastCenter';
import { perSave } from '../../core/save/currentSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { listCounsels } from '../../sect/counsel/listCounsels';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import { findInPopups } from '../../ui';
import { HudPart } from '../HudPart';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';

const QUIET_MONTHS = 2 * MONTHS_PER_YEAR;

/** The month in which the player last saw or heard what can be done. */
const getWatch = perSave(() => ({ informedAtMonth: GameTimeService.totalMonths }));

function restartWatch(): void {
  getWatch().informedAtMonth = GameTimeService.totalMonths;
}

/**
 * Takes over when the main quest no longer says what to do next: a player who hasn't opened the main hall for two years hears
 * the first of the counsels that are listed there.
 */
export class CounselReminder extends HudPart {
  /** Set once a month, so that the sect isn't read in every frame. */
  private isDue = false;

  override bind(): void {
    this.watch(
      this.hub.panels.onSelected(panel => {
        if (panel !== 'mainHall') return;
        restartWatch();
        this.isDue = false;
      }),
      GameTimeService.onMonthPassed(() => this.review(), { label: 'CounselReminder', phase: 'ui' }),
    );
  }

  override update(): void {
    if (!this.isDue || this.isBusy) return;
    this.isDue = false;
    const [counsel] = listCounsels(SectAdvancementService.getSnapshot());
    if (!counsel?.place) return;
    restartWatch();
    ToastCenter.show(`主殿建言：${counsel.text}`);
  }

  private review(): void {
    if (OpeningMainQuestService.getStep() !== 'complete') restartWatch();
    this.isDue = GameTimeService.totalMonths - getWatch().informedAtMonth >= QUIET_MONTHS;
  }

  /** While time stands still or a war runs by days, the player has something else in mind. */
  private get isBusy(): boolean {
    return (
      !GameTimeService.isFlowing() ||
      GameTimeService.timeUnit === 'day' ||
      GameTimeService.isMonthSettlementInProgress() ||
      TransitionManager.isActive() ||
      findInPopups(() => true) !== null
    );
  }
}
