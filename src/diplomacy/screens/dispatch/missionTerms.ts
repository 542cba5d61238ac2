/*
 * Works out, for a visit, a gift or a trade negotiation, what stops the journey, how the confirm
 * button reads and which items the panel shows. `describeTerms` asks the task service for a
 * general refusal and passes it to the function for the action, which may add a reason of its own.
 * Nothing is stored here: controls report a choice through `change`, and the panel then calls
 * `describeTerms` again with the new mission. Trade proposals are the exception to reading on each
 * rebuild; they are kept in the mission and reloaded by `loadProposals` when the filter changes.
 */
import type { GameNode } from '../../../engine';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import { TRADE_PRODUCTS, type TradeProposal } from '../../../events/trade/TradeAgreement';
import { countSaleableGoods, describeSaleableStock } from '../../../events/trade/tradeGoods';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { DiplomacyGiftTier } from '../../../tasks/TaskEntry';
import {
  type Build,
  button,
  column,
  formatNumber,
  formatShort,
  grow,
  type Item,
  onTap,
  pager,
  palette,
  pickerRowGround,
  row,
  ruledHeading,
  type Slot,
  selectionMark,
  tabs,
  text,
  wash,
} from '../../../ui';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import {
  FORCE_DIPLOMACY_GIFT_BONUS,
  FORCE_DIPLOMACY_GIFT_TIER_NAMES,
  getForceDiplomacyActualGain,
  getForceDiplomacyGiftLingShiCost,
  getForceDiplomacyPlannedGain,
  getForceDiplomacyVisitGain,
} from '../../ForceDiplomacyRules';
import { ForceRelationService } from '../../ForceRelationService';
import { getWaiwu } from './envoyCandidates';
import type { ChangeMission, Mission, MissionAction } from './Mission';

/** The part of the dispatch panel that differs from action to action. */
interface Terms {
  /** Why no diplomat can go on these terms. */
  readonly blocker: string | null;
  readonly confirmLabel: string;
  /** For a column of fixed height. */
  readonly items: readonly Item[];
}

/**
 * `refusal` is the service's reason against the action as a whole. It takes precedence over what
 * the terms themselves find wanting.
 */
type DescribeTerms = (mission: Mission, refusal: string | null, change: ChangeMission) => Terms;

export const CHOOSE_AN_ENVOY = '请先选择一名可出使的成员';

const PROPOSALS_PER_PAGE = 2;
/**
 * Apart from `all`, the ids are compared directly with the `productKind` of a proposal.
 */
const PRODUCT_FILTERS = [
  { id: 'all', label: '全部' },
  { id: 'pill', label: '丹药' },
  { id: 'equipment', label: '装备' },
  { id: 'talisman', label: '符箓' },
  { id: 'array_plate', label: '阵盘' },
] as const;

export function getTradeChance({ force }: Mission, envoy: DiscipleRecord): number {
  return DiplomaticAffairService.getPlayerTradeNegotiationChance(force.id, getWaiwu(envoy));
}

/**
 * One decimal at most: 19,200 becomes 1.9万灵石.
 */
const formatPrice = (lingShi: number) => `${formatShort(lingShi, 1)}灵石`;

function headline(value: string): Build {
  return slot => text(slot, value, { style: 'label', color: palette.cinnabar });
}

function note(value: string, isWarning = false): Build {
  return slot => text(slot, value, { style: 'detail', color: isWarning ? palette.cinnabar : palette.ink });
}

/** The blocking reason in red; without one, the hint. */
function status(blocker: string | null, hint: string): Build {
  return note(blocker ?? hint, blocker !== null);
}

/**
 * Falls back to a general text when the force has no headquarters cell or no trip can be
 * estimated. The estimate is for this envoy alone, so it can change with the choice.
 */
function describeRoute({ force }: Mission, envoy: DiscipleRecord): string {
  const cellId = ForceTerritoryService.getForceHeadquartersLocation(force.id)?.cellId;
  const trip = cellId && TaskDispatchService.estimateRoundTripMonths(cellId, [envoy]);
  return trip ? `去程${trip.outboundMonths}月 · 会面1月 · 返程${trip.returnMonths}月` : '行程暂不可估算';
}

