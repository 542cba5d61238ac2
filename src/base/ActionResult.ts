export interface Success<Value> {
  readonly ok: true;
  readonly value: Value;
}

export interface Refusal<Code extends string = string> {
  readonly ok: false;
  /** Shown to the player verbatim. Code that needs to know which refusal it is reads `code`. */
  readonly reason: string;
  /** Set where a caller tells the refusals apart. */
  readonly code?: Code;
}

/** For a check that gives every refusal a code. */
export type CodedRefusal<Code extends string> = Required<Refusal<Code>>;

/** The outcome of a player action. Breaking a game rule gives a refusal, never an exception. */
export type ActionResult<Value = void, Code extends string = string> = Success<Value> | Refusal<Code>;

export function succeed(): Success<void>;
export function succeed<Value>(value: Value): Success<Value>;
export function succeed(value?: unknown): Success<unknown> {
  return { ok: true, value };
}

export function refuse(reason: string): Refusal<never>;
export function refuse<Code extends string>(reason: string, code: Code): CodedRefusal<Code>;
export function refuse(reason: string, code?: string): Refusal {
  return { ok: false, reason, code };
}
