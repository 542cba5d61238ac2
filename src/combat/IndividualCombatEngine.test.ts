/*
 * Checks the battle engine from the outside: fights are set up with exact stats, advanced by whole
 * days or by single steps, and judged by their snapshots, statuses, defeats and results. Except in
 * the last test, the fights come from `enterArena`, which hands the engine prepared stats and a
 * stubbed formation snapshot, so that no world data mixes into the expected numbers. The records
 * of both sides are shared with the engine: the tests read used pills and talismans from them, and
 * change them to imitate outside events. A resumed battle is made by exporting the state of one
 * engine, editing it where needed, and passing it to a second one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { getItemDefinition } from '../catalogs/items/ItemCatalog';
import { getWeaponQipuByProductId } from '../catalogs/recipes/WeaponQipuCatalog';
import {
  type FormationCombatSide,
  NEUTRAL_FORMATION_SIDE,
} from '../expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { COMBAT_PILLS } from '../members/loadout/CombatPillTable';
import type { FinalCombatStats } from '../members/stats/FinalCombatStatsService';
import { createTestMember, loadBareSect, loadNewSave, reloadSave } from '../testing';
import { calculateWarfareDeathChance } from './CombatRules';
import {
  type CombatEnemyGroup,
  IndividualCombatEngine,
  type IndividualCombatOptions,
} from './IndividualCombatEngine';
import type { IndividualCombatRuntimeState } from './IndividualCombatRuntimeState';

/**
 * The two month values add up to the month of resolution: the recall test expects 5 + 2 = 7.
 */
const TASK = { id: 'task_1', startMonth: 5, outboundMonths: 2, locationId: 'qorvin_cell_1' };

/** Acts once a day from the first day and deals no real damage. */
const STATS: FinalCombatStats = {
  hp: 1000,
  attack: 1,
  defense: 0,
  speed: 10,
  attackSpeed: 100,
  shentongSustainedDamageMultiplier: 1,
};

/**
 * `stats` is no field of the record: `enterArena` splits it off and puts it in the prepared stats.
 * `skills` is partial on its own, so that a test can set `wudao` without listing the other skills.
 */
interface Fighter extends Partial<Omit<DiscipleRecord, 'skills'>> {
  stats?: Partial<FinalCombatStats>;
  skills?: Partial<DiscipleRecord['skills']>;
}

interface ArenaOptions extends IndividualCombatOptions, Partial<CombatEnemyGroup> {
  /**
   * A state exported by an earlier engine. It has to describe the same fighters, so callers build
   * both arenas from the same lists.
   */
  saved?: IndividualCombatRuntimeState;
  /** The effects of the cell's fixed formations. */
  formations?: { player?: Partial<FormationCombatSide>; enemy?: Partial<FormationCombatSide> };
}

/** Sets up a battle of people with exact stats; ids are `p0`, `p1` ... against `e0`, `e1` ... unless given. */
function enterArena(players: Fighter[], enemies: Fighter[], options: ArenaOptions = {}) {
  // Whatever is left in `group` belongs to the enemy group. It is spread last when the engine is
  // built, so a test can replace the default id or name the source force.
  const { saved, formations, evaluationOnly, ...group } = options;
  // `createCombatant` looks the stats up by member id and then skips deriving them from the
  // record, so equipment in a test does not change the base values.
  const preparedStats = new Map<string, FinalCombatStats>();
  const summon = (prefix: string) => (fighter: Fighter, index: number) => {
    const { stats, ...fields } = fighter;
    const id = fields.id ?? `${prefix}${index}`;
    preparedStats.set(id, { ...STATS, ...stats });
    // The id is repeated at the end so that the record and the key in `preparedStats` cannot
    // differ. The name is only a default and may be overridden by the fighter's own fields.
    return createTestMember({ name: id, ...fields, id });
  };
  const team = players.map(summon('p'));
  const foes = enemies.map(summon('e'));
  const snapshot = {
    player: { ...NEUTRAL_FORMATION_SIDE, ...formations?.player },
    enemy: { ...NEUTRAL_FORMATION_SIDE, ...formations?.enemy },
  };
  // Must be in place before the engine is built, because the opening stats already depend on the
  // formations of the cell.
  vi.spyOn(WorldFixedFormationService, 'createCombatSnapshot').mockReturnValue(snapshot);
  const members = foes.map(disciple => ({ disciple }));
  const engine = new IndividualCombatEngine(TASK, team, { id: 'group_1', members, ...group }, saved, {
    evaluationOnly,
    preparedStats,
  });
  // These are the same record objects that the engine received, which lets a test see emptied
  // slots or mark somebody as fallen in the middle of a battle.
  return { engine, team, foes };
}

