import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { SecretRealmParty, SecretRealmRound } from '../SecretRealm';

/** `journey` shows the way there, the training or the result, whichever the sect's party has reached. */
export type RealmPage = 'details' | 'parties' | 'history' | 'dispatch' | 'entry' | 'journey';

/** What a page shows, and what it may ask of the panel. Made anew for every rebuild. */
export interface RealmScreen extends SecretRealmRound {
  readonly page: RealmPage;
  /** The sect's party at this opening. */
  readonly party: SecretRealmParty | null;
  /** The highest cultivation realm admitted. */
  readonly ceiling: number;
  readonly attributeName: string;
  readonly now: number;
  /** In the order of picking. Another page starts with none. */
  readonly selectedIds: readonly string[];
  select(memberIds: readonly string[]): void;
  go(page: RealmPage, realmId?: string): void;
  locate(): void;
  showMember(member: DiscipleRecord): void;
  showParty(party: SecretRealmParty): void;
  confirmRecall(taskId: string): void;
}

export type PartyScreen = RealmScreen & { readonly party: SecretRealmParty };
