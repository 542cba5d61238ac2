/** A failure to load a game, or a refusal to store it, whose message is written for the player. */
export class SaveLoadError extends Error {
  override readonly name = 'SaveLoadError';
}

export function getLoadErrorMessage(error: unknown, fallback: string): string {
  return error instanceof SaveLoadError ? error.message : fallback;
}
