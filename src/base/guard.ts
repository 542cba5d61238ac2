/** Says what failed and where; the frame, the other components and the other listeners go on. */
export function reportError(where: string, error: unknown): void {
  console.error(`[${where}]`, error);
}

/** Calls in a guard. An async callback is guarded to its end, so no rejection is left without an owner. */
export function callGuarded<A>(where: string, callback: (argument: A) => unknown, argument: A): void {
  try {
    const result = callback(argument);
    if (result instanceof Promise) result.catch(error => reportError(where, error));
  } catch (error) {
    reportError(where, error);
  }
}
