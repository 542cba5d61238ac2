import { StartSetupData, type StartSetupRecord } from '../../../core/save/StartSetupData';
import { Time } from '../../../engine/Time';

const LARGEST_SEED = 2147483646;

export type FoundingAnswers = Pick<
  StartSetupRecord,
  'rulerIdentity' | 'rulerMotive' | 'spiritualRoot' | 'talent' | 'origin' | 'pursuit'
>;
export type FoundingNames = Pick<
  StartSetupRecord,
  'rulerName' | 'rulerGender' | 'rulerPortraitSetId' | 'sectName'
>;

/** The one number that every repeatable roll of the new game derives from. */
export function createRandomSeed(): number {
  return Math.floor(LARGEST_SEED * Time.random()) + 1;
}

/** Builds the founding record for both the story and the presets; `marks` precede the answers in its tags. */
export function createFoundingRecord(
  names: FoundingNames,
  answers: FoundingAnswers,
  seed: number,
  marks: readonly string[] = [],
): StartSetupRecord {
  const { rulerIdentity, rulerMotive, spiritualRoot, talent, origin, pursuit } = answers;
  return {
    ...names,
    rulerIdentity,
    rulerMotive,
    spiritualRoot,
    talent,
    foundingToken: origin,
    origin,
    pursuit,
    seed,
    initialTags: [...marks, rulerIdentity, rulerMotive, spiritualRoot, talent, origin, pursuit],
    mode: StartSetupData.pendingGameMode,
  };
}
