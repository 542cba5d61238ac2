/*
 * Decides whether the sect can negotiate a long-term trade agreement with a force, how likely the
 * envoy is to succeed, and turns a success into an agreement. The checks made beforehand return a
 * text for the player, or null when nothing stands in the way. They are largely repeated when the
 * agreement is established, since the envoy's journey lies between the two. Vassals skip the
 * conditions on diplomacy and favour and succeed with certainty.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { diplomaticAffairSection } from './DiplomaticAffairSection';
import { getDistanceRefusal, type TradeProposal } from './TradeAgreement';
import { openAgreement, TRADE_STATE_REFUSED } from './tradeAgreements';
import { hasAgreementWith, isTradable } from './tradeLookups';
import { listPlayerTradeProposals } from './tradeProposals';

const LEAST_FAVOR = 21;
/** In percent. Every two points of skill, and of favour above the least, add one. */
const CHANCE = { base: 35, most: 90, vassal: 100 };

function getIndependentRefusal(forceId: string, name: string): string | null {
  if (ForceDiplomacyService.getDiplomacy(forceId) !== 'none') return '双方当前外交状态无法建立贸易协约';
  if (ForceRelationService.getPlayerFavor(forceId) < LEAST_FAVOR)
    return `双方关系至少达到亲善（${LEAST_FAVOR}）才能协商长期贸易`;
  const { requests } = diplomaticAffairSection.state;
  // A trade proposal from the same force that still waits for an answer blocks a new negotiation.
  const hasProposed = requests.some(request => request.forceId === forceId && request.kind === 'trade');
  return hasProposed ? `${name}已有一份贸易提议正在事务中等待处理` : null;
}

export function getPlayerTradeNegotiationUnavailableReason(forceId: string): string | null {
  const force = getForceDefinition(forceId);
  if (!force) return '目标势力不存在';
  if (force.type === 'merchant') return '商会只进行到访时的一次性货物买卖';
  if (force.type === 'escort') return '镖局目前没有长期采购需求';
  if (!getCurrentSave()) return '当前存档尚未就绪';
  const isVassal = ForceSettlementService.isVassal(forceId);
  // For a force that isn't a vassal, the mere existence of a runtime state rules out trade.
  if (!isVassal && ForceSettlementService.getRuntimeState(forceId))
    return `${force.name}当前已无法建立贸易协约`;
  // Both tests are needed: an agreement with a vassal is opened without `establishTrade`, so the
  // list of agreements is the surer sign there.
  if (ForceDiplomacyService.getDiplomacy(forceId) === 'trade' || hasAgreementWith(forceId))
    return `本宗与${force.name}已经有一份贸易协约`;
  const refusal = isVassal ? null : getIndependentRefusal(forceId, force.name);
  if (refusal) return refusal;
  const [proposal] = listPlayerTradeProposals(forceId);
  // One proposal is enough for the distance check, because all proposals to a force share the same
  // quantities and interval.
  return proposal ? getDistanceRefusal(proposal) : '暂无可售商品，请先获取生产谱录或成品';
}

/** In percent. */
export function getPlayerTradeNegotiationChance(forceId: string, envoyWaiwu: number): number {
  if (ForceSettlementService.isVassal(forceId)) return CHANCE.vassal;
  const spareFavor = ForceRelationService.getPlayerFavor(forceId) - LEAST_FAVOR;
  // Favour 41 and skill 30 give 35 + 10 + 15 = 60. Favour 91 and skill 60 would give 100 and are
  // held at 90, so only a vassal is certain.
  return Math.min(CHANCE.most, CHANCE.base + toWholeNumber(spareFavor / 2) + toWholeNumber(envoyWaiwu / 2));
}

/** Called when the envoy has persuaded the force. Much may have changed since the envoy set out. */
export function establishPlayerTradeAgreement(
  forceId: string,
  proposal: TradeProposal,
  requestId: string,
): ActionResult {
  const force = getForceDefinition(forceId);
  if (!force || !getCurrentSave()) return refuse('目标势力数据已经失效');
  if (force.type === 'merchant' || force.type === 'escort') return refuse('对方没有长期采购资格');
  const isVassal = ForceSettlementService.isVassal(forceId);
  if (!isVassal && ForceSettlementService.getRuntimeState(forceId)) return refuse('对方势力状态已经变化');
  // Another agreement may have been opened while the envoy was on the road; this keeps it to one
  // for each force.
  if (hasAgreementWith(forceId)) return refuse('双方已经存在另一份贸易协约');
  if (!isVassal && ForceDiplomacyService.getDiplomacy(forceId) !== 'none')
    return refuse('双方外交状态已经变化');
  if (!isTradable(proposal)) return refuse('该商品类别不支持长期贸易');
  const distanceRefusal = getDistanceRefusal(proposal);
  if (distanceRefusal) return refuse(distanceRefusal);
  // This step comes after all the other checks because it changes the diplomatic state. If it ran
  // earlier, a later refusal would leave the two sides in a trade relation without an agreement.
  if (!isVassal && !ForceDiplomacyService.establishTrade(forceId)) return refuse(TRADE_STATE_REFUSED);
  openAgreement(forceId, proposal, requestId);
  diplomaticAffairSection.commit();
  return succeed();
}
