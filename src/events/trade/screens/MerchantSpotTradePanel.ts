// Not built yet: the order screen of a force's spot market.
import type { GameNode } from '../../../engine';

export class MerchantSpotTradePanel {
  /** It closes with `owner`. */
  static open(_owner: GameNode, _forceId: string): void {}
}
