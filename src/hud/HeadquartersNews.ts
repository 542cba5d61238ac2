/*
 * Turns relocation events into toasts for as long as the hub exists; `watch` keeps the
 * unsubscriber for the teardown.
 */
import { ToastCenter } from '../core/log/ToastCenter';
import {
  type HeadquartersRelocationEvent,
  PlayerHeadquartersService,
} from '../expansion/territory/PlayerHeadquartersService';
import { formatNumber } from '../ui';
import { HudPart } from './HudPart';

/** Announces the result of a headquarters relocation. */
export class HeadquartersNews extends HudPart {
  override bind(): void {
    this.watch(PlayerHeadquartersService.onChanged(tell));
  }
}

/**
 * Any other kind stays silent. An empty reason gets the general wording just like a missing one,
 * and a missing refund counts as 0.
 */
function tell({ kind, targetName, reason, refundedLingShi = 0 }: HeadquartersRelocationEvent): void {
  if (kind === 'completed') ToastCenter.show(`宗门总驻地已迁至${targetName}`);
  if (kind === 'cancelled') {
    const why = reason || '目标已不再适合迁入';
    ToastCenter.show(`驻地迁移取消：${why}，返还${formatNumber(refundedLingShi)}灵石`, true);
  }
}
