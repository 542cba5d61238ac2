// Not built yet: moving the headquarters; until then the sect stays where it was founded.

export interface HeadquartersRelocationEvent {
  kind: 'started' | 'completed' | 'cancelled';
  fromName: string;
  targetName: string;
  /** Set only when the relocation was cancelled. */
  reason?: string;
  refundedLingShi?: number;
}

export class PlayerHeadquartersService {
  static ensureStarted(): void {}

  static onChanged(_listener: (event: HeadquartersRelocationEvent) => void): () => void {
    return () => {};
  }
}
