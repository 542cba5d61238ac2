/*
 * Checks how the cultivation speed is composed, what a settlement of months does to a member, and
 * where the sect's aura comes from. The helper `settle` loads a new save at month 100, adds one
 * member, records the announcements and advances all the months in a single call, so that a test
 * can place an event inside the span. Tests that involve a reload or the log start a whole game
 * instead.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import type { GameSave } from '../../core/save/GameSave';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { deriveFinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { SectPolicyRepository } from '../../sect/SectPolicyRepository';
import { SectStewardService } from '../../sect/SectStewardService';
import { addCultivator, currentSave, loadNewSave, passMonths, reloadGame, startGame } from '../../testing';
import { loadWorldCells } from '../../world/cells/loadWorldCells';
import type { CultivationAdvanceEvent } from './CultivationProgress';
import { CultivationService } from './CultivationService';

const RICH = { lingShi: 1e9 };
/**
 * The speed of a default member at the default aura of 50, without policy bonus, boost or pill.
 */
const BASE_SPEED = 181;

function mockPolicyBonus(percent: number): void {
  const spy = vi.spyOn(SectPolicyRepository, 'getCultivationSpeedBonusPercent').mockReturnValue(percent);
  onTestFinished(() => spy.mockRestore());
}

/** Settles `months` at once, up to month 100, and returns what was announced for the member. */
function settle(fields: Partial<DiscipleRecord>, months: number, edit?: (save: GameSave) => void) {
  loadNewSave({ month: 100, edit });
  mockPolicyBonus(0);
  const member = addCultivator(fields);
  const advances: Omit<CultivationAdvanceEvent, 'disciple'>[] = [];
  const ready = vi.fn();
  onTestFinished(
    CultivationService.onAdvance(({ disciple, ...step }) => disciple === member && advances.push(step)),
  );
  onTestFinished(CultivationService.onReadyForCultivation(ready));
  CultivationService.advanceMonths(months);
  return { member, advances, ready };
}

describe('speed', () => {
  // An aura of 70 adds 40, which makes 221 at home. Work leaves 60% of that, 132.6; a journey
  // leaves half of the bare 181, 90.5. Realm 43 lies two below the ceiling and loses 70, and the
  // ceiling itself stops all gain, but neither applies at the tribulation gate. A pill counts
  // until its end month is reached.
  it.each<[string, Partial<DiscipleRecord>, number]>([
    ['at home, with the aura', {}, BASE_SPEED + 40],
    ['at work', { status: 'alchemy' }, 132.6],
    ['away, without the aura', { status: 'out' }, 90.5],
    ['near the ceiling', { realm: 43 }, BASE_SPEED + 40 - 70],
    ['at the ceiling', { realm: 45 }, 0],
    ['at a tribulation gate', { realm: 49, realmCeiling: 49 }, BASE_SPEED + 40],
    ['injured', { status: 'injured' }, 0],
    ['switching', { pendingGongfaId: 'any', gongfaSwitchMonthsLeft: 1 }, 0],
    [
      'with a pill',
      { cultivationPillProductId: 'pill_juqi', cultivationPillSpeedBonus: 9, cultivationPillUntilMonth: 1 },
      BASE_SPEED + 49,
    ],
    [
      'with a spent pill',
      { cultivationPillProductId: 'pill_juqi', cultivationPillSpeedBonus: 9, cultivationPillUntilMonth: 0 },
      BASE_SPEED + 40,
    ],
  ])('%s', (_, fields, speed) => {
    loadNewSave({ edit: ({ world }) => Object.assign(world, { sectAura: 70 }) });
    mockPolicyBonus(0);
    expect(CultivationService.computeSpeedPercent(addCultivator(fields))).toBe(speed);
  });

  it('adds the formations of the headquarters after the floor', () => {
    loadNewSave({ edit: ({ world }) => Object.assign(world, { playerStartCellId: 'home' }) });
    mockPolicyBonus(-500);
    vi.spyOn(WorldFixedFormationService, 'getSpiritGatherPercent').mockReturnValueOnce(7);
    // The policy's -500 pushes the speed down to the floor of 10. The formation's 7 is then added
    // whole, so the share for work reduces neither.
    expect(CultivationService.computeSpeedPercent(addCultivator({ status: 'crafting' }))).toBe(17);
  });
});

