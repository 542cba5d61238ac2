import { isOneOf } from '../../base/fields';
import { getCurrentSave } from '../save/currentSave';
import {
  completeNotificationSettings,
  NOTIFICATION_GROUPS,
  NOTIFICATION_MODES,
  type NotificationGroupId,
  type NotificationItemId,
  type NotificationMode,
  type NotificationSettings,
  notificationSettingsSection,
} from './NotificationSettingsSection';

function findGroup(itemId: NotificationItemId) {
  return NOTIFICATION_GROUPS.find(group => group.items.some(item => item.id === itemId));
}

/** How each kind of world event is announced. The settings are stored with each game. */
export class NotificationSettingsService {
  static getDefaults(): NotificationSettings {
    return completeNotificationSettings({});
  }

  static getSettings(): NotificationSettings {
    return completeNotificationSettings(notificationSettingsSection.state);
  }

  /** The effective mode of a notice; a group that is switched off silences all its items. */
  static getMode(itemId: NotificationItemId): NotificationMode {
    const settings = NotificationSettingsService.getSettings();
    const group = findGroup(itemId);
    return group && !settings.categoryEnabled[group.id] ? 'record' : settings.itemModes[itemId];
  }

  /** Whether the player wants to hear nothing of such an event. What has no setting is never silenced. */
  static isSilenced(itemId: NotificationItemId | undefined): boolean {
    return itemId !== undefined && NotificationSettingsService.getMode(itemId) === 'record';
  }

  static async setCategoryEnabled(groupId: NotificationGroupId, enabled: boolean): Promise<void> {
    const settings = NotificationSettingsService.getSettings();
    settings.categoryEnabled[groupId] = enabled;
    NotificationSettingsService.store(settings);
  }

  static async setItemMode(itemId: NotificationItemId, mode: NotificationMode): Promise<void> {
    if (!isOneOf(mode, NOTIFICATION_MODES)) return;
    const settings = NotificationSettingsService.getSettings();
    settings.itemModes[itemId] = mode;
    NotificationSettingsService.store(settings);
  }

  static async resetDefaults(): Promise<void> {
    NotificationSettingsService.store(NotificationSettingsService.getDefaults());
  }

  /** The first change writes the whole set, so that later defaults don't change what the player has seen. */
  private static store(settings: NotificationSettings): void {
    if (!getCurrentSave()) return;
    notificationSettingsSection.replace({ ...notificationSettingsSection.state, ...settings });
    notificationSettingsSection.commit(settings);
  }
}
