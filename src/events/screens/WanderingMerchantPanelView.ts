// Not built yet: the merchant's sale sheet; until then it never opens.
import type { GameNode } from '../../engine';

export interface MerchantSaleEntry {
  readonly id: string;
  readonly templateId: string;
  readonly name: string;
  readonly quantity: number;
  /** Absent for warehouse stacks. */
  readonly instanceSource?: 'equipment' | 'array_plate';
  readonly instanceIds?: readonly string[];
  readonly detail?: string;
}

export class WanderingMerchantPanelView {
  static openSale(
    _parent: GameNode,
    _width: number,
    _height: number,
    _entries: readonly MerchantSaleEntry[],
    _onSold: () => void,
  ): WanderingMerchantPanelView | null {
    return null;
  }
}