type Arena = ReturnType<typeof enterArena>;

/** Runs days until the fighter has acted, one full action being due every day. */
function hpAfterFirstBlow({ engine }: Arena, target: string): number {
  // The status is fetched anew on each call because `createCombatantStatus` returns a copy of the
  // numbers, not a live view.
  const status = () => engine.getEnemyCombatantStatus(target) ?? engine.getPlayerCombatantStatus(target)!;
  const { hp } = status();
  // With attack speed 100 the first gauge of 0 to 0.59 grows to between 1 and 1.59 on day one,
  // enough for exactly one action. The loop ends with the first day that changes the health, so
  // the result contains a single blow.
  for (let day = 0; day < 2 && status().hp === hp; day++) engine.tick();
  return status().hp;
}

/** A saved battle whose first fighter starts with the given accumulated values. */
function withRow(arena: Arena, change: { gauge?: number; normalAttackCharges?: number; hp?: number }) {
  // The edit takes effect when the returned state is passed as `saved` to a second arena.
  const saved = arena.engine.exportRuntimeState(0);
  Object.assign(saved.playerCombatants[0], change);
  return saved;
}

/**
 * Pads to five slots with null. More than five ids would throw, because the array length would be
 * negative.
 */
const slots = (...productIds: string[]) => [...productIds, ...Array(5 - productIds.length).fill(null)];

beforeEach(() => {
  loadBareSect();
});
// Removes the stubbed formation snapshot, which would otherwise carry the effects of one test into
// the next.
afterEach(() => {
  vi.restoreAllMocks();
});

describe('a combat day', () => {
  it.each([
    [20, 20],
    [100, 100],
    [300, 300],
  ])('with attack speed %d brings %d actions in a hundred days', (attackSpeed, expected) => {
    // The opponent's huge health keeps the battle going for all hundred days.
    const { engine } = enterArena([{ stats: { attackSpeed } }], [{ stats: { hp: 1e6 } }]);
    for (let day = 0; day < 100; day++) engine.tick();
    // Without a shentong nothing spends the charges, so they count the actions. Speed 20 gives 100
    // × 0.2 = 20 plus a first gauge below 0.6. The tolerance of 1 covers that start and the
    // rounding of repeated additions.
    const actions = engine.exportRuntimeState(0).playerCombatants[0].normalAttackCharges;
    expect(Math.abs(actions - expected)).toBeLessThanOrEqual(1);
  });

  it('lets nobody act more than four times', () => {
    // The day adds 1 to the gauge of 10, and four actions spend 4, which leaves 7. The surplus is
    // kept for later days instead of being dropped.
    const saved = withRow(enterArena([{}], [{}]), { gauge: 10 });
    const { engine } = enterArena([{}], [{}], { saved });
    engine.tick();
    const [row] = engine.exportRuntimeState(0).playerCombatants;
    expect(row).toMatchObject({ normalAttackCharges: 4, gauge: 7 });
  });

  it('counts when nobody is ready, and stops at the limit of turns or at the deadline', () => {
    const { engine } = enterArena([{ stats: { attackSpeed: 20 } }], [{ stats: { attackSpeed: 20 } }]);
    // A first gauge of at most 0.59 plus 0.2 stays below 1, so nobody can act. The day must still
    // be completed, or slow fighters would stop the clock.
    expect(engine.advanceDayChunk(5)).toMatchObject({ dayCompleted: true, actorSteps: 0 });
    expect(engine.getSnapshot().elapsedSeconds).toBe(1);

    // Twenty-four fighters with two actions each make 48 steps in the day, which the three calls
    // below divide into 3 + 8 + 37.
    const crowd = Array.from({ length: 12 }, () => ({ stats: { attackSpeed: 200 } }));
    const large = enterArena(crowd, crowd).engine;
    expect(large.advanceDayChunk(3)).toMatchObject({ dayCompleted: false, actorSteps: 3 });
    // The deadline of 0 does not stop the call at once: it still makes eight steps, so a caller
    // that is short of time keeps making progress.
    expect(large.advanceDayChunk(100, 0)).toMatchObject({ dayCompleted: false, actorSteps: 8 });
    expect(large.advanceDayChunk(1000)).toMatchObject({ dayCompleted: true, actorSteps: 37 });
  });

  it('ends a battle without enemies on day one, and one against dead enemies at once', () => {
    expect(enterArena([{}], []).engine.tick()).toMatchObject({ outcome: 'victory', elapsedSeconds: 1 });
    expect(enterArena([], [{}]).engine.tick()).toMatchObject({ outcome: 'defeat', elapsedSeconds: 1 });
    // Here the victory is there before the first tick. The dead enemy counts as defeated although
    // it never fought, but adds no power and no remaining health.
    const { engine } = enterArena([{}], [{ status: 'fallen' }]);
    expect(engine.getSnapshot()).toMatchObject({ outcome: 'victory', elapsedSeconds: 0, enemyPower: 0 });
    expect(engine.createTaskResult()).toMatchObject({ enemyDefeatedCount: 1, enemyRemainingHp: [] });
  });

  it('takes those out who have died elsewhere, on both sides', () => {
    const { engine, team, foes } = enterArena([{}, {}], [{}, {}]);
    engine.tick();
    // The engine holds these records and notices the change on the next tick. Such a death is not
    // reported as a defeat of this battle: the list stays empty and the member is missing from the
    // fallen, while the enemy still counts as defeated.
    team[0].status = 'fallen';
    foes[0].status = 'fallen';
    expect(engine.tick()).toMatchObject({ playerAlive: 1, enemyAlive: 1, finished: false });
    expect(engine.drainDefeats()).toEqual([]);
    expect(engine.createTaskResult()).toMatchObject({ enemyDefeatedCount: 1, fallenRosterIndices: [] });
  });
});

