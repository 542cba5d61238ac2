// Not built yet: the affairs list; until then that section of the save stays as it was loaded.

export class AffairRepository {
  static onChanged(_listener: () => void): () => void {
    return () => {};
  }
}
