/*
 * Turns one offer from the board into the description of a card: its texts, its rewards and what
 * its button does. The stock of goods is counted once and shared by the requirement, the button
 * and the notes; it is null unless the offer is a delivery, and that decides between handing in
 * goods and opening the dispatch popup. The main quest's aid request goes through the same steps,
 * but the quest's current step may replace its button.
 */
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { getCurrentSave } from '../../../core/save/currentSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { countStoredGoods } from '../../../events/trade/tradeGoods';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import {
  BUTTON_HEIGHT,
  button,
  column,
  fixed,
  formatNumber,
  gradeColor,
  grow,
  type Item,
  LING_SHI_ICON,
  PRESTIGE_ICON,
  palette,
  picture,
  resultTip,
  row,
  text,
  wash,
} from '../../../ui';
import { SECT_TASK_CATEGORY_NAMES, SECT_TASK_GRADE_NAMES } from '../../catalog/SectTaskPrototype';
import { getSectTaskPrestigeReward, getSectTaskRewardScriptureTypeName } from '../../sectTaskRules';
import { TaskDispatchService } from '../../TaskDispatchService';
import { openDispatchPopup } from './dispatchPopup';
import {
  describeRoute,
  describeUsualTrip,
  getMemberLimit,
  getRecommendation,
  getWorkLabel,
  type Offer,
} from './Offer';
import type { ColoredText, TaskCard } from './taskCards';
import { taskEmblem } from './taskEmblem';

const URGENT_MONTHS = 6;
const REQUIREMENT_HEIGHT = 48;
const ICON_SIZE = 40;
const UNNAMED_PRODUCT = '指定成品';

/** The goods of a delivery. */
interface Stock {
  readonly owned: number;
  readonly needed: number;
}

interface OfferAction {
  readonly caption: string;
  readonly isEnabled: boolean;
  run(): void;
}

/** Null unless the offer is a delivery. */
function getStock({ entry, prototype: { itemRequirement } }: Offer): Stock | null {
  if (!itemRequirement) return null;
  // Counted when the card is described, so the figure is as old as the card. A required quantity
  // that is left out means one piece.
  const owned = countStoredGoods(entry.requiredProductId ?? '');
  return { owned, needed: entry.requiredQuantity ?? 1 };
}

/**
 * Fills placeholders such as `{locationName}` in the prototype's text. A new placeholder also
 * needs a key in `values`, or the word "undefined" would be printed in its place.
 */
function renderDescription({ entry, prototype }: Offer): string {
  const { publisherName, locationName, targetName, destinationName = '目的地' } = entry;
  const productName = entry.requiredProductName ?? UNNAMED_PRODUCT;
  const values: Record<string, string> = {
    publisherName,
    locationName,
    targetName,
    destinationName,
    productName,
  };
  return prototype.description.replace(/\{(\w+)\}/g, (_, key: string) => values[key]);
}

function describeRequirement(offer: Offer, stock: Stock | null): string {
  const { entry, prototype } = offer;
  const { skillRequirement, durationMonths } = prototype;
  // The delivery is tested first, so an offer with both an item and a skill requirement is
  // described by its goods.
  if (stock)
    return `需求 ${entry.requiredProductName ?? UNNAMED_PRODUCT} ×${stock.needed} · 持有 ${formatNumber(stock.owned)}`;
  if (skillRequirement) {
    const { skill, value } = skillRequirement;
    return `${getWorkLabel(prototype)} ${durationMonths} 月 · 仅限 1 人 · 有效${DISCIPLE_SKILL_NAMES[skill]} ≥ ${value}`;
  }
  const { realm, power } = getRecommendation(offer);
  return `耗时 ${durationMonths} 月 · 最多 ${getMemberLimit(offer)} 人 · 推荐 ${realm} · 战力 ${power}`;
}

