import type { TradeProductKind, TradeProposal } from '../../../events/trade/TradeAgreement';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { DiplomacyAction, DiplomacyGiftTier } from '../../../tasks/TaskEntry';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';

export type MissionAction = Exclude<DiplomacyAction, 'spot_trade'>;

/** What the player has chosen for a diplomat's journey so far. */
export interface Mission {
  readonly force: ForceDefinition;
  readonly action: MissionAction;
  readonly envoy: DiscipleRecord | null;
  readonly memberPage: number;
  readonly giftTier: DiplomacyGiftTier;
  readonly productFilter: TradeProductKind | 'all';
  /** Those that pass the filter, dearest first. */
  readonly proposals: readonly TradeProposal[];
  readonly proposal: TradeProposal | null;
  readonly proposalPage: number;
}

export type ChangeMission = (change: Partial<Mission>) => void;
