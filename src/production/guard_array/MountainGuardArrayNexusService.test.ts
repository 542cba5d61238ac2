/*
 * Plays whole wars through the service, with the game clock, the records and the toasts running,
 * to check what the repository alone can't show. Most tests call startSiege, which starts the
 * game, runs an array and opens a battle with a mocked bridge. The bridge supplies enemies and
 * guards, and records the strikes and charges that the array hands out. Time then passes either
 * through the clock or through direct calls for single days. The service and the repository share
 * one state, so results are often read from the repository.
 */
import { describe, expect, it, vi } from 'vitest';
import type { Grade } from '../../base/Grade';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { passMonths, play, readToasts, reloadGame, reloadSave, startGame } from '../../testing';
import { runGuardArray, SECT_PLATES } from '../../testing/production/guardArray';
import { MountainGuardArrayNexusRepository as Nexus } from './MountainGuardArrayNexusRepository';
import { GUARD_ARRAY_NEXUS_ID } from './MountainGuardArrayNexusSection';
import { MountainGuardArrayNexusService as Service } from './MountainGuardArrayNexusService';

const BATTLE = 'siege';
/**
 * Two more than the ten guards that the array covers, so that the limit shows.
 */
const GUARDS = Array.from({ length: 12 }, (_, index) => `guard_${index}`);

async function startSiege(productId: string = SECT_PLATES.defense) {
  await startGame({ lingShi: 1000, sectLevel: 12 });
  // Level 2 is needed for the refined plate that the talisman test installs.
  BuildingRepository.setLevel(GUARD_ARRAY_NEXUS_ID, 2);
  const instanceId = runGuardArray(productId);
  const bridge = {
    // The fallen enemy comes first, so an array that didn't skip the dead would strike the wrong
    // one.
    listLivingEnemies: () => [
      { id: 'fallen', name: '甲', currentHp: 0, defense: 0 },
      { id: 'living', name: '乙', currentHp: 500, defense: 100 },
    ],
    listEffectiveGuardMemberIds: () => GUARDS,
    applyEnemyDamage: vi.fn(),
    addActiveShentongCharge: vi.fn(),
  };
  Service.beginSectDefense(BATTLE, '血煞门', bridge);
  // Resolves a chosen day without moving the clock, which lets a test repeat a day or run through
  // hundreds.
  const resolveDay = (daySerial: number) =>
    Service.resolveCombatDay({
      ...bridge,
      battleId: BATTLE,
      daySerial,
      enemies: bridge.listLivingEnemies(),
      guardMemberIds: GUARDS,
    });
  return { instanceId, bridge, resolveDay };
}

async function passDays(count: number): Promise<void> {
  GameTimeService.setSpeed(1);
  await play(count);
  GameTimeService.pause();
}

/**
 * The newest entry comes first, so index 0 is the latest event of the war.
 */
const readWarLog = () => RecordRepository.list('major', 'force').map(({ text }) => text);
const refusal = (reason: string) => ({ ok: false, reason });

it('charges upkeep for months but not for starts, and reports an upgrade before a closing', async () => {
  await startGame({ sectLevel: 12, lingShi: 60_000 });
  runGuardArray();
  Nexus.startUpgrade();
  await reloadGame();
  // The activation takes 100 and the upgrade 50,000. The remaining 9900 shows that the reload
  // itself charged no upkeep.
  expect(EconomyRepository.getLingShi()).toBe(9900);
  await passMonths(2);
  reloadSave(save => {
    save.time.totalMonths++;
    // One short of the monthly upkeep of 20, so the array closes in the same call that completes
    // the upgrade. The order of the two toasts is what counts here.
    save.economy.lingShi = 19;
  });
  Service.resolveDue(1);
  expect(readToasts().slice(-2)).toEqual(['护山阵枢已升级至Lv.2', '维护灵石不足，护宗大阵已关闭']);
});