describe('a blow', () => {
  const striker: Fighter = { stats: { attack: 100 } };
  const SWORD = 'weapon_spirit_sword_offense';

  it('is weakened by defence, but not beyond a share of the attack', () => {
    expect(hpAfterFirstBlow(enterArena([striker], [{ stats: { defense: 50 } }]), 'e0')).toBe(1000 - 73);
    expect(hpAfterFirstBlow(enterArena([striker], [{ stats: { defense: 1000 } }]), 'e0')).toBe(1000 - 8);
  });

  it('is caught by one barrier talisman, then softened by guarding formations', () => {
    // Without talisman and formation this defence lets 73 through, as in the test above. Two equal
    // talismans are worn to show that one blow uses up only the first, and that the emptied slot
    // stays null without the others moving up.
    const guarded = {
      stats: { defense: 50 },
      equippedTalismanProductIds: slots('talisman_refined_guard', 'talisman_refined_guard'),
    };
    const arena = enterArena([striker], [guarded], { formations: { enemy: { damageTakenMultiplier: 0.7 } } });
    expect(hpAfterFirstBlow(arena, 'e0')).toBe(1000 - 9);
    expect(arena.foes[0].equippedTalismanProductIds).toEqual([
      null,
      'talisman_refined_guard',
      null,
      null,
      null,
    ]);
  });

  it('is a shentong after five others, driven by an empowering talisman of its own kind', () => {
    // Secures the premise of the test: `resolveEquippedShentong` returns nothing unless the weapon
    // type of the shentong equals that of the weapon.
    expect(getWeaponQipuByProductId(SWORD)?.weaponType).toBe('sword');
    const swordsman: Fighter = {
      ...striker,
      spiritRootId: 'fire',
      skills: { wudao: 200 },
      equippedWeaponProductId: SWORD,
      equippedActiveShentongId: 'shentong_spirit_sword_fire',
      equippedTalismanProductIds: slots('talisman_spirit_empower_metal', 'talisman_spirit_empower_fire'),
    };
    const target = { stats: { defense: 50 } };
    const fresh = enterArena([swordsman], [target]);
    // The count includes the release itself. Five charges are needed, so 5 - 0 + 1 = 6, and with
    // five gathered 5 - 5 + 1 = 1.
    expect(fresh.engine.getPlayerCombatantStatus('p0')).toMatchObject({ attacksUntilShentong: 6 });
    const saved = withRow(fresh, { normalAttackCharges: 5 });
    const arena = enterArena([swordsman], [target], { saved });
    expect(arena.engine.getPlayerCombatantStatus('p0')).toMatchObject({ attacksUntilShentong: 1 });
    expect(hpAfterFirstBlow(arena, 'e0')).toBe(1000 - 181);
    // The metal talisman comes first but is passed over, because the shentong is of fire. The
    // matching one in the second slot is used up.
    expect(arena.team[0].equippedTalismanProductIds).toEqual(slots('talisman_spirit_empower_metal', null!));
    expect(arena.engine.getPlayerCombatantStatus('p0')).toMatchObject({ shentongCharges: 0 });

    // With too little `wudao` the fighter has no shentong at all, so the count is null and not 0,
    // although weapon and shentong are still equipped.
    const beginner = enterArena([{ ...swordsman, skills: { wudao: 20 } }], [target]);
    expect(beginner.engine.getPlayerCombatantStatus('p0')).toMatchObject({
      shentongName: null,
      attacksUntilShentong: null,
    });
  });

  it('is an attack talisman where the root can use one, at the pace of the talisman', () => {
    // At speed 20 the gauge reaches at most 0.59 + 0.2 + 0.2 = 0.99 in the two days that
    // `hpAfterFirstBlow` allows. A hit in that time therefore shows that the talisman's own speed
    // was used.
    const thrower = (productId: string): Fighter => ({
      stats: { attack: 100, attackSpeed: 20 },
      spiritRootId: 'fire',
      equippedTalismanProductIds: slots(productId),
    });
    const fire = enterArena([thrower('talisman_spirit_attack_fire')], [{}]);
    expect(hpAfterFirstBlow(fire, 'e0')).toBe(1000 - 130);
    for (const useless of ['talisman_spirit_attack_ice', 'talisman_spirit_attack_universal']) {
      const { engine, team } = enterArena([thrower(useless)], [{}]);
      // Ten days are enough for ordinary actions at speed 20, so the talisman had its occasion and
      // was left in its slot.
      for (let day = 0; day < 10; day++) engine.tick();
      expect(team[0].equippedTalismanProductIds[0]).toBe(useless);
    }
  });

  it('that an illusion misdirects costs the action and gives no charge', () => {
    // `missChance` belongs to the side that strikes: set for the player, it makes the blows of
    // `p0` fail.
    const { engine } = enterArena([striker], [{}], { formations: { player: { missChance: 1 } } });
    for (let day = 0; day < 3; day++) engine.tick();
    expect(engine.getEnemyCombatantStatus('e0')!.hp).toBe(1000);
    expect(engine.exportRuntimeState(0).playerCombatants[0].normalAttackCharges).toBe(0);
    expect(engine.getSnapshot().latestEvents[0].text).toBe('p0受幻阵迷惑，攻击落空');
  });
});

