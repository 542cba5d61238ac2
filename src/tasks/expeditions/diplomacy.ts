import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { fnv1a32 } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import { formatYearsAndMonths } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  FORCE_DIPLOMACY_TRADE_NEGOTIATION_COOLDOWN_MONTHS,
  FORCE_DIPLOMACY_VISIT_COOLDOWN_MONTHS,
  FORCE_DIPLOMACY_VISIT_MIN_FAVOR,
  getForceDiplomacyGiftLingShiCost,
  getForceDiplomacyPlannedGain,
  getForceDiplomacyRelationCap,
  getForceDiplomacyVisitGain,
} from '../../diplomacy/ForceDiplomacyRules';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { DiplomaticAffairService } from '../../events/trade/DiplomaticAffairService';
import { MerchantSpotTradeService, type SpotTradeRequest } from '../../events/trade/MerchantSpotTradeService';
import type { TradeProposal } from '../../events/trade/TradeAgreement';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import {
  getLocalControllerNegotiationBlockReason,
  resolveWorldLocalNegotiationPreview,
  type WorldLocalNegotiationPreview,
} from '../../expansion/conquest/WorldLocalNegotiationRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { isUnincorporatedLandOwner } from '../../world/controllers/WorldLocalControllerRules';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { getDispatchUnavailableReason } from '../dispatch/availability';
import { type DispatchResult, sendTeam } from '../dispatch/departure';
import { getMerchantSpotTradeOrder } from '../kinds/envoys';
import type {
  BoardTaskEntry,
  DiplomacyAction,
  DiplomacyGiftTier,
  LocalNegotiationApproach,
} from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { createExpeditionId, createOffer, findSite, listTasksAt } from './sites';
import { ALREADY_OWNED } from './territory';

/** What an action needs besides its envoy. */
export interface DiplomacyDetails {
  readonly giftTier?: DiplomacyGiftTier;
  readonly proposal?: Pick<TradeProposal, 'productKind' | 'itemId'>;
  readonly spotTrade?: SpotTradeRequest;
}

type Terms = ActionResult<Partial<BoardTaskEntry>>;

const ONE_ENVOY = { prototypeId: 'world_diplomacy_v1', memberCountMaxOverride: 1 };
const MAP_NOT_READY = '大地图尚未就绪';
const NO_FAVOR_GAIN = { diplomacyVisitGain: 0, diplomacyPlannedRelationGain: 0 };

/** From 0 to 99. It is fixed at dispatch, so that reloading can't change the outcome. */
function rollMeeting(taskId: string, purpose: string): number {
  return fnv1a32(`${getCurrentSave()?.setup.seed}:${taskId}:${purpose}`) % 100;
}

function getRemainingMonths(lastMonth: number | null, cooldown: number): number {
  return lastMonth === null ? 0 : Math.max(0, lastMonth + cooldown - GameTimeService.totalMonths);
}

export function getDiplomaticVisitCooldownRemainingMonths(forceId: string): number {
  const lastMonth = ForceRelationService.getLastDiplomaticVisitMonth(forceId);
  return getRemainingMonths(lastMonth, FORCE_DIPLOMACY_VISIT_COOLDOWN_MONTHS);
}

export function getTradeNegotiationCooldownRemainingMonths(forceId: string): number {
  const lastMonth = ForceRelationService.getLastTradeNegotiationMonth(forceId);
  return getRemainingMonths(lastMonth, FORCE_DIPLOMACY_TRADE_NEGOTIATION_COOLDOWN_MONTHS);
}

function getVisitRefusal(forceId: string, action: 'visit' | 'gift'): string | null {
  const cooldown = getDiplomaticVisitCooldownRemainingMonths(forceId);
  if (cooldown > 0) return `拜访往来尚在冷却，还需${formatYearsAndMonths(cooldown)}`;
  const favor = ForceRelationService.getPlayerFavor(forceId);
  if (action === 'visit' && favor < FORCE_DIPLOMACY_VISIT_MIN_FAVOR)
    return '双方积怨过深，对方只愿接受携礼拜访';
  if (favor < getForceDiplomacyRelationCap(action)) return null;
  return action === 'visit' ? '普通拜访最多只能将关系提升至交好' : '携礼拜访最多只能将关系提升至友好';
}

