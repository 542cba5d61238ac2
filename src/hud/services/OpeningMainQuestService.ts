// Not built yet: the main quest of the first years; until then it never begins.

import type { DiscipleRecord } from '../../members/DiscipleRecord';

export class OpeningMainQuestService {
  static ensureStarted(): void {}

  static onChanged(_listener: () => void): () => void {
    return () => {};
  }

  static getStep(): string {
    return 'complete';
  }

  static getTargetMember(): DiscipleRecord | null {
    return null;
  }

  /** The member screen shows this member. Returns whether the quest was waiting for that. */
  static notifyMemberInspected(_memberId: string): boolean {
    return false;
  }

  static isReadyToClaim(): boolean {
    return false;
  }

  static areRoutineCommissionsUnlocked(): boolean {
    return true;
  }

  static isOpeningAidRequestTask(_taskId: string): boolean {
    return false;
  }

  static notifyTaskHallOpened(): void {}

  static notifyAidRequestInspected(_taskId: string): void {}

  static notifyAidProductCrafted(_productName: string): void {}

  static notifyLegacyActivityCompleted(
    _activity: 'alchemy' | 'refining' | 'talisman' | 'formation' | 'herb_garden' | 'training',
  ): void {}

  static isTargetCandidate(_candidateId: string): boolean {
    return false;
  }

  static getTargetSkillName(): string {
    return '鲜明专长';
  }
}
