/*
 * Defines the claimable tasks of the opening main quest, keyed by step, with their wording,
 * rewards and conditions. Descriptions and `isMet` checks read the live state through the quest's
 * helper modules, so they follow the target member, peak and aid route. The hooks prepare what
 * other steps need: the request on the board, the number of cells to compare against, and the
 * member whose name and settings the last two tasks use.
 */
import { getMemberSettingsForDisciple } from '../../../members/settings/memberRuleGroups';
import { PeakStewardService } from '../../../sect/peaks/PeakStewardService';
import type { OpeningMainQuestState, OpeningMainQuestStep } from '../OpeningMainQuestSection';
import {
  ensureAidRequestCreated,
  getAidRequestEntry,
  getAidRewardScripture,
  getAidRoute,
  isAidProductStored,
  isAidTeamOut,
} from './aidRequest';
import { hasTerritoryGrown, recordTerritoryAtChapterStart } from './firstTerritory';
import { getLegacy } from './legacy';
import {
  findFoundationMember,
  getTargetMember,
  getTargetPeakName,
  getTargetSkillName,
  setTargetMember,
} from './questTarget';

/**
 * Both amounts are required, so a reward that consists of an item alone sets them to 0. The task
 * table fills no scripture fields; its scripture reward is the bare marker `'scripture'`.
 */
export interface QuestReward {
  readonly lingShi: number;
  readonly shengWang: number;
  readonly itemId?: string;
  readonly itemName?: string;
  readonly itemQuantity?: number;
  readonly scriptureId?: string;
  readonly scriptureName?: string;
}

export interface QuestTask {
  readonly title: string;
  /**
   * A function, because names, peak and route may change while the task is shown.
   */
  describe(): string;
  /** `scripture` is drawn when it is claimed. */
  readonly reward: QuestReward | 'scripture';
  /** For an objective that can be read from the game. The others are reported by the screen or service concerned. */
  isMet?(state: OpeningMainQuestState): boolean;
  onMet?(): void;
  onClaimed?(): void;
}

const SMALL_REWARD: QuestReward = { lingShi: 100, shengWang: 5 };

/**
 * The fallbacks here and below keep a description readable when no member or scripture is
 * recorded.
 */
const getName = () => getTargetMember()?.name ?? '这名弟子';
const getProductName = () => getAidRewardScripture()?.productName ?? '所需成品';
const isFight = () => getAidRoute() === 'wu';

function getAidTitle(): string {
  if (isFight()) return '驱除兽患';
  // The name on the posted request comes first. When the request is off the board, the recorded
  // scripture supplies the product instead.
  return `求取${getAidRequestEntry()?.requiredProductName ?? getAidRewardScripture()?.productName ?? '指定成品'}`;
}

function isRuleOn(rule: 'autoUseCultivationPills' | 'autoBreakthrough'): boolean {
  const member = getTargetMember();
  // Without a target member the rule counts as off. The setting belongs to the member's group, so
  // moving the member to another group can change the answer.
  return member !== null && getMemberSettingsForDisciple(member)[rule];
}