/** The box of what a visit will bring, with or without a gift. */
function outlook(
  mission: Mission,
  describeGain: (envoy: DiscipleRecord, gain: number) => string,
  footnotes: readonly Item[],
): Item[] {
  const { force, action, envoy, giftTier } = mission;
  const describe = (member: DiscipleRecord) => {
    const planned = getForceDiplomacyPlannedGain(member, action, giftTier);
    // The planned gain depends on envoy, action and gift; the current favour then decides how much
    // of it counts. The figure shown is therefore the actual gain, not the plan.
    const gain = getForceDiplomacyActualGain(ForceRelationService.getPlayerFavor(force.id), planned, action);
    return [headline(describeGain(member, gain)), note(describeRoute(mission, member))];
  };
  // Without an envoy the prompt takes the place of gain and route, but the footnotes stay, so a
  // blocker remains readable.
  const lines = [...(envoy ? describe(envoy) : [headline(CHOOSE_AN_ENVOY)]), ...footnotes];
  // A gift has its tier buttons and costs above this box in the same fixed height, so its lines
  // stand closer together.
  const box = { padding: { x: 20 }, gap: action === 'visit' ? 24 : 6, background: wash(palette.gold) };
  return [
    slot => ruledHeading(slot, '预计结果'),
    grow(slot => column(slot, { ...box, justify: 'center' }, lines)),
  ];
}

/**
 * A visit has no condition of its own; the service's refusal is the whole blocker.
 */
const describeVisit: DescribeTerms = (mission, blocker) => ({
  blocker,
  confirmLabel: '确认派遣',
  items: outlook(mission, (envoy, gain) => `${envoy.name} · 有效外务 ${getWaiwu(envoy)} · 关系 +${gain}`, [
    note('完成后，拜访与送礼共同冷却10年'),
    status(blocker, '会面前可召回；本次行程不触发伤亡'),
  ]),
});

const describeGift: DescribeTerms = (mission, refusal, change) => {
  const { force, giftTier } = mission;
  const cost = getForceDiplomacyGiftLingShiCost(force, giftTier);
  const treasury = EconomyRepository.getLingShi();
  // A treasury that exactly matches the cost is enough.
  const isShort = treasury < cost;
  // With 500 in hand and a cost of 600, the text asks for 100 more. A shortage is named only if
  // the service has no objection.
  const blocker = refusal ?? (isShort ? `灵石不足，还需 ${formatNumber(cost - treasury)}` : null);
  const nameTier = (tier: DiplomacyGiftTier) =>
    `${FORCE_DIPLOMACY_GIFT_TIER_NAMES[tier]} +${FORCE_DIPLOMACY_GIFT_BONUS[tier]}`;
  // The buttons follow the key order of the name table. Each shows its own price for this force,
  // so tiers can be compared before choosing.
  const tierButtons = (Object.keys(FORCE_DIPLOMACY_GIFT_TIER_NAMES) as DiplomacyGiftTier[]).map(tier =>
    grow(slot =>
      button(slot, nameTier(tier), () => change({ giftTier: tier }), {
        isChosen: tier === giftTier,
        note: formatPrice(getForceDiplomacyGiftLingShiCost(force, tier)),
        height: 100,
      }),
    ),
  );
  // The total takes the current favour into account, whereas the two parts in brackets are the
  // plain contributions of skill and gift.
  const describeGain = (envoy: DiscipleRecord, gain: number) =>
    `关系 +${gain}（外务 +${getForceDiplomacyVisitGain(envoy)}，${nameTier(giftTier)}）`;
  return {
    blocker,
    confirmLabel: '确认携礼出使',
    items: [
      slot => ruledHeading(slot, `选择礼物档次（目标${force.level}阶）`),
      slot => row(slot, { gap: 16 }, tierButtons),
      note(`本宗灵石：${formatNumber(treasury)}　　本次礼金：${formatNumber(cost)}`, isShort),
      ...outlook(mission, describeGain, [
        note('会面成功后，与普通拜访共同冷却10年'),
        status(blocker, '灵石出发时暂扣；会面前召回，返宗后全额退还'),
      ]),
    ],
  };
};

/** Reads the proposals of one filter. The chosen product stays chosen if it is among them. */
export function loadProposals(
  { force, proposal: chosen }: Pick<Mission, 'force' | 'proposal'>,
  productFilter: Mission['productFilter'],
): Pick<Mission, 'productFilter' | 'proposals' | 'proposal' | 'proposalPage'> {
  // `filter` returns a new array, so sorting it in place leaves the service's list alone. A
  // product without a unit price counts as 0 and goes last.
  const proposals = DiplomaticAffairService.listPlayerTradeProposals(force.id)
    .filter(({ productKind }) => productFilter === 'all' || productKind === productFilter)
    .sort((a, b) => (b.unitPrice ?? 0) - (a.unitPrice ?? 0));
  // Compares kind and item id instead of objects, because the list has just been read again. The
  // match returned belongs to the new list, which `proposalList` needs for its identity check.
  // With nothing chosen before, no kind matches.
  const kept = proposals.find(
    each => each.productKind === chosen?.productKind && each.itemId === chosen.itemId,
  );
  // Falls back to the dearest product, or to null if the filter leaves none. The page returns to
  // 0, since the old one may lie beyond the end of a shorter list.
  return { productFilter, proposals, proposal: kept ?? proposals[0] ?? null, proposalPage: 0 };
}

