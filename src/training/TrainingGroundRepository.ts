// Not built yet: the training ground; until then that section of the save stays as it was loaded.

export class TrainingGroundRepository {
  static ensureStarted(): void {}
}
