import type { TaskEntry } from '../../tasks/TaskEntry';
import type { AuctionEvent } from '../auction/AuctionEvent';
import type { BeastTideEvent } from '../beast_tides/WorldBeastTideState';
import type { CaveIncident } from '../caves/CaveIncident';
import type { SecretRealm } from '../secret_realms/SecretRealm';
import type { KunlunEdition } from '../tournament/KunlunEdition';
import type { DiplomaticExpedition, DiplomaticRequest } from '../trade/DiplomaticAffairSection';
import type { TradeAgreement } from '../trade/TradeAgreement';
import type { WanderingCultivatorArrival } from '../visitors/WanderingCultivatorSection';
import type { WanderingMerchantVisit } from '../visitors/WanderingMerchantService';
import type { AffairEntry, AffairSourceType } from './AffairSection';

/** The live record behind each kind of affair, which the card's buttons act on. */
interface AffairPayloads {
  world_cave: { incident: CaveIncident; task?: TaskEntry };
  world_secret_realm: { realm: SecretRealm };
  world_auction: { event: AuctionEvent };
  diplomacy_request: { request: DiplomaticRequest };
  trade_agreement: { agreement: TradeAgreement };
  diplomacy_expedition: { expedition: DiplomaticExpedition };
  wandering_cultivator: { arrival: WanderingCultivatorArrival };
  wandering_merchant: { visit: WanderingMerchantVisit };
  world_beast_tide: { event: BeastTideEvent };
  kunlun_tournament: { invitation: KunlunEdition };
}

interface AffairTexts {
  /** The tag in the card's corner. */
  categoryName: string;
  title: string;
  /** Who or where the matter comes from. */
  source: string;
  description: string;
  details: string[];
  stageText: string;
  progressText?: string;
  /** A member of a force's roster, whose profile the card adds to `source`. */
  envoy?: { forceId: string; memberId: string };
}

export type OpenAffair = Omit<AffairEntry, 'id' | 'sourceType'>;

export type AffairDescription<Kind extends AffairSourceType> = AffairTexts & AffairPayloads[Kind];

/** What the affairs panel shows of an entry. Made on every read and never stored. */
export type AffairViewEntry<Kind extends AffairSourceType = AffairSourceType> = {
  [Each in Kind]: AffairDescription<Each> & { kind: Each; save: AffairEntry };
}[Kind];

/** How one kind of event appears in the affairs list. Listed in `affairSources.ts`. */
export interface AffairSource<Kind extends AffairSourceType = AffairSourceType> {
  readonly kind: Kind;
  /** Subscribes, once and for good, to whatever may change `listOpen` between two months. */
  watch(requestRefresh: () => void): void;
  /** Runs every month and on every read of the list, so it must be cheap. */
  listOpen(): OpenAffair[];
  /** Null when the matter's record is gone. */
  describe(entry: AffairEntry): AffairDescription<Kind> | null;
}