function proposalRow(parent: GameNode, proposal: TradeProposal, isChosen: boolean): GameNode {
  const { itemId, itemName, productKind, quantityMax, unitPrice } = proposal;
  const { unit } = TRADE_PRODUCTS[productKind];
  // Left out when the price is missing or 0.
  const price = unitPrice ? ` · ${formatPrice(unitPrice)}/${unit}` : '';
  return row(
    parent,
    { height: 88, padding: { x: 18 }, gap: 18, background: pickerRowGround(isChosen, false) },
    [
      slot => selectionMark(slot, isChosen),
      grow(slot =>
        column(slot, { height: 0, align: 'start' }, [
          slot => text(slot, itemName, { style: 'label' }),
          slot =>
            text(slot, `库存${describeSaleableStock(itemId, unit)}`, {
              style: 'caption',
              color: countSaleableGoods(itemId) > 0 ? palette.inkSoft : palette.cinnabar,
            }),
        ]),
      ),
      slot => text(slot, `年购上限${quantityMax}${unit}${price}`, { style: 'detail', color: palette.accent }),
    ],
  );
}

/**
 * Draws one page of products. If the filter leaves none, the refusal takes the space of the rows,
 * or else a hint on how to obtain goods.
 */
function proposalList(parent: Slot, mission: Mission, refusal: string | null, change: ChangeMission): void {
  const first = mission.proposalPage * PROPOSALS_PER_PAGE;
  const rows = mission.proposals
    .slice(first, first + PROPOSALS_PER_PAGE)
    .map(
      proposal => (slot: GameNode) =>
        onTap(proposalRow(slot, proposal, proposal === mission.proposal), () => change({ proposal })),
    );
  if (rows.length > 0) column(parent, { gap: 10 }, rows);
  else status(refusal, '该分类暂无商品，请先获取对应谱录或成品')(parent);
}

const describeTrade: DescribeTerms = (mission, refusal, change) => {
  const { envoy, proposal, proposals, proposalPage, productFilter } = mission;
  // A product is missing only when the filter has no proposals, as `loadProposals` otherwise picks
  // one.
  const blocker = refusal ?? (proposal ? null : '请选择一项要协商的长期贸易商品');
  const describeOutlook = (): Item[] => {
    if (!envoy) return [status(blocker, '请先选择出使成员与贸易商品')];
    // Stays empty because the list above already explains that there are no goods.
    if (!proposal) return [];
    // Whole years, and at least one: 24 months give 2, while 6 months would round down to 0 and
    // are shown as 1.
    const years = Math.max(1, Math.floor(proposal.intervalMonths / 12));
    return [
      headline(`十年协约 · 每${years}年到访采购 · 成功率${getTradeChance(mission, envoy)}%`),
      status(blocker, describeRoute(mission, envoy)),
    ];
  };
  // An empty category still has one page, so the pager never shows a count of 0.
  const pageCount = Math.max(1, Math.ceil(proposals.length / PROPOSALS_PER_PAGE));
  return {
    blocker,
    confirmLabel: '确认前往协商',
    items: [
      slot => ruledHeading(slot, '选择出售商品（不限发展方向）'),
      slot => tabs(slot, PRODUCT_FILTERS, productFilter, id => change(loadProposals(mission, id))),
      grow(slot => proposalList(slot, mission, refusal, change)),
      slot => pager(slot, proposalPage, pageCount, page => change({ proposalPage: page })),
      slot => column(slot, {}, describeOutlook()),
    ],
  };
};

/**
 * The `Record` type makes the compiler demand an entry here for each new `MissionAction`.
 */
const TERMS: Readonly<Record<MissionAction, DescribeTerms>> = {
  visit: describeVisit,
  gift: describeGift,
  trade: describeTrade,
};

/**
 * The refusal is asked for on each call, so a rebuild after a failed dispatch picks up a changed
 * situation.
 */
export function describeTerms(mission: Mission, change: ChangeMission): Terms {
  const { force, action } = mission;
  return TERMS[action](
    mission,
    TaskDispatchService.getWorldDiplomacyUnavailableReason(force.id, action),
    change,
  );
}