export function getWorldDiplomacyUnavailableReason(forceId: string, action: DiplomacyAction): string | null {
  const name = getForceDefinition(forceId)?.name;
  if (!name) return '目标势力不存在';
  if (!getCurrentSave() || !WorldMapCellData.shared) return MAP_NOT_READY;
  if (!ForceTerritoryService.getForceHeadquartersLocation(forceId)) return `${name}总驻地尚未就绪`;
  const status = ForceSettlementService.getRuntimeState(forceId)?.status;
  if (status === 'defeated') return `${name}已经覆灭`;
  if (status === 'vassal' && action !== 'trade') return `${name}已是本宗附庸，只能主动建立贸易协约`;
  if (status === 'pending_settlement') return `${name}正在等待征服结算`;
  if (ForceDiplomacyService.isAtWar(forceId)) return '交战期间不能派遣外交使者';
  if (TaskRepository.getActiveRuntimeView().some(task => task.diplomacyForceId === forceId)) {
    return `已有使者正在前往${name}进行正式往来`;
  }
  if (action === 'spot_trade') return MerchantSpotTradeService.getMarketUnavailableReason(forceId);
  if (action !== 'trade') return getVisitRefusal(forceId, action);
  const cooldown = status === 'vassal' ? 0 : getTradeNegotiationCooldownRemainingMonths(forceId);
  if (cooldown > 0) return `贸易协商尚在冷却，还需${formatYearsAndMonths(cooldown)}`;
  return DiplomaticAffairService.getPlayerTradeNegotiationUnavailableReason(forceId);
}

function findEnvoy(envoyId: string): ActionResult<DiscipleRecord> {
  const envoy = DiscipleRepository.getById(envoyId);
  if (!envoy) return refuse('所选使者不存在，请重新选择');
  const reason = getDispatchUnavailableReason(envoy);
  return reason ? refuse(`${envoy.name}${reason}，无法出使`) : succeed(envoy);
}

/** The envoy carries the spirit stones, so they are paid when it sets out. */
function sendEnvoy(offer: BoardTaskEntry, envoy: DiscipleRecord, lingShi = 0): DispatchResult {
  const shortfall = lingShi - EconomyRepository.getLingShi();
  if (lingShi > 0 && shortfall > 0) return refuse(`灵石不足，还需${shortfall}`);
  const result = sendTeam(offer, [envoy.id]);
  if (result.ok && lingShi > 0) EconomyRepository.spendLingShi(lingShi);
  return result;
}

function planVisit(
  force: ForceDefinition,
  envoy: DiscipleRecord,
  action: DiplomacyAction,
  tier?: DiplomacyGiftTier,
): Terms {
  const gains = {
    diplomacyVisitGain: getForceDiplomacyVisitGain(envoy),
    diplomacyPlannedRelationGain: getForceDiplomacyPlannedGain(envoy, action, tier),
  };
  if (action !== 'gift') return succeed(gains);
  if (!tier) return refuse('请选择薄礼、厚礼或重礼');
  return succeed({
    ...gains,
    diplomacyGiftTier: tier,
    diplomacyGiftLingShi: getForceDiplomacyGiftLingShiCost(force, tier),
  });
}

function planTrade(
  taskId: string,
  forceId: string,
  envoy: DiscipleRecord,
  chosen: DiplomacyDetails['proposal'],
): Terms {
  const proposal = DiplomaticAffairService.listPlayerTradeProposals(forceId).find(
    ({ productKind, itemId }) => productKind === chosen?.productKind && itemId === chosen.itemId,
  );
  if (!proposal) return refuse('请选择一项要与对方协商的长期贸易商品');
  const waiwu = getEffectiveDiscipleSkill(envoy, 'waiwu');
  return succeed({
    ...NO_FAVOR_GAIN,
    diplomacyTradeProductKind: proposal.productKind,
    diplomacyTradeItemId: proposal.itemId,
    diplomacyTradeItemName: proposal.itemName,
    diplomacyTradeQuantityMin: proposal.quantityMin,
    diplomacyTradeQuantityMax: proposal.quantityMax,
    diplomacyTradeIntervalMonths: proposal.intervalMonths,
    diplomacyTradeUnitPrice: proposal.unitPrice,
    diplomacyTradeSuccessChance: DiplomaticAffairService.getPlayerTradeNegotiationChance(forceId, waiwu),
    diplomacyTradeSuccessRoll: rollMeeting(taskId, 'trade-negotiation'),
  });
}

function reserveSpotTrade(forceId: string, request: SpotTradeRequest | undefined): Terms {
  if (!request) return refuse('请先选择要交易的物品与数量');
  const reservation = MerchantSpotTradeService.reserveOrder(forceId, request.direction, request.lines);
  if (!reservation.ok) return reservation;
  const { direction, lines, total, restockYear } = reservation.value;
  return succeed({
    ...NO_FAVOR_GAIN,
    merchantSpotTradeDirection: direction,
    merchantSpotTradeLines: lines.map(line => ({ ...line })),
    merchantSpotTradeTotal: total,
    merchantSpotTradeRestockYear: restockYear,
  });
}

