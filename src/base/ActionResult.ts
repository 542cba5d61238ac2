export interface Success<Value> {
  readonly ok: true;
  readonly value: Value;
}

export interface Refusal {
  readonly ok: false;
  /** Shown to the player verbatim. */
  readonly reason: string;
}

/** The outcome of a player action. Breaking a game rule gives a refusal, never an exception. */
export type ActionResult<Value = void> = Success<Value> | Refusal;

export function succeed(): Success<void>;
export function succeed<Value>(value: Value): Success<Value>;
export function succeed(value?: unknown): Success<unknown> {
  return { ok: true, value };
}

export function refuse(reason: string): Refusal {
  return { ok: false, reason };
}
