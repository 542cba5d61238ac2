// Not built yet: battles fought day by day; until then none is fought.

export class WorldRealtimeCombatService {
  static ensureStarted(): void {}
}
