import type { ActionResult } from '../../base/ActionResult';
import { compareIds } from '../../base/collation';
import { once } from '../../base/once';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { acceptRequest, declineRequest, getRequest, type RequestAnswer } from '../envoys/answers';
import { processCurrentMonth, requestAppeared } from '../envoys/diplomaticMonth';
import { type EnvoyProfile, getEnvoyProfile } from '../envoys/EnvoyProfile';
import {
  type DiplomaticExpedition,
  type DiplomaticRequest,
  diplomaticAffairSection,
} from './DiplomaticAffairSection';
import type { TradeAgreement, TradeProposal } from './TradeAgreement';
import { terminateTrade } from './tradeAgreements';
import { listTradeAgreements } from './tradeLookups';
import {
  establishPlayerTradeAgreement,
  getPlayerTradeNegotiationChance,
  getPlayerTradeNegotiationUnavailableReason,
} from './tradeNegotiation';
import { listPlayerTradeProposals } from './tradeProposals';

const subscribe = once(() => {
  GameTimeService.onMonthPassed(processCurrentMonth, 'DiplomaticAffairService');
  ForceDiplomacyService.onChanged(processCurrentMonth);
});

/** The envoys that other forces send (`events/envoys/`), and the trade agreements with their caravans. */
export class DiplomaticAffairService {
  /** Every call also settles what is due, so that a loaded game catches up. */
  static ensureStarted(): void {
    subscribe();
    processCurrentMonth();
  }

  static onChanged(listener: () => void): () => void {
    return diplomaticAffairSection.onChanged(listener);
  }

  /** The listener gets each request as its envoy reaches the gate, usually inside a month's settlement. */
  static onAppearance(listener: (request: DiplomaticRequest) => void): () => void {
    return requestAppeared.add(listener);
  }

  /** The request that lapses first comes first. */
  static listPendingRequests(): DiplomaticRequest[] {
    return [...diplomaticAffairSection.state.requests].sort(
      (a, b) => a.expiresAtMonth - b.expiresAtMonth || compareIds(a.id, b.id),
    );
  }

  static getRequest(id: string): DiplomaticRequest | null {
    return getRequest(id);
  }

  /** Envoys and caravans that are on the road or at the gate, by their arrival. */
  static listExpeditions(): DiplomaticExpedition[] {
    return diplomaticAffairSection.state.expeditions
      .filter(({ status }) => status !== 'returned')
      .sort((a, b) => a.arrivalAtMonth - b.arrivalAtMonth || compareIds(a.id, b.id));
  }

  static getExpedition(id: string): DiplomaticExpedition | null {
    return diplomaticAffairSection.state.expeditions.find(expedition => expedition.id === id) ?? null;
  }

  static getEnvoyProfile(forceId: string, memberId: string): EnvoyProfile | null {
    return getEnvoyProfile(forceId, memberId);
  }

  static getPendingAppearanceNotice(): DiplomaticRequest | null {
    return (
      DiplomaticAffairService.listPendingRequests().find(each => !each.appearanceNoticeAcknowledged) ?? null
    );
  }

  /** The request stays open in the affairs list. */
  static acknowledgeAppearance(id: string): void {
    const request = getRequest(id);
    if (!request || request.appearanceNoticeAcknowledged) return;
    request.appearanceNoticeAcknowledged = true;
    diplomaticAffairSection.commit();
  }

  static acceptRequest(id: string, lineIndices?: readonly number[]): ActionResult<RequestAnswer> {
    return acceptRequest(id, lineIndices);
  }

  static declineRequest(id: string): ActionResult<RequestAnswer> {
    return declineRequest(id);
  }

  /** The one that ends first comes first. */
  static listTradeAgreements(): TradeAgreement[] {
    return listTradeAgreements();
  }

  static terminateTrade(agreementId: string): ActionResult<{ relationDelta: number }> {
    return terminateTrade(agreementId);
  }

  static getPlayerTradeNegotiationUnavailableReason(forceId: string): string | null {
    return getPlayerTradeNegotiationUnavailableReason(forceId);
  }

  static listPlayerTradeProposals(forceId: string): TradeProposal[] {
    return listPlayerTradeProposals(forceId);
  }

  /** In percent. */
  static getPlayerTradeNegotiationChance(forceId: string, envoyWaiwu: number): number {
    return getPlayerTradeNegotiationChance(forceId, envoyWaiwu);
  }

  static establishPlayerTradeAgreement(
    forceId: string,
    proposal: TradeProposal,
    requestId: string,
  ): ActionResult {
    return establishPlayerTradeAgreement(forceId, proposal, requestId);
  }
}
