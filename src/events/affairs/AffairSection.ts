import { SaveSection } from '../../core/save/SaveSection';

export type AffairSourceType =
  | 'world_cave'
  | 'world_secret_realm'
  | 'world_auction'
  | 'diplomacy_request'
  | 'trade_agreement'
  | 'diplomacy_expedition'
  | 'wandering_cultivator'
  | 'wandering_merchant'
  | 'world_beast_tide'
  | 'kunlun_tournament';

export type AffairCategory = 'guest' | 'disciple' | 'territory' | 'opportunity' | 'internal';

/** Mirrors an open matter that another service owns. */
export interface AffairEntry {
  id: string;
  sourceType: AffairSourceType;
  /** The matter's id in the service that owns it. */
  sourceId: string;
  category: AffairCategory;
  priority: 'normal' | 'urgent';
  /** A pending affair waits for the player's decision. */
  status: 'pending' | 'active';
  createdAtMonth: number;
  expiresAtMonth?: number;
  taskId?: string;
}

export interface SectAffairState {
  entries: AffairEntry[];
  sequence: number;
}

export function createInitialSectAffairState(): SectAffairState {
  return { entries: [], sequence: 1 };
}

export const affairSection: SaveSection<'affairs', SectAffairState> = new SaveSection({
  key: 'affairs',
  create: createInitialSectAffairState,
});
