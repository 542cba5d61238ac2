/** Logs an error with its location, without interrupting the caller. */
export function reportError(where: string, error: unknown): void {
  console.error(`[${where}]`, error);
}

/** Calls the callback and logs any exception. Also catches the rejection of an async callback. */
export function callGuarded<A>(where: string, callback: (argument: A) => unknown, argument: A): void {
  try {
    const result = callback(argument);
    if (result instanceof Promise) result.catch(error => reportError(where, error));
  } catch (error) {
    reportError(where, error);
  }
}
