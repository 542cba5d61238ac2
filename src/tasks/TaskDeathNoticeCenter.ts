import { type NoticePresenter, NoticeQueue } from '../core/log/NoticeQueue';
import { GameTimeService } from '../core/time/GameTimeService';

export interface FallenMemberNotice {
  taskTitle: string;
  locationName: string;
  fallenNames: string[];
  enemyName: string;
  /** How the fight ended, in one sentence. */
  battleReport: string;
}

/** Announces the members who fell on a commission. Time stands still while a notice is shown. */
export class TaskDeathNoticeCenter {
  private static readonly queue = new NoticeQueue<FallenMemberNotice>(() =>
    GameTimeService.acquirePause('TaskDeathNoticeCenter'),
  );

  static show(notice: FallenMemberNotice): void {
    if (notice.fallenNames.length > 0) TaskDeathNoticeCenter.queue.show(notice);
  }

  static register(presenter: NoticePresenter<FallenMemberNotice> | null): void {
    TaskDeathNoticeCenter.queue.register(presenter);
  }
}