describe('pills', () => {
  it('all have a name', () => {
    // Comparing the list of nameless pills with an empty one makes a failure show which pills they
    // are.
    expect(COMBAT_PILLS.filter(({ productId }) => !getItemDefinition(productId))).toEqual([]);
  });

  it('strengthen before the battle and heal in it at two fifths of full health', () => {
    const pills = slots('pill_shengxue', 'pill_qiangti', 'pill_manli', 'pill_tianxing');
    // The first three effects are visible before any tick, so these pills are taken while the
    // engine is being built. The healing pill stays in its slot because the fighter is at full
    // health.
    const { engine, team } = enterArena([{ stats: { attack: 100 }, equippedPillProductIds: pills }], [{}]);
    expect(engine.getPlayerCombatantStatus('p0')).toMatchObject({
      ...{ hp: 1100, maxHp: 1100, attack: 110, attackSpeed: 140 },
      usedPillNames: ['强体丹', '蛮力丹', '天行丹'],
    });
    expect(team[0].equippedPillProductIds).toEqual(slots('pill_shengxue'));
    // Events of the opening are held back until the first tick and then appear with second 0.
    expect(engine.getSnapshot().latestEvents).toEqual([]);
    engine.tick();
    expect(engine.getSnapshot().latestEvents[0]).toMatchObject({
      second: 0,
      text: 'p0服用强体丹，气血上限提升10%',
    });
  });

  it.each([
    [400, 750],
    [401, 401],
  ])('at %d of 1000 leave %d', (currentHp, expected) => {
    const wounded = { currentHp, equippedPillProductIds: slots('pill_shengxue') };
    // At speed 20 the enemy cannot act on the first day, so the health changes by the pill alone.
    // The limit is inclusive: 400 of 1000 is exactly two fifths and gains 350, while 401 gains
    // nothing.
    const { engine } = enterArena([wounded], [{ stats: { attackSpeed: 20 } }]);
    engine.tick();
    expect(engine.getPlayerCombatantStatus('p0')!.hp).toBe(expected);
  });
});

