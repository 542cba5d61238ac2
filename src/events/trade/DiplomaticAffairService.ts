// Not built yet: envoys of other forces and trade agreements; until then none can be made.
import { type ActionResult, refuse } from '../../base/ActionResult';
import type { DiplomaticExpedition } from './DiplomaticAffairSection';
import type { TradeAgreement, TradeProductKind } from './TradeAgreement';

/** A product that the sect can offer for a long-term agreement. */
export interface TradeProposal
  extends Pick<
    TradeAgreement,
    'itemId' | 'itemName' | 'quantityMin' | 'quantityMax' | 'intervalMonths' | 'unitPrice'
  > {
  productKind: TradeProductKind | 'scripture';
}

/** What screens say about a force's envoy. */
export interface EnvoyProfile {
  readonly memberId: string;
  readonly name: string;
  readonly genderName: string;
  readonly age: number;
  readonly identityName: string;
  readonly realmName: string;
  readonly spiritRootName: string;
  readonly externalAffairs: number;
  readonly combatPower: number;
}

export class DiplomaticAffairService {
  static getExpedition(_id: string): DiplomaticExpedition | null {
    return null;
  }

  /** Null when the force's roster has no such member. */
  static getEnvoyProfile(_forceId: string, _memberId: string): EnvoyProfile | null {
    return null;
  }

  static getPlayerTradeNegotiationUnavailableReason(_forceId: string): string | null {
    return '双方当前外交状态无法建立贸易协约';
  }

  static listPlayerTradeProposals(_forceId: string): TradeProposal[] {
    return [];
  }

  /** In percent. */
  static getPlayerTradeNegotiationChance(_forceId: string, _envoyWaiwu: number): number {
    return 0;
  }

  static establishPlayerTradeAgreement(
    _forceId: string,
    _proposal: TradeProposal,
    _requestId: string,
  ): ActionResult {
    return refuse('当前外交状态无法建立贸易协约');
  }
}