/** The steps that the tracker shows. Each ends with a claim, which leads to the next of `OPENING_MAIN_QUEST_STEPS`. */
export const QUEST_TASKS: Readonly<Partial<Record<OpeningMainQuestStep, QuestTask>>> = {
  recruit_first_disciple: {
    title: '开山纳徒',
    describe: () => `前往山门，招收一名${getTargetSkillName()}强项弟子`,
    reward: SMALL_REWARD,
  },
  inspect_first_disciple: {
    title: '知人善任',
    describe: () => `在成员界面查看 ${getName()} 的强项`,
    reward: SMALL_REWARD,
  },
  assign_first_disciple: {
    title: '人尽其才',
    describe: () => `前往${getTargetPeakName()}峰主殿，将 ${getName()} 手动编入${getTargetPeakName()}`,
    reward: SMALL_REWARD,
    // A missing member yields undefined, which equals neither a peak nor null, so the task stays
    // open.
    isMet: ({ targetPeak }) => getTargetMember()?.peak === targetPeak,
  },
  enable_peak_steward: {
    title: '五峰自治',
    describe: () => `开启${getTargetPeakName()}的“峰主托管”`,
    reward: { lingShi: 200, shengWang: 5 },
    isMet: ({ targetPeak }) => targetPeak !== null && PeakStewardService.isEnabled(targetPeak),
  },
  renew_legacy: {
    title: '重续道统',
    describe: () => `前往${getLegacy().facility}，${getLegacy().action}`,
    reward: 'scripture',
    // The commission follows from the scripture that this task pays out. The aid dialogue calls
    // the same function again, which leaves a matching request in place.
    onClaimed: () => ensureAidRequestCreated(),
  },
  visit_task_hall: {
    title: '山下来客',
    describe: () => '前往宗门任务堂，查看山下来客带来的求援',
    reward: SMALL_REWARD,
  },
  inspect_aid_request: {
    title: '有求于宗',
    describe: () => `在任务榜中查看“${getAidTitle()}”`,
    reward: SMALL_REWARD,
  },
  fulfill_aid_request: {
    title: '施以援手',
    describe: () =>
      isFight()
        ? '在任务堂接取求援，派遣弟子下山清除妖兽'
        : `使用新获得的《${getAidRewardScripture()?.name ?? '谱录'}》，制作一份${getProductName()}`,
    reward: SMALL_REWARD,
    // The completed flag is tested first, because a team that has returned or a product that has
    // been handed over would no longer show in the other checks. Until then a fight counts once
    // the team has set out, and a product once one is in store.
    isMet: ({ aidRequestCompleted }) =>
      aidRequestCompleted || (isFight() ? isAidTeamOut() : isAidProductStored()),
  },
  deliver_aid_request: {
    title: '声名初起',
    describe: () =>
      isFight() ? '等待受命弟子完成求援并返回宗门' : `返回任务堂，向来客交付${getProductName()}`,
    reward: { lingShi: 200, shengWang: 15 },
    isMet: ({ aidRequestCompleted }) => aidRequestCompleted,
    // Sets the baseline for the territory task, so cells held before this claim don't count
    // towards it.
    onClaimed: () => recordTerritoryAtChapterStart(),
  },
  claim_adjacent_territory: {
    title: '开拓山界',
    describe: () => '前往世界地图，占领任意一块与宗门领地相邻的单元格',
    reward: { lingShi: 300, shengWang: 20 },
    // Compares totals with that baseline. With 3 cells recorded, losing one and taking another
    // gives 3 again, and the task stays open until there are 4.
    isMet: () => hasTerritoryGrown(),
  },
  reach_foundation: {
    title: '筑基立道',
    describe: () => '使宗门任意成员晋升筑基初期',
    reward: { lingShi: 0, shengWang: 0, itemId: 'pill_zhuji', itemName: '筑基丹', itemQuantity: 1 },
    isMet: () => findFoundationMember() !== null,
    // The assertion holds as long as this runs while `isMet` is still true. From here on the
    // target is whoever reached Foundation, which may not be the disciple recruited at the start.
    onMet: () => setTargetMember(findFoundationMember()!),
  },
  enable_auto_cultivation_pills: {
    title: '丹助修行',
    describe: () => `前往成员界面的“设置－丹药设置”，为 ${getName()} 所在分组开启“修炼丹”`,
    reward: SMALL_REWARD,
    isMet: () => isRuleOn('autoUseCultivationPills'),
  },
  enable_auto_breakthrough: {
    title: '顺势破关',
    describe: () => `继续在丹药设置中，为 ${getName()} 所在分组开启“自动突破”`,
    reward: SMALL_REWARD,
    isMet: () => isRuleOn('autoBreakthrough'),
  },
};