describe('pairs', () => {
  const pairOf = (engine: IndividualCombatEngine, id: string) =>
    (engine.getPlayerCombatantStatus(id) ?? engine.getEnemyCombatantStatus(id))?.pairedTarget?.id;

  it('match by rank, so that a lone fighter faces every opponent', () => {
    // The lists are not in order of strength: index 1 ranks first, then 2, then 0. Equal lists on
    // both sides give equal indices the same rank. In the lone case `e0` itself turns to the
    // strongest opponent, `p1`.
    const ranked = [10, 30, 20].map(attack => ({ stats: { attack, hp: 1e5 } }));
    const even = enterArena(ranked, ranked).engine;
    even.tick();
    expect(['p0', 'p1', 'p2'].map(id => pairOf(even, id))).toEqual(['e0', 'e1', 'e2']);
    const alone = enterArena(ranked, [{ stats: { hp: 1e5 } }]).engine;
    alone.tick();
    expect(['p0', 'p1', 'p2', 'e0'].map(id => pairOf(alone, id))).toEqual(['e0', 'e0', 'e0', 'p1']);
  });

  it('are formed again with the nearest opponent, the stronger on a tie', () => {
    // The ranks are 0 to 3 by index. When `e2` falls, `e1` and `e3` are both one rank from `p2`,
    // and the stronger `e1` is chosen. Once `e1` is gone, `e3` at distance 1 beats `e0` at
    // distance 2, although `e0` is stronger.
    const ranked = [50, 40, 30, 20].map(attack => ({ stats: { attack, hp: 1e5 } }));
    const { engine } = enterArena(ranked, ranked);
    engine.tick();
    engine.markExternalDeath('e2');
    engine.tick();
    expect(pairOf(engine, 'p2')).toBe('e1');
    engine.markExternalDeath('e1');
    engine.tick();
    expect(pairOf(engine, 'p2')).toBe('e3');
  });
});

