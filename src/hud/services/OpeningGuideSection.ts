/*
 * Keeps the opening guide's progress in the save as one step name, beginning at `world_intro`.
 */
import { SaveSection } from '../../core/save/SaveSection';

export const OPENING_GUIDE_STEPS = [
  'world_intro',
  'enter_sect',
  'sect_intro',
  'open_members',
  'choose_peak_master',
  'member_intro',
  'complete',
] as const;
/**
 * Derived from the list, so a step added there is at once a valid value here; `as const` keeps the
 * names from widening to `string`.
 */
export type OpeningGuideStep = (typeof OPENING_GUIDE_STEPS)[number];

export interface OpeningGuideState {
  version: number;
  step: OpeningGuideStep;
}

export function createInitialOpeningGuideState(): OpeningGuideState {
  return { version: 1, step: 'world_intro' };
}

export function createCompletedOpeningGuideState(): OpeningGuideState {
  return { version: 1, step: 'complete' };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    openingGuide: OpeningGuideState;
  }
}

export const openingGuideSection: SaveSection<'openingGuide', OpeningGuideState> = new SaveSection({
  key: 'openingGuide',
  create: createInitialOpeningGuideState,
});
