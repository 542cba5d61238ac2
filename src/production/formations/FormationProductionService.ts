// Not built yet: the work of the formation hall; until then no array plate is made.

export class FormationProductionService {
  static ensureStarted(): void {}
}
