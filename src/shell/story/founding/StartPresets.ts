/*
 * Defines ready-made foundings, one per pursuit, and turns a chosen one into a full founding
 * record. The table is built when the module loads, and each summary is put together from the
 * titles in the option tables. On request a preset is looked up by its pursuit, and the seed then
 * determines gender and names, so the same pursuit and seed give the same ones.
 */
import { parkMiller } from '../../../base/random';
import type { StartSetupRecord } from '../../../core/save/StartSetupData';
import { createFoundingRecord, createRandomSeed, type FoundingAnswers } from './FoundingRecord';
import { createRandomRulerName, createRandomSectName } from './StartNames';
import {
  START_IDENTITY_OPTIONS,
  START_MOTIVE_OPTIONS,
  START_SPIRITUAL_ROOT_OPTIONS,
  START_TALENT_OPTIONS,
  START_TOKEN_OPTIONS,
  type StartSetupOption,
} from './StartSetupOptions';

/** A founding whose first five answers suit the pursuit. */
export interface StartPreset extends Readonly<FoundingAnswers> {
  readonly label: string;
  /** Two lines that name the five answers. */
  readonly summary: string;
}

/**
 * Throws on an unknown id. As the presets are built on loading, a mistyped answer shows up at once
 * and not only when a player picks that preset.
 */
function titleIn(table: readonly StartSetupOption[], id: string): string {
  const option = table.find(each => each.id === id);
  if (!option) throw new Error(`[StartPresets] no founding choice is called ${id}`);
  return option.title;
}

/**
 * The answers are positional and all strings, so the compiler can't notice two that are swapped.
 * The lookups below do, unless the id also exists in the other table.
 */
function preset(
  pursuit: string,
  label: string,
  ...answers: readonly [identity: string, motive: string, root: string, talent: string, origin: string]
): StartPreset {
  const [rulerIdentity, rulerMotive, spiritualRoot, talent, origin] = answers;
  // Identity, motive and root form the first line of the summary, talent and origin the second.
  const first = [
    titleIn(START_IDENTITY_OPTIONS, rulerIdentity),
    titleIn(START_MOTIVE_OPTIONS, rulerMotive),
    titleIn(START_SPIRITUAL_ROOT_OPTIONS, spiritualRoot),
  ];
  const second = [titleIn(START_TALENT_OPTIONS, talent), titleIn(START_TOKEN_OPTIONS, origin)];
  const summary = `${first.join(' · ')}\n${second.join(' · ')}`;
  return Object.freeze({
    pursuit,
    label,
    rulerIdentity,
    rulerMotive,
    spiritualRoot,
    talent,
    origin,
    summary,
  });
}

/**
 * Each pursuit may occur only once, since the lookup below takes the first match. It must also
 * have an entry in START_PURSUIT_NAMES, from which the dialog titles its cards.
 */
export const START_PRESETS: readonly StartPreset[] = Object.freeze([
  preset(
    'path_formation',
    '阵法开局',
    'hidden_disciple',
    'spiritual_sense',
    'earth',
    'formation',
    'ore_sect',
  ),
  preset('recruitment', '招募经营开局', 'wealthy_merchant', 'authority', 'wood', 'medicine', 'fallen_legacy'),
  preset('alchemy', '炼丹开局', 'hidden_disciple', 'spiritual_sense', 'fire', 'alchemy', 'mortal_foundation'),
  preset('crafting', '炼器开局', 'hidden_disciple', 'spiritual_sense', 'metal', 'crafting', 'ore_sect'),
  preset('demon_slaying', '武宗开局', 'war_returnee', 'physique', 'metal', 'sword', 'frontier'),
  preset(
    'path_talisman',
    '符箓开局',
    'hidden_disciple',
    'spiritual_sense',
    'water',
    'talisman',
    'hidden_sect',
  ),
]);

/** The founding that a preset stands for; gender and names follow from the seed. */
export function createPresetStartSetupResult(pursuit: string, seed = createRandomSeed()): StartSetupRecord {
  const answers = START_PRESETS.find(each => each.pursuit === pursuit);
  if (!answers) throw new Error(`[StartPresets] no preset for the pursuit ${pursuit}`);
  // One generator serves all draws in a fixed order: gender, surname, given name, then stem and
  // suffix of the sect. Adding or moving a draw would change what existing seeds produce.
  const draw = parkMiller(seed);
  const rulerGender = draw() < 0.5 ? 'male' : 'female';
  const rulerName = createRandomRulerName(draw, rulerGender);
  const sectName = createRandomSectName(draw);
  // For the pursuit alchemy the tags become preset_start, hidden_disciple, spiritual_sense, fire,
  // alchemy, mortal_foundation, alchemy: the mark, the five answers and the pursuit. No portrait
  // set is chosen here.
  return createFoundingRecord({ rulerName, rulerGender, sectName }, answers, seed, ['preset_start']);
}
