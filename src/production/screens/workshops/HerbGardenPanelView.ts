/*
 * Describes the herb garden to the shared facility panel, written out in full rather than derived
 * from the crafting description. Its functions take a SlotView and turn the slot, seed and
 * caretaker into card texts, picker rows, supplies and harvest figures. Numbers come from the
 * facility: a forecast while planning, and the outlook locked at the start once a crop is growing.
 * Skill obstacles are worded in both pickers, so a seed is checked against the caretaker and a
 * caretaker against the seed.
 */
import { compareNames } from '../../../base/collation';
import { GRADE_NAMES } from '../../../base/Grade';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getBuildingLevelConfig } from '../../../sect/buildings/BuildingCatalog';
import { type Fact, formatCost, formatNumber, palette } from '../../../ui';
import { getHerbGardenTalentEntries, HERB_FIELD_NAMES } from '../../herbs/HerbGardenRules';
import { getGradeRank } from '../../ProductionSlot';
import { FacilityPanelView } from '../facility/FacilityPanelView';
import type {
  ByState,
  FacilityScreen,
  OutlookDetails,
  RecipeChoice,
  SlotCardTexts,
  SupplyList,
  WorkerChoice,
} from '../facility/FacilityScreen';
import type { SlotView } from '../facility/SlotView';
import { getShownSkill } from '../popups/workerPicker';
import { getUnlockLevel } from './craftingSlotTexts';
import { describeMaterialSource, getSourceHint } from './materialSources';

/**
 * Indexed by field level minus one, so the order must follow the levels.
 */
const FIELD_FILES = ['qingmu', 'yunlu', 'juling', 'dimai', 'sishi', 'wanchun'];
const HERB_ICON = 'textures/world/resource_icons/herbs/HemostasisGrass';
const STATE_NAMES: ByState = { working: '培育中', upgrading: '升级中', building: '开辟中' };
const FALLOW_COLOR = 0x7d8471;
const LACKS_SKILL = '药道不足';

/**
 * Gives one refusal text to all three busy states, for choices that are blocked for the same
 * reason in each.
 */
const whileBusy = (text: string): ByState => ({ working: text, upgrading: text, building: text });
/**
 * Both assertions expect a configured level that defines herbFieldSlots; a level outside the
 * catalog would throw here.
 */
const countListedSlots = (level: number) => getBuildingLevelConfig('herbGarden', level)!.herbFieldSlots!;
/**
 * States without an entry in STATE_NAMES show their waiting text, or 空闲 when there is none.
 */
const getStateName = ({ state, waitText }: SlotView) => STATE_NAMES[state] ?? (waitText || '空闲');

/**
 * Locked and empty slots return early with texts of their own. Of the rest, a field that is not
 * built yet keeps the vacant title while its badge already names the work, such as 开辟中 with the
 * months left.
 */
function describeCard(view: SlotView): SlotCardTexts {
  const { state, slot, name, monthsLeft } = view;
  if (state === 'locked') {
    return { title: '未解锁药田', line: '升级药圃后解锁', note: `需药圃Lv.${getUnlockLevel(view)}` };
  }
  if (state === 'empty') return { title: '空置药田', line: '开辟药田' };
  return {
    title: slot.built ? `${name}  Lv.${slot.level}` : '空置药田',
    badge: getStateName(view),
    line: state === 'idle' ? '选择种植' : `剩余${monthsLeft}个月`,
  };
}

const SEEDS: RecipeChoice = {
  rowTitle: '选择种源',
  pickerTitle: '选择种源',
  pickerName: 'SeedPicker',
  vacantText: '尚未选择种源',
  vacantIcon: HERB_ICON,
  emptyListText: '库房中没有当前药田可培育的草药',
  sourceText: '草药可在世界地图的图鉴中寻踪，占下产地后每月入库。',
  busyTexts: whileBusy('培育或升级期间不能更换种源'),
  refusedText: '当前药田无法选择该种源',
  formatName: ({ name, grade }) => `${name}·${GRADE_NAMES[grade]}`,
  // Highest grade first. Equal grades give a difference of 0, which is falsy, so the comparison
  // falls through to the name.
  compare: (a, b) => getGradeRank(b.grade) - getGradeRank(a.grade) || compareNames(a.name, b.name),
  getSummary: ({ facility, worker }) =>
    worker ? `${worker.name} 药道${getShownSkill(facility, worker)}` : '尚未选择照料弟子',
  // The seed is judged by a forecast for this slot. With no forecast there is nothing to judge, so
  // the row carries no obstacle.
  describe({ facility, slot }, seed) {
    const { id, name, months, requirement } = seed;
    const detail = `库存 ${formatNumber(InventoryRepository.getQuantity(id))}　·　培育 ${months} 个月　·　药道≥${requirement}`;
    const forecast = facility.forecast(slot, seed);
    if (!forecast || forecast.qualified) return { detail };
    // Rounding down keeps the message consistent: an effective skill of 29.6 against a requirement
    // of 30 reads 29, where rounding to nearest would show 30 and seem to meet it.
    const reason = `${name}需要药道${requirement}，当前药道${Math.floor(forecast.effectiveSkill)}`;
    return { detail, obstacle: { mark: LACKS_SKILL, reason } };
  },
  getChosenToast: ({ name }) => `已选择${name}`,
};

