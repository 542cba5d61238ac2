import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { button, Popup, text } from '../../ui';
import type { PeakEntry } from '../PeakTable';

/** What the player is told before he spends an expansion. */
export function describePeakExpansion(title: string, remaining: number): string {
  const isLast = remaining === 1;
  return [
    isLast ? '当前仅可开辟一峰。' : `当前尚有 ${remaining} 个开峰名额，本次仅可选择一峰。`,
    `是否选择开辟「${title}」？`,
    `确认后该峰永久开放，其余诸峰${isLast ? '恢复为未开通' : '将按剩余名额重新判定'}。`,
  ].join('\n');
}

/** Asks before a peak is opened for good; time stands while it is open. `done` is called when the peak was decided on. */
export function openPeakExpansionConfirm({ id, title }: PeakEntry, done: () => void): Popup {
  const popup = new Popup({
    width: 820,
    height: 560,
    title: '开 辟 新 峰',
    pause: () => GameTimeService.acquirePause(),
  });
  const question = describePeakExpansion(title, PeakUnlockService.getRemainingExpansionCount());
  text(popup.body, question, { y: 20, width: 740, height: 230, wrap: true, size: 29, lineHeight: 50 });
  const unlock = () => {
    const result = PeakUnlockService.tryUnlockPeak(id);
    popup.close();
    done();
    if (result.ok) ToastCenter.show(`${title}开辟完成`);
    else ToastCenter.show(result.reason || `${title}开辟失败`, true);
  };
  const place = { y: -185, width: 280 };
  button(popup.body, '暂 缓', () => popup.close(), { ...place, name: 'Cancel', x: -170, kind: 'plain' });
  button(popup.body, '确认开辟', unlock, { ...place, name: 'Confirm', x: 170 });
  return popup.open();
}
