import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { GameNode } from '../../engine';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { getSectLevelDefinition } from '../../sect/SectLevelConfig';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import { HudPart } from '../HudPart';
import { reminderDot } from '../reminderDot';
import { SectGround } from './SectGround';

/** The upper outer corner of the signboard. */
const DOT = { name: 'AdvancementReminder', x: 30, y: 46, size: 46 } as const;

/**
 * Says when the sect can rise a level: with one toast, and with a dot at the main hall for as long as it is true. The dot
 * also shows that the sect has no master, whose seat the player fills there.
 */
export class AdvancementReminder extends HudPart {
  /** Null on the peaks and on the world map. */
  private dot: GameNode | null = null;
  private isStale = true;

  override bind(): void {
    const sign = SectGround.findBuilding(this.hub.node.parent, 'mainHall')?.find('Sign');
    this.dot = sign ? reminderDot(sign, DOT) : null;
    const refresh = () => this.refresh();
    this.watch(
      EconomyRepository.onChanged(refresh),
      DiscipleRepository.onChanged(refresh),
      SectAdvancementService.onAdvanced(refresh),
      GameTimeService.onMonthPassed(refresh, { label: 'HUDRootBottomNav.advancement', phase: 'ui' }),
    );
  }

  override refresh(): void {
    this.isStale = true;
  }

  /** Any number of changes cause one comparison; none while a month is half settled or the toast would be hidden. */
  override update(): void {
    if (!this.isStale || GameTimeService.isMonthSettlementInProgress() || TransitionManager.isActive())
      return;
    this.isStale = false;
    const snapshot = SectAdvancementService.getSnapshot();
    if (this.dot) this.dot.active = snapshot.canAdvance || !DiscipleRepository.getSectMaster();
    const level = SectAdvancementService.takeAnnouncement(snapshot);
    if (level === null) return;
    ToastCenter.show(`宗门可晋升${getSectLevelDefinition(level).numeral}阶，请到主殿升级`, true);
  }
}
