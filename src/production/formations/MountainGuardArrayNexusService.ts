// Not built yet: the upkeep and the defence of the mountain guard array; until then it rests.

export class MountainGuardArrayNexusService {
  static ensureStarted(): void {}
}
