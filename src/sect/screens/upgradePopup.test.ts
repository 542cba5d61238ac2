/*
 * Checks that an upgrade popup with eight facts passes the layout check, and that it closes on an
 * accepted payment but not on a refused one.
 */
import { expect, it } from 'vitest';
import { lookOver } from '../../shell/debug/lookOver';
import { findShown, openPanel, play, readScreen, startGame, tap } from '../../testing';
import { EconomyRepository } from '../economy/EconomyRepository';
import { openUpgradePopup } from './upgradePopup';

it('fits a long table, and stays open until the upgrade is accepted', async () => {
  await startGame({ lingShi: 100 });
  await openPanel('kufang');
  openUpgradePopup({
    owner: findShown('WarehousePanelView')!,
    title: '升级',
    headline: '炼丹房  Lv.1  →  Lv.2',
    facts: Array.from({ length: 8 }, (_, index) => ({ name: `丹炉${index + 1}`, value: '1', next: '2' })),
    cost: 300,
    note: '升级期间仍可炼丹',
    confirm: { label: '升 级', run: () => EconomyRepository.spendLingShi(300) },
  });
  await play();
  expect(lookOver()).toEqual([]);
  expect(readScreen('UpgradePopup')).toContain('100 / 300');

  // 100 stones don't cover 300, so `run` returns false and the popup stays. Adding 200 gives
  // exactly 300, which is enough for the second tap.
  await tap('升 级');
  expect(findShown('UpgradePopup')).not.toBeNull();
  EconomyRepository.addLingShi(200);
  await tap('升 级');
  expect(findShown('UpgradePopup')).toBeNull();
});
