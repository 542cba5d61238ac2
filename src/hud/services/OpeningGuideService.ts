// Not built yet: the guide through the first minutes; until then nobody is led.

export class OpeningGuideService {
  /** The world map is on its way: nobody can be led over it yet. */
  static notifyWorldSceneLoading(): void {}

  /** The camera of the world map has come to rest. */
  static notifyWorldReady(): void {}

  /** The player leaves the world for his sect; says whether the guide waited for it. */
  static notifySectNavigationAccepted(): boolean {
    return false;
  }

  /** The member screen stands open; says whether the guide waited for it. */
  static notifyMembersNavigationAccepted(): boolean {
    return false;
  }

  /** The member screen could not be shown: the guide leads to it again. */
  static restoreMembersNavigation(): void {}
}
