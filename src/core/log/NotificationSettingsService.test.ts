/*
 * Checks how notification settings are read from the running game's save, changed there and
 * applied to toasts. The tests write raw values straight into `save.notificationSettings`, past
 * the service's own checks, and then ask the service for the mode that results. Because the
 * service completes the stored value on each read, such a write takes effect at once. A fresh save
 * before each test keeps one test's settings from reaching the next.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { loadNewSave } from '../../testing';
import type { GameSave } from '../save/GameSave';
import { GameSaveService } from '../save/GameSaveService';
import { type NotificationSettings, notificationSettingsSection } from './NotificationSettingsSection';
import { NotificationSettingsService as Notices } from './NotificationSettingsService';
import { ToastCenter, type ToastOptions } from './ToastCenter';

let save: GameSave;
beforeEach(() => {
  save = loadNewSave();
});

it('an older save’s settings apply to whole groups, and only a real "false" switches one off', () => {
  expect(Notices.getMode('cave')).toBe('popup');
  // The cast lets in what an old or damaged save may hold: modes stored directly under a group's
  // id, an unknown mode, and flags that are not booleans.
  save.notificationSettings = {
    diplomacy: 'toast',
    worldThreat: 'loudly',
    categoryEnabled: { opportunity: 0, worldChange: null, taskDeath: false },
    itemModes: { gift: 'record' },
  } as never;
  const kinds = ['visit', 'gift', 'kunlun', 'invasion', 'cave', 'forceFall', 'taskDeath'] as const;
  // `gift` has a mode of its own, which beats the inherited 'toast'. `kunlun` stands under
  // `opportunity` but inherits from `diplomacy`. 'loudly' is no mode, so `invasion` falls back to
  // 'popup'. The flags 0 and null count as unset, which leaves their groups on.
  expect(kinds.map(kind => Notices.getMode(kind))).toEqual([
    'toast',
    'record',
    'toast',
    'popup',
    'popup',
    'popup',
    'record',
  ]);
});

it('a change is kept whole with the game it was made in', async () => {
  const changed = vi.fn();
  const stop = notificationSettingsSection.onChanged(changed);
  save.notificationSettings = { diplomacy: 'toast' } as never;
  await Notices.setItemMode('cave', 'silent' as never);
  expect(changed).not.toHaveBeenCalled();
  await Notices.setItemMode('cave', 'toast');
  await Notices.setCategoryEnabled('opportunity', false);
  // Switching the group off hides the item's mode without overwriting it, so 'toast' is back once
  // the group is on again.
  expect(Notices.getMode('cave')).toBe('record');
  await Notices.setCategoryEnabled('opportunity', true);
  expect(Notices.getMode('cave')).toBe('toast');
  const { categoryEnabled, itemModes, diplomacy } = save.notificationSettings as Record<string, unknown>;
  // One changed item stores all 5 groups and 5 + 1 + 5 + 4 + 1 = 16 items. The old `diplomacy`
  // field survives because the stored state is spread beneath the new settings.
  expect([categoryEnabled, itemModes].map(part => Object.keys(part as object).length)).toEqual([5, 16]);
  expect(diplomacy).toBe('toast');
  expect(changed).toHaveBeenCalledTimes(3);

  // Without a game there is nowhere to store the defaults, so the reset returns before it would
  // notify: the count stays at three.
  GameSaveService.replaceCurrentSave(null);
  await Notices.resetDefaults();
  expect(changed).toHaveBeenCalledTimes(3);
  stop();
});

// A toast is held back only if the effective mode is 'record'. That is why a setting of 'popup'
// still lets it through, and why a message without a setting is shown whatever the others say.
it.each<[string, Partial<NotificationSettings>, ToastOptions, boolean]>([
  ['a popup', {}, { setting: 'cave' }, true],
  ['a toast', { itemModes: { cave: 'toast' } as never }, { setting: 'cave' }, true],
  ['nothing', { itemModes: { cave: 'record' } as never }, { setting: 'cave' }, false],
  ['nothing for its group', { categoryEnabled: { opportunity: false } as never }, { setting: 'cave' }, false],
  ['nothing for another event', { itemModes: { cave: 'record' } as never }, { setting: 'auction' }, true],
  ['nothing, for other messages', { itemModes: { cave: 'record' } as never }, {}, true],
])('with a setting that asks for %s, a message is shown or not', (_, settings, options, isShown) => {
  save.notificationSettings = settings;
  const shown = vi.fn();
  ToastCenter.register(shown);
  ToastCenter.show('洞府', false, options);
  ToastCenter.register(null);
  expect(shown).toHaveBeenCalledTimes(Number(isShown));
});
