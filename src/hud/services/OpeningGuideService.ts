// Not built yet: the opening guide. Until then these notifications do nothing.

export class OpeningGuideService {
  /** The world map has started loading. */
  static notifyWorldSceneLoading(): void {}

  /** The camera of the world map has come to rest. */
  static notifyWorldReady(): void {}

  /** The player goes from the world map to the sect. Returns whether the guide was waiting for that. */
  static notifySectNavigationAccepted(): boolean {
    return false;
  }

  /** The member screen has opened. Returns whether the guide was waiting for that. */
  static notifyMembersNavigationAccepted(): boolean {
    return false;
  }

  /** The player has selected a member. Returns whether the guide was waiting for that. */
  static notifyMemberSelected(_memberId: string): boolean {
    return false;
  }

  /** The member screen failed to open, so the guide points at its button again. */
  static restoreMembersNavigation(): void {}
}