function describeDeadline({ entry }: Offer): ColoredText {
  // The main quest's request shows its label in place of a countdown.
  if (OpeningMainQuestService.isOpeningAidRequestTask(entry.id))
    return { text: '主线委托', color: palette.accent };
  // An offer that expires in month 30 has 4 months left in month 26, which is within the urgent 6
  // and so cinnabar. A month that has already passed shows 0, not a negative number.
  const months = Math.max(0, entry.expiresAtMonth - GameTimeService.totalMonths);
  return { text: `剩 ${months} 月`, color: months <= URGENT_MONTHS ? palette.cinnabar : palette.inkSoft };
}

/** Returns what to tell the player. */
function deliver({ entry }: Offer): string {
  // This hands in the goods, it doesn't just check them. The reward figures are taken from the
  // result, not from what the card displayed.
  const result = TaskDispatchService.submitItemDelivery(entry.id);
  if (!result.ok) return result.reason;
  const { deliveredItemName, lingShi, prestige, recipeRewardName } = result.value;
  const scripture = recipeRewardName ? `，另获《${recipeRewardName}》` : '';
  return `已交付${deliveredItemName}，灵石 +${formatNumber(lingShi)}，声望 +${formatNumber(prestige)}${scripture}`;
}

/** A delivery that is short of goods still runs, so that its refusal says what is missing. */
function getUsualAction(panel: GameNode, offer: Offer, stock: Stock | null): OfferAction {
  if (!stock) return { caption: '接 取', isEnabled: true, run: () => openDispatchPopup(panel, offer) };
  // Exactly the needed amount is enough: 3 of 3 can be handed in, 2 of 3 can't.
  const isEnabled = stock.owned >= stock.needed;
  return { caption: isEnabled ? '提 交' : '尚 缺', isEnabled, run: () => resultTip(panel, deliver(offer)) };
}

/** The main quest's step decides what can be done with its aid request. */
function getAidRequestAction(
  panel: GameNode,
  { entry }: Offer,
  stock: Stock | null,
  usual: OfferAction,
): OfferAction {
  // The button looks disabled, but its `run` still explains what has to be done first.
  const blocked = (caption: string, reason: string) => ({
    caption,
    isEnabled: false,
    run: () => resultTip(panel, reason),
  });
  const step = OpeningMainQuestService.getStep();
  // Tested before the pending reward, so at this step the delivery behaves like any other.
  if (step === 'deliver_aid_request') return usual;
  const isReady = OpeningMainQuestService.isReadyToClaim();
  const claimFirst = '请先点击主线任务框，领取奖励';
  // Any step other than inspecting or fulfilling the request holds it back. The reason depends on
  // whether a quest reward is waiting to be claimed.
  if (step !== 'inspect_aid_request' && step !== 'fulfill_aid_request')
    return blocked('先推进', isReady ? claimFirst : '请先完成当前的主线指引');
  if (isReady) return blocked('待领奖', claimFirst);
  // At this step the goods can't be handed in yet, so a delivery sends the player off to prepare
  // them, while a request that needs a team can be accepted as usual.
  if (step === 'fulfill_aid_request')
    return stock ? blocked('去制作', '请先备齐所需物品，点击主线任务框便有指引') : usual;
  return {
    caption: '查 看',
    isEnabled: true,
    // Inspecting only informs the quest; it neither accepts the task nor takes goods.
    run: () => {
      OpeningMainQuestService.notifyAidRequestInspected(entry.id);
      resultTip(panel, '来客所求已经记下，点击主线任务框领取奖励');
    },
  };
}

function amount(icon: string, name: string, value: number): Item {
  // A reward of zero leaves out its icon as well as its figure.
  if (value === 0) return false;
  return slot =>
    row(slot, { gap: 6 }, [
      slot => picture(slot, icon, { width: ICON_SIZE, height: ICON_SIZE }),
      slot =>
        text(slot, `${name} +${formatNumber(value)}`, { style: 'detail', bold: true, color: palette.accent }),
    ]);
}

