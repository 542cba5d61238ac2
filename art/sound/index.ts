/*
 * Nothing is rendered until an entry is called; the two pieces then give a promise of their mixed,
 * encoded loop, while the click returns its bytes directly.
 */
import { BATTLE_PLAIN, battleRhymeVoices } from './battleRhyme';
import { woodClick } from './click';
import { encodeLoop, encodePlain } from './encode';
import { MAIN_HALL, mainThemeVoices } from './mainTheme';
import { mix } from './mix';

/** The generator of each sound, keyed by path suffix. */
export const files = {
  main_theme: () => encodeLoop(mix(Object.values(mainThemeVoices()), MAIN_HALL)),
  xianxia_battle_rhyme: () => encodeLoop(mix(Object.values(battleRhymeVoices()), BATTLE_PLAIN)),
  ui_click: () => encodePlain(woodClick()),
};
