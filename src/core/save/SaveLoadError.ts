/** A load failure whose message is written for the player. */
export class SaveLoadError extends Error {
  override readonly name = 'SaveLoadError';
}
