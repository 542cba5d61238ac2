import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';

interface Couple {
  maleRosterIndex: number;
  femaleRosterIndex: number;
  maleName: string;
  femaleName: string;
}

/** A bond never ends, even when a partner dies. */
export interface DaoPartnerBond extends Couple {
  id: string;
  formedAtMonth: number;
}

/** The player's attempt to match two members. */
export interface DaoPartnerPromotion extends Couple {
  id: string;
  startedAtMonth: number;
  resolvesAtMonth: number;
}

export interface DaoPartnerState {
  bonds: DaoPartnerBond[];
  promotions: DaoPartnerPromotion[];
  naturalMatchingEnabled: boolean;
  /** Two roster indices joined by ":", the lower first. */
  failedPromotionPairKeys: string[];
  nextCheckAtMonth: number;
  sequence: number;
}

export function createInitialDaoPartnerState(currentMonth = 0): DaoPartnerState {
  return {
    bonds: [],
    promotions: [],
    naturalMatchingEnabled: false,
    failedPromotionPairKeys: [],
    nextCheckAtMonth: toWholeNumber(currentMonth) + 11,
    sequence: 1,
  };
}

export const daoPartnerSection: SaveSection<'daoPartners', DaoPartnerState> = new SaveSection({
  key: 'daoPartners',
  create: ({ month }) => createInitialDaoPartnerState(month),
});
