// Not built yet: the journeys of members into the world; until then nobody sets out.

export class DiscipleTrainingService {
  static ensureStarted(): void {}
}