describe('a war at the sect', () => {
  it('runs by days, belongs to one battle and is logged once', async () => {
    await startSiege();
    // Beginning the same battle again succeeds, spaces around its id included, and adds no second
    // entry to the log checked below.
    expect(Service.beginSectDefense(` ${BATTLE} `).ok).toBe(true);
    expect(Service.beginSectDefense(' ')).toEqual(refusal('缺少宗门战事编号'));
    expect(Service.beginSectDefense('other')).toEqual(refusal('当前已有宗门防守战正在进行'));
    expect(Service.endSectDefense('other')).toEqual(refusal('宗门战事编号不一致'));
    expect(Service.applyIncomingArrayAttack('other', 1000)).toMatchObject({
      ok: false,
      remainingDurability: 0,
    });
    expect([GameTimeService.timeUnit, Service.canEnemyTargetGuardMember(BATTLE, true)]).toEqual([
      'day',
      false,
    ]);

    expect(Service.endSectDefense(BATTLE, '敌军退去').ok).toBe(true);
    expect([GameTimeService.timeUnit, Nexus.deactivate().ok]).toEqual(['month', true]);
    expect(Service.endSectDefense(BATTLE)).toEqual(refusal('当前没有进行中的宗门防守战'));
    expect(readWarLog()).toEqual(['宗门防守战结束：敌军退去', '血煞门进攻本宗；山河镇宗阵盘进入迎战状态']);
    expect(readToasts()).toEqual(['血煞门来袭，宗门进入战时状态', '宗门防守战结束：敌军退去']);
  });

  it('goes on after a load, and the array acts again once a battle brings its bridge', async () => {
    const { bridge } = await startSiege(SECT_PLATES.attack);
    await reloadGame();
    expect([GameTimeService.timeUnit, Nexus.deactivate().ok]).toEqual(['day', false]);
    await passDays(2);
    // The save keeps the war but not the bridge, so the days pass without a strike until a battle
    // attaches one.
    expect(bridge.applyEnemyDamage).not.toHaveBeenCalled();

    // The first id to attach after the load takes over the war. From then on the id from before
    // the load no longer matches.
    expect(Service.attachSectDefenseCombatBridge('resumed', bridge).ok).toBe(true);
    expect(Service.attachSectDefenseCombatBridge(BATTLE, bridge)).toEqual(refusal('当前宗门防守战不匹配'));
    await passDays(2);
    expect(bridge.applyEnemyDamage).toHaveBeenCalledTimes(2);
    await passMonths(1);
    // A claimed war outlasts the month: the battle still blocks entry, and the log holds just its
    // opening entry.
    expect([Service.isBlockingSectEntry('resumed'), readWarLog().length]).toEqual([true, 1]);
  });

  it('waits for its battle until the land has loaded, and ends with the next month if none claims it', async () => {
    await startSiege();
    reloadSave();
    // A due month must not end the war yet, since its battle has had no chance to claim it. After
    // the full reload, the next month does end it, with the default reason.
    Service.resolveDue(1);
    expect(Nexus.getState().underAttack).toBe(true);
    await reloadGame();
    await passMonths(1);
    expect([GameTimeService.timeUnit, Nexus.deactivate().ok]).toEqual(['month', true]);
    expect(readWarLog()[0]).toBe('宗门防守战结束：战事结束');
  });
});

