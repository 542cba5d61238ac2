/*
 * Decides how each kind of notice is announced, from settings kept in the current save. Reading
 * passes the raw stored data through complete, which fills gaps and replaces invalid values, and
 * gives a new object each time. A setter changes that object and hands it to store, which writes
 * it to the save and tells the listeners. Only the listeners are held here, so another game brings
 * its own settings at once.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { GameSaveService } from '../../core/save/GameSaveService';

/** `popup` opens a window, `toast` says it in a line, `record` leaves it to the chronicle. */
export type NotificationMode = 'popup' | 'toast' | 'record';

/**
 * The ids are keys in saved games, and a group's id is also the key under which older saves keep
 * one mode for the whole group. Renaming one loses the player's choice. The id types below are
 * derived from this list.
 */
export const NOTIFICATION_GROUPS = [
  {
    id: 'worldThreat',
    title: '战争与灾害',
    items: [
      { id: 'warDeclaration', title: '敌宗宣战' },
      { id: 'invasion', title: '敌军来袭' },
      { id: 'subjugation', title: '成为附庸' },
      { id: 'smallBeastTide', title: '小兽潮' },
      { id: 'largeBeastTide', title: '大兽潮' },
    ],
  },
  { id: 'worldChange', title: '世界变化', items: [{ id: 'forceFall', title: '势力覆灭' }] },
  {
    id: 'diplomacy',
    title: '外交与贸易',
    items: [
      { id: 'visit', title: '使者拜会' },
      { id: 'gift', title: '求礼请求' },
      { id: 'trade', title: '贸易提议' },
      { id: 'merchantTrade', title: '商队报价' },
      { id: 'wanderingMerchant', title: '云游商人到访' },
    ],
  },
  {
    id: 'opportunity',
    title: '机缘与盛会',
    items: [
      { id: 'cave', title: '洞府现世' },
      { id: 'auction', title: '拍卖邀请' },
      // It once belonged to another group, under whose name older saves keep its mode.
      { id: 'kunlun', title: '昆仑论道通知', legacyGroup: 'diplomacy' },
      { id: 'secretRealm', title: '秘境通知' },
    ],
  },
  { id: 'taskDeath', title: '成员消息', items: [{ id: 'taskDeath', title: '战斗陨落汇报' }] },
] as const;

type Group = (typeof NOTIFICATION_GROUPS)[number];
export type NotificationGroupId = Group['id'];
export type NotificationItemId = Group['items'][number]['id'];

export interface NotificationSettings {
  categoryEnabled: Record<NotificationGroupId, boolean>;
  itemModes: Record<NotificationItemId, NotificationMode>;
}

/**
 * Typed as unknown so that includes accepts whatever a save holds.
 */
const MODES: readonly unknown[] = ['popup', 'toast', 'record'];

function isMode(value: unknown): value is NotificationMode {
  return MODES.includes(value);
}

/**
 * Missing or malformed parts of a save become an empty record, which leads to the defaults.
 */
function readRecord(value: unknown): Record<string, unknown> {
  return value !== null && typeof value === 'object' ? (value as Record<string, unknown>) : {};
}

/**
 * Looks at the present groups only: kunlun belongs to opportunity here, whatever its legacy group.
 */
function findGroup(itemId: NotificationItemId): Group | undefined {
  return NOTIFICATION_GROUPS.find(group => group.items.some(item => item.id === itemId));
}

/** How the player wants to hear of what happens in the world; kept with each game. */
export class NotificationSettingsService {
  private static readonly listeners = new ListenerSet<NotificationSettings>('NotificationSettingsService');

  /** Nothing to begin: every answer comes from the running game. */
  static init(): void {}

  static ready(): Promise<void> {
    return Promise.resolve();
  }

  static onChanged(listener: (settings: NotificationSettings) => void): () => void {
    return NotificationSettingsService.listeners.add(listener);
  }

  /**
   * With nothing stored, every group is on and every kind is a popup.
   */
  static getDefaults(): NotificationSettings {
    return NotificationSettingsService.complete({});
  }

  /**
   * Without a running game this gives the defaults.
   */
  static getSettings(): NotificationSettings {
    return NotificationSettingsService.complete(
      readRecord(GameSaveService.getCachedCurrentSave()?.notificationSettings),
    );
  }

  /** How to announce such a notice now: a group that is switched off silences all its kinds. */
  static getMode(itemId: NotificationItemId): NotificationMode {
    const settings = NotificationSettingsService.getSettings();
    const group = findGroup(itemId);
    // With opportunity off, a cave set to toast gives record; switched on again, it gives toast,
    // because the item's own mode was never touched.
    return group && !settings.categoryEnabled[group.id] ? 'record' : settings.itemModes[itemId];
  }

  static async setCategoryEnabled(groupId: NotificationGroupId, enabled: boolean): Promise<void> {
    const settings = NotificationSettingsService.getSettings();
    // Changes a fresh copy; the save itself changes only in store.
    settings.categoryEnabled[groupId] = enabled;
    await NotificationSettingsService.store(settings);
  }

  static async setItemMode(itemId: NotificationItemId, mode: NotificationMode): Promise<void> {
    // A value that is no mode is dropped without a write or a notification.
    if (!isMode(mode)) return;
    const settings = NotificationSettingsService.getSettings();
    settings.itemModes[itemId] = mode;
    await NotificationSettingsService.store(settings);
  }

  static async resetDefaults(): Promise<void> {
    // Older group modes stay in the save but no longer count, since every kind now has a mode of
    // its own.
    await NotificationSettingsService.store(NotificationSettingsService.getDefaults());
  }

  private static complete(stored: Record<string, unknown>): NotificationSettings {
    const enabled = readRecord(stored.categoryEnabled);
    const modes = readRecord(stored.itemModes);
    const items = NOTIFICATION_GROUPS.flatMap(group =>
      group.items.map(item => {
        // The first valid one wins: the kind's own mode, then the old group mode, then popup. With
        // diplomacy at toast and gift at record, gift gives record, visit toast and trade toast.
        const legacy = stored['legacyGroup' in item ? item.legacyGroup : group.id];
        return [item.id, [modes[item.id], legacy].find(isMode) ?? 'popup'];
      }),
    );
    // Only a stored false switches a group off; a missing value, null or 0 leaves it on.
    return {
      categoryEnabled: Object.fromEntries(
        NOTIFICATION_GROUPS.map(group => [group.id, enabled[group.id] !== false]),
      ) as NotificationSettings['categoryEnabled'],
      itemModes: Object.fromEntries(items) as NotificationSettings['itemModes'],
    };
  }

  /** The first change writes the whole set, so that later defaults don't change what the player has seen. */
  private static async store(settings: NotificationSettings): Promise<void> {
    const save = GameSaveService.getCachedCurrentSave();
    if (!save) return;
    const update = GameSaveService.updateCurrentSave(current => {
      // Writes only if the game is still the one the settings were read from, so that they can't
      // land in another. The spread keeps keys that this code doesn't know, such as the old group
      // modes.
      if (current === save) current.notificationSettings = { ...current.notificationSettings, ...settings };
    });
    // Listeners are told without waiting for the update to finish.
    NotificationSettingsService.listeners.notify(settings);
    await update;
  }
}
