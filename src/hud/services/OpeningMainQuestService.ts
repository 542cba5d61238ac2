// Not built yet: the main quest of the first years; until then it never begins.

export class OpeningMainQuestService {
  static ensureStarted(): void {}

  static onChanged(_listener: () => void): () => void {
    return () => {};
  }

  static isTargetCandidate(_candidateId: string): boolean {
    return false;
  }

  static getTargetSkillName(): string {
    return '鲜明专长';
  }
}
