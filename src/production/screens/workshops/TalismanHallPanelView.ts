/*
 * Describes the talisman hall to the shared facility panel. Words, desk names, the glow effect and
 * the success labels are fed into describeCraftingScreen, whose result is used as it comes. The
 * panel class adds nothing but this description.
 */
import { palette } from '../../../ui';
import { FacilityPanelView } from '../facility/FacilityPanelView';
import type { FacilityScreen } from '../facility/FacilityScreen';
import type { WorkEffect } from '../facility/workEffect';
import type { CraftWords } from './CraftWords';
import { describeCraftingScreen } from './craftingScreen';
import { describeSuccessOutlook } from './successOutlook';

/**
 * Product and skill share the word 符箓, so a recipe row shows it as the skill in front of the
 * requirement, while other texts use it for the goods.
 */
const WORDS: CraftWords = {
  room: '制符堂',
  slot: '符案',
  place: '工位',
  recipe: '符谱',
  product: '符箓',
  measure: '张',
  worker: '制符师',
  skill: '符箓',
  peak: '符峰',
  activity: '制符',
  verb: '炼制',
  start: '开案制符',
};

/** A golden aura, with specks of cinnabar rising from the paper. */
const GLOW: WorkEffect = {
  flames: { width: 0.95, height: 0.7, y: 0.24, opacity: 120 },
  motes: {
    color: palette.cinnabar,
    radius: 0.012,
    fromY: 0,
    rise: 0.5,
    spread: [0.12, 0.36],
    endScale: 0.6,
    seconds: 2.4,
  },
};

function describeScreen(): FacilityScreen {
  return describeCraftingScreen({
    kind: 'talisman',
    words: WORDS,
    source: '灵韵',
    slotNames: ['玄铜符案', '赤纹符案', '青灵符案', '紫霄符案', '乾坤道案', '太初仙案'],
    slotsField: 'talismanDeskSlots',
    // Needs one desk texture for each Grade value, since the grade is used unchanged as the
    // suffix.
    getPaintingPath: grade => `textures/talisman/desks/talisman_desk_${grade}`,
    workEffect: GLOW,
    vacantIcon: 'textures/scripture/fupu_empower',
    startNodeName: 'StartTalisman',
    outlook: describeSuccessOutlook(WORDS, {
      totalName: '最终成功率',
      detailsTitle: '成功率影响',
      factorNames: { skill: '符 箓', slot: '符 案', room: '灵 韵' },
      notes: {
        locked: '炼制中：以上为开案时锁定构成，读档后保持不变',
        lockedChance: '炼制结果已按开案时成功率锁定',
        planned: '成功率最高为100%，最低为5%',
      },
    }),
  });
}

export class TalismanHallPanelView extends FacilityPanelView {
  /**
   * Each panel builds its own description when it is created.
   */
  protected readonly screen = describeScreen();
}
