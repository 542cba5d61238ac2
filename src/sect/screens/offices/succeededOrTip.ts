import type { ActionResult, Success } from '../../../base/ActionResult';
import type { GameNode } from '../../../engine';
import { tip } from '../../../ui';

/** Shows the reason of a refusal as a tip beside the control that was tapped. */
export function succeededOrTip<Value>(
  result: ActionResult<Value>,
  anchor: GameNode,
): result is Success<Value> {
  if (!result.ok) tip(anchor, result.reason);
  return result.ok;
}
