import { expect, it } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { passMonths, readToasts, reloadGame, reloadSave, startGame } from '../../testing';
import { runGuardArray } from '../../testing/production/guardArray';
import { MountainGuardArrayNexusRepository as Nexus } from './MountainGuardArrayNexusRepository';
import { MountainGuardArrayNexusService as Service } from './MountainGuardArrayNexusService';

it('charges upkeep for months but not for starts, and reports an upgrade before a closing', async () => {
  await startGame({ sectLevel: 12, lingShi: 60_000 });
  runGuardArray();
  Nexus.startUpgrade();
  await reloadGame();
  expect(EconomyRepository.getLingShi()).toBe(9900);
  await passMonths(2);
  reloadSave(save => {
    save.time.totalMonths++;
    save.economy.lingShi = 19;
  });
  Service.resolveDue(1);
  expect(readToasts().slice(-2)).toEqual(['护山阵枢已升级至Lv.2', '维护灵石不足，护宗大阵已关闭']);
});

it('unlocks the array of a save that is marked as under attack', async () => {
  await startGame({ lingShi: 1000, sectLevel: 12 });
  runGuardArray();
  Nexus.setUnderAttack(true);
  await reloadGame();
  expect(Nexus.deactivate().ok).toBe(true);
  expect(RecordRepository.list('major', 'force')[0].text).toBe('宗门防守战结束：战事结束');
});