describe('defeated fighters', () => {
  const killer = (attack: number): Fighter => ({ stats: { attack, attackSpeed: 300, hp: 1e6 } });
  const victim: Fighter = { stats: { hp: 100, attackSpeed: 20 } };
  // Loops until the battle is finished, so one side must be able to win. The result is undefined
  // when no defeat is reported, which the contest test relies on.
  const fightOut = ({ engine }: Arena) => {
    while (!engine.getSnapshot().finished) engine.tick();
    return engine.drainDefeats()[0];
  };

  it.each([
    [134, false, 11],
    [135, true, 0],
    [100, false, 8],
  ])('member after a blow of %d at 100 health: dead %s, %d months', (attack, fallen, recoveryMonths) => {
    // What decides is how far the blow goes below zero: 134 leaves -34 and the member recovers,
    // 135 leaves -35 and is fatal. A deeper wound also takes longer to heal, and the dead have no
    // recovery time.
    expect(fightOut(enterArena([victim], [killer(attack)]))).toMatchObject({ fallen, recoveryMonths });
  });

  it('of a wild group die, those of a roster never do, not even in a trap', () => {
    const formations = { player: { retreatPrevented: true }, enemy: { retreatPrevented: true } };
    // Without a source force or a local controller the group has no roster to return to, so its
    // defeated fighters die.
    expect(fightOut(enterArena([killer(500)], [victim])).fallen).toBe(true);
    for (const source of [{ sourceForceId: 'force_1' }, { sourceLocalControllerCellId: 'qorvin_cell_1' }]) {
      const arena = enterArena([killer(500)], [victim], { ...source, formations });
      expect(fightOut(arena)).toMatchObject({ fallen: false, recoveryMonths: 12 });
    }
    // A blow of exactly 100 costs only eight months in the table above. With `retreatPrevented` on
    // the member's own side, it is fatal.
    const trapped = enterArena([victim], [killer(100)], { sourceForceId: 'force_1', formations });
    expect(fightOut(trapped).fallen).toBe(true);
  });

  it('members of a war die by a chance that grows with the power of the enemy', () => {
    // Equal power gives 2 percent and double power 8 percent. The chance is bounded by 15 percent
    // above and 0.5 percent below, and a ratio that is not a number falls back to the lower bound.
    const powers = [1, 2, 100, 0.1, Number.NaN].map(ratio => calculateWarfareDeathChance(1000 * ratio, 1000));
    [0.02, 0.08, 0.15, 0.005, 0.005].forEach((chance, index) => {
      expect(powers[index]).toBeCloseTo(chance, 12);
    });
    // 200 fights against far stronger local controllers: about 30 deaths.
    const deaths = Array.from({ length: 200 }, (_, index) =>
      fightOut(enterArena([victim], [killer(1000)], { id: `war_${index}`, sourceForceId: 'force_1' })),
    ).filter(({ fallen }) => fallen).length;
    // The group id is the only input that differs between the fights. A blow of 1000 at 100 health
    // would be fatal in an ordinary battle, so the many survivors show that the chance replaces
    // that rule. The bounds are wide around 200 × 0.15 = 30.
    expect(deaths).toBeGreaterThan(15);
    expect(deaths).toBeLessThan(50);
  });

  it('of a contest stay alive and leave no trace but what they used', () => {
    const carrier = { ...victim, equippedPillProductIds: slots('pill_manli') };
    const arena = enterArena([carrier], [killer(1000)], { evaluationOnly: true });
    // In evaluation mode defeats are not handed to the caller, so nobody is injured or killed
    // outside the contest. The pill is still gone from the real record.
    expect(fightOut(arena)).toBeUndefined();
    expect(arena.engine.getSnapshot()).toMatchObject({ outcome: 'defeat', latestEvents: [] });
    expect(arena.engine.getPlayerCombatantStatus('p0')).toMatchObject({ downed: true, fallen: false });
    expect(arena.engine.getRemainingHealthRatio('player')).toBe(0);
    expect(arena.team[0].equippedPillProductIds[0]).toBeNull();
  });
});

it('killing formations strike first for the player, which may decide the battle', () => {
  const formations = { player: { killAttack: 500 }, enemy: { killAttack: 500 } };
  // The formation strikes before the fighters act: `e0` is dead before it can hurt `p0`. The
  // message shows the full 500 and not the 100 that were left.
  const { engine } = enterArena([{}], [{ currentHp: 100 }], { formations });
  expect(engine.tick()).toMatchObject({ outcome: 'victory', elapsedSeconds: 1 });
  expect(engine.getPlayerCombatantStatus('p0')!.hp).toBe(1000);
  expect(engine.getSnapshot().latestEvents.map(({ text }) => text)).toEqual([
    '驻地杀阵轰击e0（-500）',
    'e0被驻地杀阵击杀，已然陨落',
  ]);
});

