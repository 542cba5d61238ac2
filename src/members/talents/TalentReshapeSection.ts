import type { Grade } from '../../base/Grade';
import { SaveSection } from '../../core/save/SaveSection';

/** A reroll result that the player has yet to accept or discard. */
export interface PendingTalentReshape {
  originalId: string;
  candidateId: string;
  grade: Grade;
}

interface TalentReshapeSlotState {
  dateKey?: string;
  used?: number;
  pending?: PendingTalentReshape;
}

/** By talent slot number. */
export type PersonReshapeState = Record<string, TalentReshapeSlotState | undefined>;

/** By the person's key. */
export type TalentReshapeState = Record<string, PersonReshapeState | undefined>;

declare module '../../core/save/GameSave' {
  interface GameSave {
    talentReshaping?: TalentReshapeState;
  }
}

export const talentReshapeSection: SaveSection<'talentReshaping', TalentReshapeState> = new SaveSection({
  key: 'talentReshaping',
  create: () => ({}),
});
