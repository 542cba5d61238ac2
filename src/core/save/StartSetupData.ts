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

interface ItemReward {
  itemId: string;
  count: number;
}

const COMMON_HERBS = [
  'hemostatic_grass',
  'clear_heart_grass',
  'detox_grass',
  'tranquil_flower',
  'mountain_ginseng',
  'water_heart_grass',
  'desert_thorn_grass',
  'bitter_cold_grass',
];
const COMMON_ORES = ['iron_ore', 'copper_ore', 'tin_ore', 'lead_ore', 'zinc_ore', 'quartz_ore'];

function each(itemIds: readonly string[], count: number): ItemReward[] {
  return itemIds.map(itemId => ({ itemId, count }));
}

export const START_ORIGIN_ITEM_REWARDS: Readonly<Record<string, readonly ItemReward[]>> = {
  fallen_legacy: [],
  mortal_foundation: each(COMMON_HERBS, 120),
  ancient_site: [...each(COMMON_HERBS, 60), ...each(COMMON_ORES, 80)],
  hidden_sect: each(
    [
      'talisman_refined_guard',
      'talisman_refined_speed',
      'talisman_refined_blink',
      'talisman_refined_explore',
      'talisman_refined_formation_break',
    ],
    1,
  ),
  ore_sect: each(COMMON_ORES, 160),
  frontier: each(
    ['pill_xuduan', 'talisman_refined_guard', 'talisman_refined_speed', 'talisman_refined_explore'],
    1,
  ),
};

export const GAME_MODE_INTRODUCTIONS: Readonly<Record<GameMode, { tagline: string; description: string }>> = {
  relaxed: {
    tagline: '闲看云起 · 静养仙门',
    description: '择一处青山，育几代门人。\n炼丹授业，静候宗门渐兴。',
  },
  challenge: {
    tagline: '群宗环伺 · 旧怨日深',
    description: '仙途纷争难避，\n欲守一方山门，\n须有迎战群雄的底气。',
  },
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
