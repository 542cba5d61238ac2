/*
 * Describes the refining room to the shared facility panel. It uses the common crafting
 * description but replaces the success outlook: refining is presented as a draw of the weapon's
 * quality, with factors that shift the chances. While planning, the figures come from the
 * facility's forecast; once the furnace is lit, the factors come from the locked outlook and the
 * result stays hidden until completion.
 */
import type { Fact } from '../../../ui';
import { REFINING_FURNACE_NAMES } from '../../refining/RefiningRoomDescription';
import { FacilityPanelView } from '../facility/FacilityPanelView';
import type { FacilityScreen, OutlookDetails } from '../facility/FacilityScreen';
import { getLevelGradeName, type SlotView } from '../facility/SlotView';
import type { WorkEffect } from '../facility/workEffect';
import type { CraftWords } from './CraftWords';
import { describeCraftingScreen } from './craftingScreen';
import { listCraftingSupplies } from './craftingSlotTexts';
import { formatSigned, getPlanningNote } from './successOutlook';

const WORDS: CraftWords = {
  room: '炼器室',
  slot: '熔炉',
  place: '炉位',
  recipe: '器谱',
  product: '武器',
  measure: '件',
  worker: '炼器师',
  skill: '炼器',
  peak: '器峰',
  activity: '炼器',
  verb: '炼制',
  start: '开炉炼器',
};

/** Sparks shoot from the chimney. */
const BLAZE: WorkEffect = {
  flames: { width: 1.2, height: 1.08, y: 0.07 },
  motes: {
    color: 0xe8641e,
    radius: 0.013,
    fromY: 0.38,
    rise: 0.22,
    spread: [0.03, 0.3],
    endScale: 0.5,
    seconds: 0.9,
  },
  shake: 0.5,
};

const UNREVEALED = '待揭晓';

/**
 * Rounds down to one decimal so that a value isn't overstated: 12.39 becomes 12.3. Negative values
 * move away from zero, -0.25 to -0.3.
 */
function floorToTenth(value: number): number {
  // The tolerance keeps a product such as 6.4 * 10 from falling just below 64.
  return Math.floor(value * 10 + 1e-9) / 10;
}

/**
 * The working state is answered before any forecast is asked for, so the summary can't give away
 * the quality early.
 */
function getQualitySummary({ facility, slot, state }: SlotView): Fact {
  if (state === 'working') return { name: '品相判定', value: UNREVEALED };
  const forecast = facility.forecast(slot);
  return { name: '品相加成', value: forecast?.qualified ? formatSigned(Math.floor(forecast.total)) : '--' };
}

/**
 * The entries keep the order in which they are written, lowest quality first. Each chance is cut
 * separately, so the parts may fall short of their sum: 33.35, 33.35 and 33.3 each show as 33.3,
 * or 99.9 in all.
 */
function describeChances({ facility, slot }: SlotView): string {
  const forecast = facility.forecast(slot);
  if (!forecast?.qualified) return '--';
  const { lower, middle, upper, supreme } = forecast.qualityChances!;
  return Object.entries({ 下: lower, 中: middle, 上: upper, 极: supreme })
    .map(([quality, chance]) => `${quality}${floorToTenth(chance)}%`)
    .join('｜');
}

function getQualityNote(view: SlotView): string {
  const obstacle = getPlanningNote(WORDS, view);
  if (obstacle) return obstacle;
  // The assertion relies on getPlanningNote having returned a text whenever there is no forecast.
  const { effectiveSkill, requiredSkill } = view.facility.forecast(view.slot)!;
  return `炼器 ${Math.floor(effectiveSkill)} / ${requiredSkill}；五项加成调整概率，开炉时随机抽取品相`;
}

function getQualityDetails(view: SlotView): OutlookDetails {
  const { facility, slot } = view;
  const isLit = view.state === 'working';
  // A lit furnace reads the factors fixed at the start, so later changes to the member or the room
  // don't alter the table.
  const factors = (isLit ? facility.getLockedOutlook(slot) : facility.forecast(slot))?.factors;
  // Only a missing factor becomes "--"; a factor of 0 is still printed as a number.
  const factor = (name: string, value?: number) => ({
    name,
    value: value === undefined ? '--' : formatSigned(floorToTenth(value)),
  });
  return {
    title: '品相判定',
    factors: [
      factor('炼器加成', factors?.skill),
      factor('神识加成', factors?.divineSense),
      factor('气运加成', factors?.fortune),
      factor('熔炉加成', factors?.slot),
      factor('地火加成', factors?.room),
      { name: '开炉判定', value: isLit ? '已锁定，完成后揭晓' : '开炉时生成' },
    ],
    total: isLit
      ? { name: '品相结果', value: UNREVEALED }
      : { name: '品相概率', value: describeChances(view) },
    note: isLit ? '' : getQualityNote(view),
  };
}

function describeScreen(): FacilityScreen {
  const base = describeCraftingScreen({
    kind: 'refining',
    words: WORDS,
    source: '地火',
    slotNames: REFINING_FURNACE_NAMES,
    slotsField: 'refiningFurnaceSlots',
    getPaintingPath: grade => `textures/refining/furnaces/refining_furnace_${grade}`,
    workEffect: BLAZE,
    vacantIcon: 'textures/scripture/jianqipu',
    startNodeName: 'StartAlchemy',
    outlook: { getSummary: getQualitySummary, getDetails: getQualityDetails },
  });
  const { recipes, workers, roomUpgrade, slotUpgrade } = base;
  // Entries are replaced by position: index 1 is the source level in the room facts and the
  // success bonus in the construction facts. Reordering those lists in craftingScreen would
  // overwrite the wrong rows here.
  return {
    ...base,
    recipes: { ...recipes, opensAtWork: false },
    workers: { ...workers, opensAtWork: false },
    // Differs from the shared version in the third argument, the text for a furnace with no recipe
    // chosen.
    getSupplies: view => listCraftingSupplies(WORDS, view, '选择器谱后显示产物'),
    roomUpgrade: {
      ...roomUpgrade,
      facts: roomUpgrade.facts.with(1, ['地火品级', getLevelGradeName]),
      note: '扩建完成后地火同步升阶，并提高工位数量与熔炉最高品级。',
      noteAtTop: '炼器室与地火已达仙级，可建造并升级全部15个熔炉工位。',
    },
    construction: {
      ...base.construction,
      facts: base.construction.facts.with(1, { name: '品相加成', value: '同级器谱 +3' }),
      getStartedText: slotNumber => `第${slotNumber}工位开始建造玄铁熔炉`,
    },
    slotUpgrade: {
      ...slotUpgrade,
      // A furnace two grades above the recipe gives 3 + 2×3 = +9; five grades above gives 3 + 5×3
      // = +18, the maximum named in the note.
      getBonus: () => ({ name: '品相加成', value: '同级+3，每高一级再+3' }),
      notes: slotUpgrade.notes.with(0, '品相加成：同品阶+3，每高一阶再+3，最高+18'),
    },
  };
}

export class RefiningRoomPanelView extends FacilityPanelView {
  protected readonly screen = describeScreen();
}