/** The pay is halved for a scripture, unless the sect owns that already. */
function buildRewards(parent: GameNode, { entry, prototype }: Offer): void {
  const {
    recipeRewardScriptureId: scriptureId,
    recipeRewardName,
    itemRewardName,
    itemRewardQuantity = 1,
  } = entry;
  const isInFull = scriptureId !== undefined && ScriptureRepository.has(scriptureId);
  // If the entry pays 100 normally and 200 in full, a sect that already has the scripture sees
  // 200. The prototype's pay is used only when the entry's figure is missing; a 0 in the entry is
  // kept.
  const lingShi = (isInFull ? entry.fullRewardLingShi : entry.rewardLingShi) ?? prototype.rewards.lingShi;
  const basePrestige =
    (isInFull ? entry.fullRewardPrestige : entry.rewardPrestige) ?? prototype.rewards.prestige;
  // The base prestige is adjusted for the sect's level and the type of task. Without a loaded save
  // the level counts as 1.
  const prestige = getSectTaskPrestigeReward(
    basePrestige,
    getCurrentSave()?.sect.level ?? 1,
    prototype.contentType,
  );
  const type = getSectTaskRewardScriptureTypeName(prototype.category) ?? '谱录';
  // Names that are missing drop out in the filter, so an offer without extras gets no second line.
  const extras = [
    recipeRewardName && (isInFull ? `${type}已收录·改发全额` : `${type}《${recipeRewardName}》`),
    itemRewardName && `战利品：${itemRewardName}×${itemRewardQuantity}`,
  ].filter(Boolean);
  column(parent, { align: 'start', justify: 'center', gap: 2 }, [
    slot =>
      row(slot, { gap: 24 }, [
        amount(LING_SHI_ICON, '灵石', lingShi),
        amount(PRESTIGE_ICON, '声望', prestige),
      ]),
    extras.length > 0 &&
      (slot => text(slot, extras.join('　'), { style: 'caption', bold: true, color: palette.jade })),
  ]);
}

/** Green for goods that are in stock. */
function buildRequirement(parent: GameNode, offer: Offer, stock: Stock | null): void {
  const isInStock = stock !== null && stock.owned >= stock.needed;
  const color = isInStock ? palette.jade : palette.ink;
  row(parent, { padding: { x: 16 }, background: wash(isInStock ? palette.jade : palette.gold) }, [
    grow(slot => text(slot, describeRequirement(offer, stock), { style: 'caption', bold: true, color })),
  ]);
}

/** `members` are the sect's, in the order in which they are offered for a dispatch. */
export function describeOfferCard(
  panel: GameNode,
  offer: Offer,
  members: readonly DiscipleRecord[],
): TaskCard {
  const { entry, prototype } = offer;
  const { category, grade } = prototype;
  const stock = getStock(offer);
  // Made for the aid request too, because some of the quest's steps hand this same action back
  // unchanged.
  const usual = getUsualAction(panel, offer, stock);
  const isAidRequest = OpeningMainQuestService.isOpeningAidRequestTask(entry.id);
  const { caption, isEnabled, run } = isAidRequest ? getAidRequestAction(panel, offer, stock, usual) : usual;
  // The notes pair up with the subtitles by position: the deadline stands beside the publisher and
  // the trip beside the route. A delivery sends no team and so has no trip.
  return {
    name: `TaskCard_${entry.id}`,
    emblem: slot => taskEmblem(slot, prototype, entry.requiredProductId),
    title: stock && entry.requiredProductName ? `求取${entry.requiredProductName}` : prototype.title,
    subtitles: [`发布：${entry.publisherName}`, describeRoute(offer)],
    tag: {
      text: `${SECT_TASK_CATEGORY_NAMES[category]}·${SECT_TASK_GRADE_NAMES[grade]}`,
      color: gradeColor(grade),
    },
    notes: [describeDeadline(offer), ...(stock ? [] : [{ text: describeUsualTrip(offer, members) }])],
    body: [
      { text: renderDescription(offer), style: 'detail' },
      fixed(REQUIREMENT_HEIGHT, slot => buildRequirement(slot, offer, stock)),
      fixed(BUTTON_HEIGHT, slot =>
        row(slot, { gap: 16 }, [
          grow(slot => buildRewards(slot, offer)),
          slot =>
            button(slot, caption, run, {
              name: 'AcceptButton',
              width: 168,
              enabled: isEnabled,
            }),
        ]),
      ),
    ],
  };
}