const CARETAKERS: WorkerChoice = {
  rowTitle: '照料弟子',
  pickerTitle: '选择照料弟子',
  vacantText: '尚未安排照料弟子',
  vacantNote: '药道、神识与气运共同影响收获数量',
  emptyListText: '丹峰暂无可安排的照料弟子',
  busyTexts: whileBusy('培育或升级期间不能更换照料弟子'),
  refusedText: '该成员当前无法照料药田',
  listsAttributes: true,
  // Passes the candidate to the forecast explicitly, so members are judged before they are
  // assigned. Without a seed there is no requirement to fail, and nobody is marked.
  getObstacle({ facility, slot, recipe: seed }, member) {
    if (!seed || facility.forecast(slot, seed, member)!.qualified) return undefined;
    const skill = getShownSkill(facility, member);
    return {
      mark: LACKS_SKILL,
      reason: `${seed.name}需要药道${seed.requirement}，${member.name}当前药道${skill}`,
    };
  },
  getChosenToast: ({ name }) => `已安排${name}照料药田`,
};

/**
 * The locked total wins over the forecast, so the figure for a growing crop doesn't follow later
 * changes in skill. An unqualified forecast shows "--" instead of a number that could not be
 * harvested.
 */
function getHarvestSummary({ facility, slot, recipe: seed }: SlotView): Fact {
  const forecast = facility.forecast(slot);
  const total = facility.getLockedOutlook(slot)?.total ?? (forecast?.qualified ? forecast.total : '--');
  return { name: '预计收获', value: seed ? `${seed.name} × ${total}` : '尚未选择种源' };
}

/**
 * Returns a plain sentence instead of a table when there is nothing to break down: no seed, no
 * forecast, or too little skill.
 */
function getHarvestDetails({ facility, slot, state, recipe: seed }: SlotView): OutlookDetails | string {
  const forecast = facility.forecast(slot);
  if (!seed || !forecast) return '请先选择种源与照料弟子';
  if (!forecast.qualified) return `${seed.name}需要药道${seed.requirement}`;
  const locked = facility.getLockedOutlook(slot);
  // Takes the yield fixed at planting if there is one. The note below follows the same value, so
  // the table and its explanation agree on which figures are shown.
  const harvest = (locked ?? forecast).herbYield!;
  return {
    title: '收获与药道成长',
    factors: [
      { name: '药田产量', value: `+${harvest.fieldBonus}` },
      { name: '药道影响', value: `+${harvest.yaodaoBonus}` },
      { name: '神识影响', value: `+${harvest.divineSenseBonus}` },
      { name: '气运影响', value: `+${harvest.fortuneBonus}` },
      { name: '天赋影响', value: `+${harvest.talentPercent}%（+${harvest.talentBonus}）` },
    ],
    total: { name: state === 'working' ? '本轮收获' : '预计收获', value: `${seed.name} × ${harvest.total}` },
    note: locked
      ? '培育中：以上为开始培育时锁定的本轮收获构成'
      : '药田、药道、神识、气运与天赋均按当前固定数值结算',
  };
}

function getSupplies({ recipe: seed, worker }: SlotView): [SupplyList, SupplyList] {
  const quantity = seed ? InventoryRepository.getQuantity(seed.id) : 0;
  // Tells "no seed chosen" from "none in stock", since quantity is 0 in both cases. Only the
  // second adds the lines on where the herb is found, and the null check is what lets them read
  // seed.id.
  const isShort = seed !== null && quantity === 0;
  // Planting uses a single seed herb, hence the cost of 1 set against the stock.
  const stock = seed ? `${seed.name}  ${formatCost(quantity, 1)}` : '尚未选择';
  const talents = getHerbGardenTalentEntries(worker).map(({ name, description }) => ({
    text: `${name}：${description}`,
    color: palette.jade,
  }));
  // The panel takes exactly two lists: the seed on one side, the caretaker's talents with the base
  // growing time on the other. A caretaker without garden talents still gets one line, so the
  // second list is not left blank.
  return [
    {
      title: '所需种源',
      lines: [
        { text: stock, color: palette.ink, icon: getItemDefinition(seed?.id)?.iconPath ?? HERB_ICON },
        ...(isShort
          ? [{ text: `产于${describeMaterialSource(seed.id)}` }, { text: getSourceHint([seed.id]) }]
          : []),
      ],
    },
    {
      title: '成员天赋',
      headline: `基础周期：${seed ? `${seed.months}个月` : '--'}`,
      lines: talents.length > 0 ? talents : [{ text: '当前无药圃相关天赋' }],
    },
  ];
}