describe('the caller of the engine', () => {
  it('can take one member out, and put it back, but not the last one', () => {
    const { engine } = enterArena([{}, {}], [{}]);
    // Kept to show that a rollback restores the side's power exactly, not just the number of
    // fighters.
    const { playerPower } = engine.getSnapshot();
    expect(engine.withdrawPlayerCombatant('p0')).toEqual({ ok: true, value: { currentHp: 1000 } });
    expect(engine.withdrawPlayerCombatant('p0')).toMatchObject({
      reason: '该成员已经失去战力或离开战场',
    });
    expect(engine.withdrawPlayerCombatant('p1')).toMatchObject({
      reason: '队伍仅剩一名可战成员，请撤离整支队伍',
    });
    engine.rollbackPlayerCombatantWithdrawal('p0');
    expect(engine.getSnapshot()).toMatchObject({ playerAlive: 2, playerPower });
    engine.withdrawPlayerCombatant('p0');
    engine.commitPlayerCombatantWithdrawal('p0');
    // After the commit a rollback has no effect, so the member cannot return to the field.
    engine.rollbackPlayerCombatantWithdrawal('p0');
    expect(engine.getSnapshot().playerAlive).toBe(1);
    engine.createRecallResult();
    // `p1` is also the last member, but the end of the battle is checked first and determines the
    // reason.
    expect(engine.withdrawPlayerCombatant('p1')).toMatchObject({ reason: '本场战斗已经结束' });
  });

  it('can abort a battle, but not undo a victory', () => {
    const running = enterArena([{}], [{}]).engine;
    running.tick();
    expect(running.createRecallResult()).toMatchObject({
      ...{ outcome: 'retreat', rewardMultiplier: 0, resolvedAtMonth: 7 },
      summary: '玩家于战斗第1秒主动召回；已发生的消耗与伤亡照常生效',
    });
    // Later deaths don't change the result.
    expect(running.markExternalDeath('e0')).toBe(true);
    expect(running.getSnapshot().outcome).toBe('retreat');

    const won = enterArena([{}], [{}]).engine;
    // The death of the only enemy decides the battle at once, without a tick, hence the 0 days in
    // the summary. Recalling the team afterwards keeps the victory but still gives no reward.
    won.markExternalDeath('e0');
    expect(won.createRecallResult()).toMatchObject({
      ...{ outcome: 'victory', rewardMultiplier: 0 },
      summary: '逐人战斗告捷，历时0日，实际击倒敌方1人',
    });
  });

  it('accepts each external death once, and does not count an earlier defeat again', () => {
    // The source force matters: a defeated roster enemy is only downed, so it can still die later
    // outside the battle. Without it the enemy would already be dead. One action a day also
    // ensures that the loop stops with one enemy standing.
    const { engine } = enterArena([{ stats: { attack: 5000 } }], [{}, {}], { sourceForceId: 'force_1' });
    while (engine.getSnapshot().enemyAlive === 2) engine.tick();
    const [{ combatantId }] = engine.drainDefeats();
    const before = engine.getSnapshot();
    expect(engine.markExternalDeath(combatantId)).toBe(true);
    expect(engine.markExternalDeath(combatantId)).toBe(false);
    expect(engine.markExternalDeath('nobody')).toBe(false);
    expect(engine.getSnapshot()).toEqual(before);
    expect(engine.createTaskResult()).toMatchObject({ enemyDefeatedCount: 1 });
  });

  it('can heal fighters who are not down', () => {
    const { engine } = enterArena([{ currentHp: 900 }, {}], [{ currentHp: 100 }]);
    // Heals a share of maximum health: 900 + 150 is capped at 1000, and 100 + 150 gives 250.
    expect(engine.recoverLivingCombatants(0.15)).toBe(true);
    expect(engine.getPlayerCombatantStatus('p0')!.hp).toBe(1000);
    expect(engine.getEnemyCombatantStatus('e0')!.hp).toBe(250);
    expect(engine.recoverLivingCombatants(0)).toBe(false);
  });
});