export function dispatchWorldDiplomacy(
  forceId: string,
  envoyId: string,
  action: DiplomacyAction,
  { giftTier, proposal, spotTrade }: DiplomacyDetails = {},
): DispatchResult {
  const reason = getWorldDiplomacyUnavailableReason(forceId, action);
  if (reason) return refuse(reason);
  const force = getForceDefinition(forceId);
  const site = findSite(ForceTerritoryService.getForceHeadquartersLocation(forceId)?.cellId);
  if (!force || !site) return refuse('目标势力总驻地数据尚未就绪');
  const envoy = findEnvoy(envoyId);
  if (!envoy.ok) return envoy;

  const taskId = createExpeditionId(`world-diplomacy:${forceId}`);
  let terms: Terms;
  if (action === 'trade') terms = planTrade(taskId, forceId, envoy.value, proposal);
  else if (action === 'spot_trade') terms = reserveSpotTrade(forceId, spotTrade);
  else terms = planVisit(force, envoy.value, action, giftTier);
  if (!terms.ok) return terms;
  const offer = createOffer(taskId, site, {
    ...ONE_ENVOY,
    sourceType: 'world_diplomacy',
    targetId: forceId,
    targetName: force.name,
    diplomacyAction: action,
    diplomacyForceId: forceId,
    ...terms.value,
  });
  const result = sendEnvoy(offer, envoy.value, offer.diplomacyGiftLingShi);
  const order = getMerchantSpotTradeOrder(offer);
  if (!result.ok && order) MerchantSpotTradeService.rollbackReservedOrder(forceId, order);
  return result;
}

export function getWorldLocalNegotiationUnavailableReason(cellId: string): string | null {
  const site = findSite(cellId);
  if (!site) return MAP_NOT_READY;
  if (!site.isRevealed) return '必须先完成该地块的探索';
  if (site.isOwn) return ALREADY_OWNED;
  if (!isUnincorporatedLandOwner(site.cell.owner)) return '正式势力领地暂不支持单格交涉';
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  if (!controller) return '当地掌控者已经不存在';
  const reason = getLocalControllerNegotiationBlockReason(controller, GameTimeService.totalMonths);
  if (reason) return reason;
  if (!WorldConquestCenter.isAdjacentToPlayerTerritory(site.cells, site.cell))
    return '只能交涉与本宗领地接壤的区域';
  return listTasksAt(site, 'world_conquest', 'world_local_negotiation').length > 0
    ? '已有队伍正在处理该地块'
    : null;
}

export function getWorldLocalNegotiationPreview(
  cellId: string,
  envoyId: string,
  approach: LocalNegotiationApproach,
): WorldLocalNegotiationPreview | null {
  const site = findSite(cellId);
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  const envoy = DiscipleRepository.getById(envoyId);
  if (!site || !controller || !envoy) return null;
  const [prestige, power] = [EconomyRepository.getShengWang(), SectAdvancementService.getTotalCombatPower()];
  return resolveWorldLocalNegotiationPreview(
    site.cells,
    site.cell,
    controller,
    envoy,
    prestige,
    power,
    approach,
  );
}

export function dispatchWorldLocalNegotiation(
  cellId: string,
  envoyId: string,
  approach: LocalNegotiationApproach,
): DispatchResult {
  const reason = getWorldLocalNegotiationUnavailableReason(cellId);
  if (reason) return refuse(reason);
  const envoy = findEnvoy(envoyId);
  if (!envoy.ok) return envoy;
  const site = findSite(cellId);
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  const preview = getWorldLocalNegotiationPreview(cellId, envoyId, approach);
  if (!site || !controller || !preview) return refuse('交涉条件已经变化，请重新选择');

  const taskId = createExpeditionId(`world-local-negotiation:${cellId}`);
  const offer = createOffer(taskId, site, {
    ...ONE_ENVOY,
    sourceType: 'world_local_negotiation',
    targetId: controller.id,
    targetName: controller.name,
    localNegotiationApproach: approach,
    localNegotiationControllerId: controller.id,
    localNegotiationOfferLingShi: preview.offerLingShi,
    localNegotiationSuccessChance: preview.successChance,
    localNegotiationSuccessRoll: rollMeeting(taskId, 'local-negotiation'),
  });
  return sendEnvoy(offer, envoy.value, preview.offerLingShi);
}
