import type { MapPoint } from '../../base/MapPoint';
import { getCurrentSave } from './currentSave';

export type GameMode = 'relaxed' | 'challenge';

/** The founding choices, kept whole in every save: the roster and many rolls derive from them. */
export interface StartSetupRecord {
  rulerName: string;
  rulerGender: 'male' | 'female';
  /** Absent in a preset start: the roster picks one then. */
  rulerPortraitSetId?: string;
  sectName: string;
  rulerIdentity: string;
  rulerMotive: string;
  spiritualRoot: string;
  talent: string;
  foundingToken: string;
  origin: string;
  pursuit: string;
  seed: number;
  initialTags: string[];
  mode: GameMode;
}

export const START_PURSUIT_NAMES: Readonly<Record<string, string>> = {
  path_formation: '阵衍乾坤',
  recruitment: '白手兴宗',
  alchemy: '丹道传世',
  crafting: '百炼通神',
  demon_slaying: '武凌九州',
  path_talisman: '符镇山河',
};

/** Carries the founding choices of the game being entered from one scene to the next. */
export class StartSetupData {
  static result: StartSetupRecord | null = null;
  static pendingSaveSlotId: string | null = null;
  static pendingGameMode: GameMode = 'relaxed';
  /** Centre of the cell that the world map last used as the player's headquarters. */
  static playerStartCenter: MapPoint | null = null;

  static clear(): void {
    StartSetupData.result = null;
    StartSetupData.pendingSaveSlotId = null;
    StartSetupData.pendingGameMode = 'relaxed';
    StartSetupData.playerStartCenter = null;
  }
}

/** The running game's setup, or the story's result while the game is still being founded. */
export function getSetup(): StartSetupRecord | null {
  return getCurrentSave()?.setup ?? StartSetupData.result;
}

export const DEFAULT_SECT_NAME = '玄云宗';

export function getSectName(): string {
  return getSetup()?.sectName?.trim() || '本宗';
}
