/*
 * Describes the alchemy room to the shared facility panel. The trade's words, furnace names, fire
 * effect and success labels go through describeCraftingScreen, and its result is used without
 * overrides. WORDS is passed both to the screen and to the success outlook, so the two parts speak
 * in the same terms.
 */
import { ALCHEMY_FURNACE_NAMES } from '../../alchemy/AlchemyRoomDescription';
import { FacilityPanelView } from '../facility/FacilityPanelView';
import type { FacilityScreen } from '../facility/FacilityScreen';
import type { WorkEffect } from '../facility/workEffect';
import { LEARNING_VALUE_RULE } from '../popups/outlookPopup';
import type { CraftWords } from './CraftWords';
import { describeCraftingScreen } from './craftingScreen';
import { describeSuccessOutlook } from './successOutlook';

/**
 * The shared texts splice these words into sentences, as in 当前丹炉没有可炼制的已收录丹方, so each one must read
 * well in mid-sentence and carry no punctuation.
 */
const WORDS: CraftWords = {
  room: '炼丹房',
  slot: '丹炉',
  place: '炉位',
  recipe: '丹方',
  product: '丹药',
  measure: '颗',
  worker: '炼丹弟子',
  skill: '丹道',
  peak: '丹峰',
  activity: '炼丹',
  verb: '炼制',
  start: '开炉炼丹',
};

/** The furnace rattles in its fire, and smoke curls from the lid. */
const SIMMER: WorkEffect = {
  flames: { width: 1.24, height: 1.12, y: 0.07 },
  motes: {
    color: 0xb9b0a2,
    radius: 0.022,
    fromY: 0.36,
    rise: 0.22,
    spread: [0.01, 0.14],
    endScale: 2.6,
    seconds: 2.8,
  },
  shake: 1.1,
};

function describeScreen(): FacilityScreen {
  return describeCraftingScreen({
    kind: 'alchemy',
    words: WORDS,
    source: '地火',
    slotNames: ALCHEMY_FURNACE_NAMES,
    slotsField: 'alchemyFurnaceSlots',
    // The grade value itself ends the file name, so the textures must be named after Grade values,
    // not level numbers.
    getPaintingPath: grade => `textures/alchemy/furnaces/alchemy_furnace_${grade}`,
    workEffect: SIMMER,
    vacantIcon: 'textures/scripture/scripture_icon_danfang',
    startNodeName: 'StartAlchemy',
    outlook: describeSuccessOutlook(WORDS, {
      totalName: '最终成功率',
      detailsTitle: '炼丹详情',
      factorNames: { skill: '丹 道', slot: '丹 炉', room: '地 火' },
      notes: {
        locked: '炼制中：以上为开炉时锁定构成，读档后保持不变',
        lockedChance: '炼制结果已按开炉时成功率锁定',
        planned: '成功率最高为100%，最低为5%',
      },
      learningRules: [
        '需修丹道功法；按实际丹道计算需求，满后基础丹道 +1。',
        LEARNING_VALUE_RULE,
        '每月基础14；师授至多+50%，开炉锁定；失败减半。',
      ],
    }),
  });
}

export class AlchemyRoomPanelView extends FacilityPanelView {
  /**
   * Field initializers run after the base constructor has returned, so that constructor can't read
   * the screen yet.
   */
  protected readonly screen = describeScreen();
}
