import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isProfessionalPeakHall, listBuildings } from '../../sect/buildings/BuildingCatalog';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { confirm } from '../../ui';
import type { PeakEntry } from '../PeakTable';

/** The question shown before an expansion is spent, and what the peak's own buildings do. */
export function describePeakExpansion({ id, title }: PeakEntry, remaining: number): string {
  const isLast = remaining === 1;
  const buildings = listBuildings().filter(each => each.peak === id && !isProfessionalPeakHall(each.id));
  return [
    isLast ? '当前仅可开辟一峰。' : `当前尚有 ${remaining} 个开峰名额，本次仅可选择一峰。`,
    `是否选择开辟「${title}」？`,
    `确认后该峰永久开放，其余诸峰${isLast ? '恢复为未开通' : '将按剩余名额重新判定'}。`,
    '',
    ...buildings.map(({ name, summary }) => `${name}：${summary}`),
  ].join('\n');
}

/** Asks before a peak is opened, with the clock paused. `done` is called after the player has confirmed. */
export async function openPeakExpansionConfirm(peak: PeakEntry, done: () => void): Promise<void> {
  const { id, title } = peak;
  const isConfirmed = await confirm({
    title: '开 辟 新 峰',
    text: describePeakExpansion(peak, PeakUnlockService.getRemainingExpansionCount()),
    yes: '确认开辟',
    no: '暂 缓',
    pause: () => GameTimeService.acquirePause('PeakExpansionConfirm'),
  });
  if (!isConfirmed) return;
  const result = PeakUnlockService.tryUnlockPeak(id);
  done();
  if (succeededOrToast(result, { highlight: true })) ToastCenter.show(`${title}开辟完成`);
}
