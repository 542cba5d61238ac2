import { readFields, readFlag, readOneOf } from '../../base/fields';
import { SaveSection } from '../save/SaveSection';

export const NOTIFICATION_MODES = ['popup', 'toast', 'record'] as const;
/** `popup` opens a popup, `toast` shows a toast, `record` only writes to the event log. */
export type NotificationMode = (typeof NOTIFICATION_MODES)[number];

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
      // Older saves store its mode under the group that it used to belong to.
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

/** Gives every group and item a setting. Older saves hold one mode for each group, which its items inherit. */
export function completeNotificationSettings(stored: unknown): NotificationSettings {
  const fields = readFields(stored);
  const enabled = readFields(fields.categoryEnabled);
  const modes = readFields(fields.itemModes);
  const items = NOTIFICATION_GROUPS.flatMap(group =>
    group.items.map(item => {
      const legacy = fields['legacyGroup' in item ? item.legacyGroup : group.id];
      const inherited = readOneOf(legacy, NOTIFICATION_MODES, 'popup');
      return [item.id, readOneOf(modes[item.id], NOTIFICATION_MODES, inherited)];
    }),
  );
  return {
    categoryEnabled: Object.fromEntries(
      NOTIFICATION_GROUPS.map(group => [group.id, readFlag(enabled[group.id], true)]),
    ) as NotificationSettings['categoryEnabled'],
    itemModes: Object.fromEntries(items) as NotificationSettings['itemModes'],
  };
}

declare module '../save/GameSave' {
  interface GameSave {
    notificationSettings?: Partial<NotificationSettings>;
  }
}

/** Stored as it is until the player changes a setting; `completeNotificationSettings` fills the gaps for readers. */
export const notificationSettingsSection: SaveSection<
  'notificationSettings',
  Partial<NotificationSettings>,
  NotificationSettings
> = new SaveSection({ key: 'notificationSettings', create: () => ({}) });
