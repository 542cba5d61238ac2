/*
 * Checks how stored settings turn into modes and how changes are written back to the save. Each
 * test starts from a new save, whose settings it overwrites with the shape of older ones.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { loadNewSave } from '../../testing';
import { notificationSettingsSection } from './NotificationSettingsSection';
import { NotificationSettingsService as Notices } from './NotificationSettingsService';

let save: GameSave;
beforeEach(() => {
  save = loadNewSave();
});

it('an older save’s settings apply to whole groups, and only a real "false" switches one off', () => {
  expect(Notices.getMode('cave')).toBe('popup');
  // The diplomacy mode reaches visit and, through its legacy group, kunlun; gift has a mode of its
  // own. "loudly" is no mode, so invasion falls back to popup. 0 and null leave their groups on.
  save.notificationSettings = {
    diplomacy: 'toast',
    worldThreat: 'loudly',
    categoryEnabled: { opportunity: 0, worldChange: null, taskDeath: false },
    itemModes: { gift: 'record' },
  } as never;
  const kinds = ['visit', 'gift', 'kunlun', 'invasion', 'cave', 'forceFall', 'taskDeath'] as const;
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
  // The switched-off group only hides the item's mode, which returns when the group is on again.
  expect(Notices.getMode('cave')).toBe('record');
  await Notices.setCategoryEnabled('opportunity', true);
  expect(Notices.getMode('cave')).toBe('toast');
  const { categoryEnabled, itemModes, diplomacy } = save.notificationSettings as Record<string, unknown>;
  // All five groups and all sixteen kinds are written, not just the changed ones.
  expect([categoryEnabled, itemModes].map(part => Object.keys(part as object).length)).toEqual([5, 16]);
  expect(diplomacy).toBe('toast');
  expect(changed).toHaveBeenCalledTimes(3);

  // Without a game there is nothing to change, so the listeners hear nothing.
  GameSaveService.replaceCurrentSave(null);
  await Notices.resetDefaults();
  expect(changed).toHaveBeenCalledTimes(3);
  stop();
});