describe('the month step', () => {
  it('carries the remainder over, stops at the gate and announces it once', () => {
    const { member, advances } = settle({ realm: 7, cultivation: 99 }, 90);
    expect(advances).toEqual([
      { fromRealm: 7, toRealm: 8, reachedGate: false },
      { fromRealm: 8, toRealm: 9, reachedGate: false },
      { fromRealm: 9, toRealm: 9, reachedGate: true },
    ]);
    // A full bar at a gate gains nothing more, so a further month must not announce it again.
    CultivationService.advanceMonths(1);
    expect([member.realm, member.cultivation, advances.length]).toEqual([9, 100, 3]);
  });

  it('holds a member at the ceiling, except at a tribulation gate', () => {
    expect(settle({ realm: 4, realmCeiling: 5, cultivation: 99 }, 99).member).toMatchObject({
      realm: 5,
      cultivation: 100,
      stuckSinceMonth: 100,
    });
    // Realm and ceiling are equal here as well, but a tribulation can lead beyond the ceiling, so
    // the gate is announced and the member does not count as stuck.
    const { member, advances } = settle({ realm: 49, realmCeiling: 49, cultivation: 99.99 }, 1);
    expect([member.stuckSinceMonth, advances[0].reachedGate]).toEqual([null, true]);
  });

  it('lets a member die of age before any gain of the month', () => {
    // Without a birth month, the age changes at the turn of the year. Five months up to 100 cross
    // month 96, so the member turns 80 and dies; four months start at 96 and cross none.
    const { member, advances } = settle({ age: 79, lifespan: 80, cultivation: 99 }, 5);
    expect(member).toMatchObject({ status: 'fallen', fallenReason: '寿元耗尽', fallenAge: 80, realm: 0 });
    expect(advances).toEqual([]);
    expect(settle({ age: 79, lifespan: 80 }, 4).member.age).toBe(79);
  });

  it('gives a mortal who enters Qi refining its lifespan', () => {
    expect(settle({ lifespan: 65, cultivation: 99 }, 1).member.lifespan).toBeGreaterThan(100);
  });

  it('gives each further layer the lifespan that a reload would give', () => {
    // Realms 4 and 5 share one lifespan draw, so only the minimum of the new layer applies and
    // lifts 105 to 114.
    expect(settle({ realm: 4, lifespan: 105, cultivation: 99 }, 1).member.lifespan).toBe(114);
  });

  it('counts only the boosted part of a settlement as boosted', () => {
    // The span starts at month 97, so one month of the three earns 181 + 30 and two earn 181. With
    // 24 points to the bar, that fills 573 / 24 percent.
    const { member } = settle({}, 3, ({ sect }) => Object.assign(sect, { cultivationBoostUntilMonth: 98 }));
    expect(member.cultivation).toBeCloseTo((3 * BASE_SPEED + 30) / 24);
    expect(CultivationService.activateSectCultivationBoost()).toBe(1300);
    // A boost of 500 months would end at month 600, and it must not shorten the one that runs to
    // 1300.
    expect(CultivationService.activateSectCultivationBoost(500)).toBe(1300);
    expect(member.cultivationSpeedPercent).toBe(BASE_SPEED + 30);
  });

  it('spends months on a technique switch first', () => {
    loadNewSave();
    const { currentGongfaId } = addCultivator();
    // The switch takes two months, and only the third earns 181 / 24 percent. The member is
    // reported as ready once, when the switch ends.
    const { member, ready } = settle({ pendingGongfaId: currentGongfaId, gongfaSwitchMonthsLeft: 2 }, 3);
    expect(member.cultivation).toBeCloseTo(BASE_SPEED / 24);
    expect(ready.mock.calls).toEqual([[member]]);
  });

  it('leaves the months spent dead out of the age, also after a reload', async () => {
    await startGame({ ...RICH, month: 1199 });
    const { id } = addCultivator({ monthsSpentDead: 960 });
    await reloadGame();
    // At month 1200, taking off 960 leaves 240 months, or 20 years. Counted in full, the age would
    // be 100, beyond the lifespan of 70, and the member would die.
    const member = Object.assign(DiscipleRepository.getById(id)!, { bornAtMonth: 0, lifespan: 70 });
    await passMonths(1);
    expect([member.age, member.status]).toEqual([20, 'cultivating']);
  });

  it('logs a realm step, but not a bar that fills at a gate', async () => {
    await startGame(RICH);
    const { name } = addCultivator({ realm: 8, cultivation: 99.9 });
    await passMonths(70);
    expect(RecordRepository.list('recent').filter(({ text }) => text.includes(`${name} 突破`))).toHaveLength(
      1,
    );
  });
});

