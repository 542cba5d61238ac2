import { callGuarded } from '../../base/guard';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { HudPart } from '../HudPart';
import type { WorldNoticeKind } from './WorldNoticeKind';

const POLL_SECONDS = 0.25;

/**
 * Shows the world's notices, one panel at a time. Nothing is queued here: every poll asks each kind for what is
 * pending, in real time, so no notice is lost to another panel, a scene change or a stopped clock.
 */
export class WorldNotices extends HudPart {
  private panel: { readonly isOpen: boolean } | null = null;
  private secondsToPoll = 0;

  /** `kinds` is in order of priority. */
  constructor(
    hub: HUDRootBottomNav,
    private readonly kinds: readonly WorldNoticeKind[],
  ) {
    super(hub);
  }

  override bind(): void {
    for (const kind of this.kinds) {
      const unsubscribe = kind.onRaised?.(notice => {
        this.tellWithoutPanel(kind, notice);
        this.secondsToPoll = 0;
      });
      if (unsubscribe) this.watch(unsubscribe);
    }
  }

  override update(deltaSeconds: number): void {
    this.secondsToPoll -= deltaSeconds;
    if (this.panel && !this.panel.isOpen) {
      this.panel = null;
      this.secondsToPoll = 0;
    }
    if (this.secondsToPoll > 0 || this.isBusy) return;
    this.secondsToPoll = POLL_SECONDS;
    for (const kind of this.kinds) callGuarded(kind.name, () => this.offer(kind), undefined);
  }

  /** A half-settled month may still withdraw a notice, and a scene change or the guide would hide it. */
  private get isBusy(): boolean {
    return (
      GameTimeService.isMonthSettlementInProgress() ||
      this.hub.isLoadingScene ||
      TransitionManager.isActive() ||
      this.hub.guide.holdsClock
    );
  }

  private offer(kind: WorldNoticeKind): void {
    const notice = kind.findPending();
    if (notice === null) return;
    if (this.tellWithoutPanel(kind, notice)) this.secondsToPoll = 0;
    else if (!this.panel && !kind.isHeldBack?.(this.hub)) this.panel = kind.open(notice, this.hub);
  }

  /** Returns false, and does nothing, when the notice needs its panel. */
  private tellWithoutPanel(kind: WorldNoticeKind, notice: unknown): boolean {
    const routing = kind.route(notice);
    const mode = routing ? NotificationSettingsService.getMode(routing.item) : 'popup';
    if (mode === 'popup') return false;
    kind.acknowledge(notice);
    if (mode === 'toast' && routing?.toast) ToastCenter.show(routing.toast, routing.isEmphasized);
    return true;
  }
}
