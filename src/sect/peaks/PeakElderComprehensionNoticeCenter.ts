/*
 * Provides one shared queue of notices about comprehended scriptures, whose entries carry names as
 * plain strings rather than ids.
 */
import { NoticeQueue } from '../../core/log/NoticeQueue';

export interface ElderComprehensionNotice {
  officeName: string;
  elderName: string;
  gradeName: string;
  targetName: string;
  scriptureName: string;
}

/** Announces the scriptures that elders comprehend. */
export const PeakElderComprehensionNoticeCenter = new NoticeQueue<ElderComprehensionNotice>();