describe('damage', () => {
  // The columns are attack, pierce, damage before the plate type counts, and durability lost. The
  // defense plate absorbs a fifth: 960 becomes 768, so 192 is absorbed. The empowering plate loses
  // the full 960. Enough pierce lets the whole 1000 through, a weak blow still costs 1, and a blow
  // of 0 costs nothing.
  it.each([
    [SECT_PLATES.defense, 1000, 0, 960, 768],
    [SECT_PLATES.defense, 1000, 150, 1000, 800],
    [SECT_PLATES.defense, 10, 0, 1, 1],
    [SECT_PLATES.defense, 0, 0, 0, 0],
    [SECT_PLATES.empower, 1000, 0, 960, 960],
  ])('on %s of a blow of %i with pierce %i', async (productId, attack, pierce, before, lost) => {
    await startSiege(productId);
    expect(Service.applyIncomingArrayAttack(BATTLE, attack, pierce)).toMatchObject({
      ok: true,
      damageBeforeTypeReduction: before,
      absorbedDamage: before - lost,
      durabilityDamage: lost,
    });
    expect(Nexus.getActiveEffect()!.durability).toBe(10_000 - lost);
  });

  // A talisman below the plate's grade fails and does no harm. At the same grade it takes 600 of
  // 30,000, or 2%, and one grade higher takes twice that.
  it.each<[Grade, number]>([
    ['common', 0],
    ['refined', 600],
    ['spirit', 1200],
  ])('on a refined plate of a %s talisman', async (grade, lost) => {
    await startSiege('liangyi_array_plate');
    const result = Service.applyFormationBreakTalisman(BATTLE, grade);
    expect(result).toMatchObject({ ok: lost > 0, remainingDurability: 30_000 - lost });
  });

  it('destroys a plate at 0 and opens the sect', async () => {
    const { instanceId } = await startSiege();
    // Far more than the plate's durability. Breaking it removes the instance, empties the slot and
    // closes the array, so the next blow finds nothing to hit and the guards can be targeted.
    expect(Service.applyIncomingArrayAttack(BATTLE, 1e6).broken).toBe(true);
    expect(ArrayPlateInstanceRepository.get(instanceId)).toBeNull();
    expect([Nexus.getState().activeSlotId, Nexus.getSelectedSlot().arrayPlateInstanceId]).toEqual([
      null,
      null,
    ]);
    expect(readToasts().at(-1)).toBe('山河镇宗阵盘已被攻破');
    expect(readWarLog()[0]).toBe('山河镇宗阵盘被敌方攻破，宗门内部失去大阵屏障');
    expect(Service.applyIncomingArrayAttack(BATTLE, 1).ok).toBe(false);
    expect(Service.canEnemyTargetGuardMember(BATTLE, true)).toBe(true);
  });
});

describe('the array acts', () => {
  it('by striking a living enemy once on every day that the clock passes', async () => {
    const { bridge, resolveDay } = await startSiege(SECT_PLATES.attack);
    const firstDay = GameTimeService.getElapsedDaySerial();
    await passDays(3);
    const today = GameTimeService.getElapsedDaySerial();
    // The clock has already resolved these days, so asking again for today or for an earlier day
    // does nothing, and the enemy isn't struck twice.
    expect([today - firstDay, resolveDay(today).resolved, resolveDay(firstDay).resolved]).toEqual([
      3,
      false,
      false,
    ]);
    const days = [1, 2, 3].map(day => firstDay + day);
    expect(bridge.applyEnemyDamage.mock.calls).toEqual(days.map(day => ['living', 160, day]));
  });

  it('by charging the first guards on about a fifth of the days', async () => {
    const { bridge, resolveDay } = await startSiege(SECT_PLATES.resonance);
    const days = Array.from({ length: 500 }, (_, day) => resolveDay(day));
    const triggered = days.filter(day => day.resonanceTriggered);
    // One decimal of precision accepts a difference below 0.05, so between 75 and 125 of the 500
    // days may trigger. That leaves room for chance around the expected 100.
    expect(triggered.length / days.length).toBeCloseTo(0.2, 1);
    expect(triggered[0].resonatedGuardMemberIds).toEqual(GUARDS.slice(0, 10));
    expect(bridge.addActiveShentongCharge).toHaveBeenCalledTimes(10 * triggered.length);
  });

  it('by empowering the guards that it covers', async () => {
    await startSiege(SECT_PLATES.empower);
    const stats = { maxHp: 100, currentHp: 50, attack: 20, defense: 10, speed: 5 };
    // At 10 percent, 100 health becomes 110, and the member stays at half, 55. Speed 5 becomes 5.5
    // and rounds to 6.
    expect(Object.values(Service.applyGuardMemberStats(BATTLE, 9, stats))).toEqual([110, 55, 22, 11, 6]);
    // Positions count from 0, so 9 is the last guard covered, and a position equal to the limit is
    // the first that gets its stats back unchanged.
    expect(Service.applyGuardMemberStats(BATTLE, Service.getMaxGuardMembers(BATTLE), stats)).toEqual(stats);
  });
});
