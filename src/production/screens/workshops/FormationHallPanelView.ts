/*
 * Describes the formation hall to the shared facility panel. It starts from the common crafting
 * description and then replaces the header, the recipe icons and several upgrade and construction
 * texts that don't suit this trade. The finished description is handed to the panel base class
 * through one field.
 */
import { getScriptureIconPath } from '../../../catalogs/screens/library/scripturePictures';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import { FacilityPanelView } from '../facility/FacilityPanelView';
import type { FacilityScreen } from '../facility/FacilityScreen';
import { getLevelGradeName } from '../facility/SlotView';
import type { WorkEffect } from '../facility/workEffect';
import type { CraftWords } from './CraftWords';
import { describeCraftingScreen } from './craftingScreen';
import { describeSuccessOutlook } from './successOutlook';

/**
 * Activity and verb are the same word here, so shared texts built from either one read alike, such
 * as 持续制盘.
 */
const WORDS: CraftWords = {
  room: '阵堂',
  slot: '制阵台',
  place: '工位',
  recipe: '阵图',
  product: '阵盘',
  measure: '件',
  worker: '阵师',
  skill: '阵法',
  peak: '阵峰',
  activity: '制盘',
  verb: '制盘',
  start: '开始制盘',
};

/** A blue aura, with points of light drawn together above the table. */
const GATHERING: WorkEffect = {
  flames: { width: 0.9, height: 0.7, y: 0.24, opacity: 150, tint: 0x8fd0ff },
  motes: {
    color: 0x3f86c4,
    radius: 0.014,
    fromY: 0,
    rise: 0.48,
    spread: [0.42, 0.02],
    endScale: 0.7,
    seconds: 2.2,
  },
};

function describeScreen(): FacilityScreen {
  // Some of the shared wording doesn't fit and is overridden below: the construction facts, for
  // instance, would speak of 可炼制阵盘.
  const base = describeCraftingScreen({
    kind: 'formation',
    words: WORDS,
    source: '阵堂',
    slotNames: ['玄铜制阵台', '赤纹制阵台', '青灵制阵台', '紫霄制阵台', '乾坤制阵台', '太初制阵台'],
    slotsField: 'formationDeskSlots',
    getPaintingPath: grade => `textures/formation/desks/formation_desk_${grade}`,
    workEffect: GATHERING,
    vacantIcon: 'textures/sect_base/logo/zhentang_logo',
    startNodeName: 'StartFormation',
    outlook: describeSuccessOutlook(WORDS, {
      totalName: '制盘成功率',
      detailsTitle: '制盘条件',
      factorNames: { skill: '阵 法', slot: '制阵台', room: '阵 堂' },
      isSkillUnsigned: true,
      notes: {
        locked: '制盘中：以上条件已在开始时锁定，读档后保持不变',
        lockedChance: '制盘条件已在开始时锁定',
        planned: '阵法为主项，神识、气运、制阵台与阵堂共同修正成功率',
      },
    }),
  });
  // Spreading is shallow, so each nested section spreads its own base part again; without that,
  // the fields not named here would be lost. The header is replaced whole and therefore has to
  // supply both of its functions.
  return {
    ...base,
    header: {
      // Shows the grade that the hall's level allows instead of the shared "Lv." figure.
      getFact: ({ level }) => `可制  ${getLevelGradeName(level)}`,
      getButtonText: ({ roomUpgrade }) => (roomUpgrade ? '扩建中' : '升级阵堂'),
    },
    recipes: { ...base.recipes, getIcon: ({ id }) => getScriptureIconPath(getScriptureDefinition(id)!) },
    roomUpgrade: {
      ...base.roomUpgrade,
      note: '扩建完成后提高工位数量与制阵台最高品级。',
      noteAtTop: '阵堂已达仙级，可建造并升级全部15个工位。',
    },
    construction: {
      ...base.construction,
      facts: [
        { name: '可制作阵盘', value: '凡级' },
        { name: '成功率加成', value: '同品阶 +3%' },
      ],
    },
    slotUpgrade: {
      ...base.slotUpgrade,
      limitName: '可制上限',
      // The text is the same for every desk level. The notes after it are copied with only the
      // first entry swapped, which keeps the shared second note about desks below the recipe's
      // grade.
      getBonus: () => ({ name: '成功率加成', value: '每高一阶 +3%' }),
      notes: base.slotUpgrade.notes.with(0, '阵法、神识、气运、制阵台与阵堂共同决定成功率'),
    },
  };
}

export class FormationHallPanelView extends FacilityPanelView {
  protected readonly screen = describeScreen();
}