describe('the saved battle', () => {
  it('is kept up to date in place, and replaced when it is of another battle', () => {
    const { engine } = enterArena([{ stats: { attack: 10 } }, {}], [{}]);
    const state = engine.exportRuntimeState(3);
    // Checks the keys themselves, because a flag that is present but undefined would pass a
    // comparison of values.
    expect(Object.keys(state.playerCombatants[0])).not.toContain('downed');
    for (let steps = 0; steps < 20; steps++) {
      // One step at a time stops inside days as well as between them, since three fighters act per
      // day.
      engine.advanceDayChunk(1);
      expect(engine.syncRuntimeState(state, 4)).toBe(state);
      // The copy preserves the values as they were synchronised, to be compared with a fresh
      // export.
      const copy = structuredClone(state);
      expect(copy).toEqual(engine.exportRuntimeState(4));
      expect(engine.syncRuntimeState(state, 4)).toBe(state);
    }
    // One different fighter id is enough to make it another battle, and so is another version
    // below. A new object is then returned instead of the given one being overwritten.
    const stranger = enterArena([{ id: 'other' }, {}], [{}]).engine.exportRuntimeState(0);
    expect(engine.syncRuntimeState(stranger, 5)).not.toBe(stranger);
    expect(engine.syncRuntimeState({ ...state, version: 2 }, 5).version).toBe(1);
  });

  it('goes on when an old one had been ended by the clock, and gives back the slots it held', () => {
    const { engine } = enterArena([{}], [{}]);
    engine.tick();
    // `endedByTimeout` marks an end that the clock forced. Such a battle is reopened at its
    // elapsed time, without the stored outcome.
    const saved = { ...engine.exportRuntimeState(0), finished: true, outcome: 'retreat' as const };
    saved.endedByTimeout = true;
    saved.playerCombatants[0].equippedPillProductIds = slots('pill_buxue');
    saved.playerCombatants[0].maxHp = Number.NaN;
    const old = enterArena([{ equippedPillProductIds: slots('pill_manli') }], [{}], { saved });
    expect(old.engine.getSnapshot()).toMatchObject({
      finished: false,
      outcome: undefined,
      elapsedSeconds: 1,
    });
    // The maximum health stored in the row is not a number, so the value from the stats takes its
    // place.
    expect(old.engine.getPlayerCombatantStatus('p0')).toMatchObject({ maxHp: 1000, attack: 1 });
    // The slots stored in the row win over those of the record, which came with another pill.
    expect(old.team[0].equippedPillProductIds).toEqual(slots('pill_buxue'));
    expect(old.engine.tick().elapsedSeconds).toBe(2);
  });

  it('ignores one of another version and takes the opening pills', () => {
    const saved = { ...enterArena([{}], [{}]).engine.exportRuntimeState(0), version: 2 };
    const { engine } = enterArena([{ equippedPillProductIds: slots('pill_qiangti') }], [{}], { saved });
    // The saved row has 1000. The 1100 therefore show that a new battle was begun and its opening
    // pill taken.
    expect(engine.getPlayerCombatantStatus('p0')!.maxHp).toBe(1100);
  });

  it('counts a member once in the result, by its first defeat', () => {
    const { engine } = enterArena([{}], [{}]);
    const saved = engine.exportRuntimeState(0);
    const defeat = { side: 'player' as const, combatantId: 'x', name: 'x', second: 1 };
    // All three entries share the id `x`, so members are told apart by roster index. For index 4
    // the injury comes first and the later death is ignored.
    saved.defeatHistory = [
      { ...defeat, rosterIndex: 4, fallen: false, recoveryMonths: 9 },
      { ...defeat, rosterIndex: 4, fallen: true, recoveryMonths: 0 },
      { ...defeat, rosterIndex: 6, fallen: true, recoveryMonths: 0 },
    ];
    expect(enterArena([{}], [{}], { saved }).engine.createTaskResult()).toMatchObject({
      injuredMembers: [{ rosterIndex: 4, recoveryMonths: 9 }],
      fallenRosterIndices: [6],
    });
  });

  it('survives a load in the middle of a day that gives the founders new ids', () => {
    const enemies = () =>
      [1, 2, 3, 4].map(index => ({
        disciple: createTestMember({ id: `foe_${index}`, name: `foe_${index}`, realm: 6, boneRoot: 200 }),
      }));
    const group = () => ({ id: 'group_1', members: enemies(), sourceForceId: 'force_1' });
    const founders = () => [...DiscipleRepository.getRuntimeRosterView()];
    // Random misses on both sides make the result depend on many rolls. If a roll used the
    // member's id instead of `getRollName`, the interrupted fight would go differently.
    const shadows = { ...NEUTRAL_FORMATION_SIDE, missChance: 0.3 };
    vi.spyOn(WorldFixedFormationService, 'createCombatSnapshot').mockReturnValue({
      player: shadows,
      enemy: shadows,
    });
    const fight = (isInterrupted: boolean) => {
      loadNewSave({ pursuit: 'recruitment' });
      let engine = new IndividualCombatEngine(TASK, founders(), group());
      while (!engine.getSnapshot().finished) {
        engine.advanceDayChunk(3);
        // Saves only in the middle of a day, where the turns already taken have to be restored
        // too.
        if (!isInterrupted || !engine.isDayInProgress()) continue;
        // The trip through JSON does what a save file does: undefined fields disappear and no
        // object is shared with the old engine.
        const state = JSON.parse(JSON.stringify(engine.exportRuntimeState(0)));
        const oldIds = founders().map(({ id }) => id);
        reloadSave();
        // Secures the premise: if the ids stayed the same, the test would pass without proving
        // anything.
        expect(founders().map(({ id }) => id)).not.toEqual(oldIds);
        engine = new IndividualCombatEngine(TASK, founders(), group(), state);
      }
      return engine.createTaskResult();
    };
    const whole = fight(false);
    // Makes sure that enough happened in the fight, since two empty results would also be equal.
    expect(whole.injuredMembers.length + whole.enemyDefeatedCount!).toBeGreaterThan(3);
    expect(fight(true)).toEqual(whole);
  });
});