/**
 * Built once when the module loads and shared by every panel instance, so it must hold no state of
 * a single panel. Whatever depends on the garden is a function and is evaluated when the panel
 * asks.
 */
const SCREEN: FacilityScreen = {
  kind: 'gardening',
  slotNames: HERB_FIELD_NAMES,
  paintings: {
    // Level 3 while working gives juling_field_growing; in the other states the same field uses
    // the idle painting.
    getPath: (level, isWorking) =>
      `textures/herbgarden/fields/${FIELD_FILES[level - 1]}_field_${isWorking ? 'growing' : 'idle'}`,
    size: { width: 1.08, height: 0.81 },
  },
  nodeNames: { start: 'StartCultivation', rowButton: 'Change' },
  formatSlotNumber: slotNumber => `第${slotNumber}块药田`,
  countListedSlots,
  header: {
    // Shows the level of the selected field, not that of the garden building.
    getFact: ({ selectedSlot }) => `灵壤  Lv.${selectedSlot.level}`,
    getButtonText: () => '升级药圃',
  },
  describeCard,
  stateColors: { working: palette.jade, building: palette.jade, upgrading: palette.jade, idle: FALLOW_COLOR },
  getLockedRefusal: () => ({ toast: '当前药圃等级尚未解锁该药田' }),
  activity: '种植',
  getStatusLines: view => [
    { text: `当前状态：${getStateName(view)}`, color: view.state === 'working' ? palette.jade : palette.ink },
    { text: `可种植最高品级：${view.gradeName}` },
  ],
  getUpgradeButton: () => ({ text: '升级药田', isDimmed: false }),
  continuous: { title: '持续种植' },
  automaticWork: '自动种植',
  getRowButtonText: () => '更 换',
  recipes: SEEDS,
  workers: CARETAKERS,
  outlook: { getSummary: getHarvestSummary, hint: '点击查看生产与成长详情', getDetails: getHarvestDetails },
  getSupplies,
  start: {
    text: '开始培育',
    busyTexts: { working: '培 育 中', upgrading: '升 级 中', building: '开 辟 中' },
    busyTips: {
      working: '当前药田尚未完成培育',
      upgrading: '当前药田正在升级中',
      building: '当前药田正在开辟中',
    },
    toast: { text: '种源已投入药田，开始培育', isHighlighted: true },
  },
  roomUpgrade: {
    verb: '升级',
    facts: [
      ['药田上限', level => `${countListedSlots(level)}块`],
      ['药田等级上限', level => `Lv.${level}`],
      ['最高药田', level => HERB_FIELD_NAMES[level - 1]],
    ],
    note: '升级药圃会增加可用药田数量，并提高单块药田的等级上限。',
    noteAtTop: '药圃已开放全部15块药田，并达到最高药田等级上限。',
  },
  construction: {
    verb: '开辟',
    facts: [
      { name: '药田品级', value: '凡级' },
      { name: '可种植上限', value: '凡级草药' },
    ],
    // The field name is spelled out here, so a change in HERB_FIELD_NAMES doesn't reach this
    // message.
    getStartedText: slotNumber => `第${slotNumber}块青木药田开始开辟`,
  },
  slotUpgrade: {
    limitName: '可种上限',
    limitSuffix: '',
    // For the lowest herb grade the bonus equals the field level: +1 for matching grades and +1
    // for each grade above. A level 2 field shows +2 now and +3 next.
    getBonus: ({ slot: { level } }) => ({ name: '凡级草药加成', value: `+${level}`, next: `+${level + 1}` }),
    notes: ['产量：种植同品级草药 +1，药田每高一品级再 +1', '药田低于草药品级时，无法选择和培育该种源'],
    workingText: '培育中无法升级',
  },
};

export class HerbGardenPanelView extends FacilityPanelView {
  protected readonly screen = SCREEN;
}
