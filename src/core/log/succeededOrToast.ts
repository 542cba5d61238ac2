import type { ActionResult, Success } from '../../base/ActionResult';
import { ToastCenter } from './ToastCenter';

/** Shows the reason of a refusal as a toast. Typical use: `if (!succeededOrToast(result)) return;`. */
export function succeededOrToast<Value>(
  result: ActionResult<Value>,
  { highlight = false } = {},
): result is Success<Value> {
  if (!result.ok) ToastCenter.show(result.reason, highlight);
  return result.ok;
}