describe('recovery', () => {
  const hurt = { injuredUntilMonth: 100, injuryStartedAtMonth: 90, injuryRecoveryMonths: 10, currentHp: 1 };

  // The end of the rest replaces only the status 'injured', and a journey still under way sends
  // the member back out. A `currentHp` of null stands for full health.
  it.each<[Partial<DiscipleRecord>, string]>([
    [{ status: 'injured' }, 'cultivating'],
    [{ status: 'injured', currentTask: 'journey' }, 'out'],
    [{ status: 'out', currentTask: 'journey' }, 'out'],
    [{ status: 'alchemy' }, 'alchemy'],
  ])('ends a rest by its month for %j', (state, status) => {
    const { member, ready } = settle(
      { ...hurt, ...state, pillToxicity: 100, pillToxicityRecoveryMonth: 100 },
      1,
    );
    expect(member).toMatchObject({ status, injuredUntilMonth: null, currentHp: null, pillToxicity: 0 });
    expect(ready).toHaveBeenCalledOnce();
  });

  it('lets the steward shorten a rest, but not that of an outbreak', () => {
    const spy = vi.spyOn(SectStewardService, 'hasActiveSteward').mockReturnValue(true);
    onTestFinished(() => spy.mockRestore());
    // The rest must outlast month 100, or it would simply end. The steward takes off 0.1 a month,
    // 0.3 in all; with a toxicity recovery month at the same end, nothing is taken off.
    const resting = { ...hurt, status: 'injured', injuredUntilMonth: 110 } as const;
    expect(settle(resting, 3).member.injuredUntilMonth).toBe(109.7);
    expect(settle({ ...resting, pillToxicityRecoveryMonth: 110 }, 3).member.injuredUntilMonth).toBe(110);
  });

  it('heals light wounds at home only', () => {
    expect(settle({ currentHp: 0, status: 'out', currentTask: 'journey' }, 2).member.currentHp).toBe(0);
    // Each month restores 15% of the maximum: 30% after two months, and five more would pass 100%,
    // so the value becomes null.
    const { member } = settle({ currentHp: 0, realm: 20 }, 2);
    expect(member.currentHp).toBeCloseTo(0.3 * deriveFinalCombatStats(member).hp);
    CultivationService.advanceMonths(5);
    expect(member.currentHp).toBeNull();
  });
});

describe('the aura', () => {
  const cellId = 'qorvin_cell_2000';
  const edit = ({ world }: GameSave) => Object.assign(world, { playerStartCellId: cellId });

  it('comes from the land when the save has none', async () => {
    await startGame({ edit });
    const land = (await loadWorldCells())!;
    const { aura } = land.getResourcePreview(land.getCellById(cellId)!);
    // The aura reaches the save only after the land has loaded, so it has to be awaited. Reading
    // it back applies a minimum of 1.
    await vi.waitFor(() => expect(currentSave().world.sectAura).toBe(aura));
    expect(CultivationService.getEnvironmentAura()).toBe(Math.max(1, aura));
  });

  it('never reaches another game', async () => {
    await startGame();
    const first = loadNewSave({ edit });
    CultivationService.setEnvironmentAura(90);
    // Nothing is awaited before the next save is loaded, so a lookup begun for the first game can
    // finish only when the second is current.
    CultivationService.ensureStarted();
    const second = loadNewSave();
    await loadWorldCells();
    // Lets callbacks that wait for the cells run before the check; otherwise a late write to
    // either save could go unnoticed.
    await new Promise(resolve => setTimeout(resolve));
    expect([first.world.sectAura, second.world.sectAura]).toEqual([undefined, undefined]);
    expect(CultivationService.getEnvironmentAura()).toBe(50);
  });
});
