/** What an action of the player came to: its outcome, or the reason for the refusal in words for him. */
export type ActionResult<Value> = { ok: true; value: Value } | { ok: false; reason: string };

export function succeed<Value>(value: Value): ActionResult<Value> {
  return { ok: true, value };
}

export function refuse(reason: string): { ok: false; reason: string } {
  return { ok: false, reason };
}
