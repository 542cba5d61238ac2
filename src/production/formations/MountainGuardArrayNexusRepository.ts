// Not built yet: the plates of the mountain guard array; until then none is active.

export class MountainGuardArrayNexusRepository {
  static getProjectedMonthlyUpkeep(): number {
    return 0;
  }
}
