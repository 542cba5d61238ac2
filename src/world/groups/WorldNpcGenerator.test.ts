/*
 * Exercises the enemy groups and single fighters behind `WorldNpcGenerator` against a new save for
 * each test. Group requests are step generators, so most tests run them to the end in one go
 * through `request` or `requestLineup`, and one test pauses them halfway. Results are judged by
 * the stored groups in `save.world.wildNpcGroups`, by object identity and by the loadout rules of
 * the terrain. A silenced `console.warn` serves as a second output, because refused lineups report
 * their reason there.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { GRADES, type Grade } from '../../base/Grade';
import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { getActiveShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { GameSave } from '../../core/save/GameSave';
import { finishSteps } from '../../core/time/steps';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { loadNewSave } from '../../testing';
import { createTestCell, createTestGround } from '../../testing/world/testGround';
import { DANGER_LEVELS } from '../terrain/DangerLevel';
import {
  getTaskDangerNpcRealmRange,
  type NpcLoadoutGrades,
  resolveDangerLoadouts,
  TASK_GRADE_LOADOUT_DANGER,
} from '../terrain/TaskDangerRules';
import type { CombatGroupOptions, TaskFormation } from './CombatGroups';
import { generateNonhumanMemberSteps } from './GroupMembers';
import { hasBalancedTaskCombatPower } from './TaskLineups';
import { WorldNpcGenerator } from './WorldNpcGenerator';
import type { WorldNpcGroupMember } from './WorldNpcGroup';

/**
 * Shared by the tests, unlike the save. Groups are stored in the save and not on these objects, so
 * one test's groups don't reach the next.
 */
const ground = createTestGround();
const cell = createTestCell();

let save: GameSave;
let warn: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  // Month 7 comes back as `createdAtMonth` of the groups made below.
  save = loadNewSave({ month: 7 });
  warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
});
// Gives `console.warn` back, so that the next spy wraps the real method with an empty call list.
afterEach(() => warn.mockRestore());

const request = (danger: string, options?: CombatGroupOptions, at = cell) =>
  finishSteps(WorldNpcGenerator.getOrCreateCombatGroupSteps(ground, at, danger, options));

/**
 * The identity key stays fixed, so a second call with the same formation asks for the same group.
 * `options` is spread last and may replace the grade, whereas the danger stays '中'.
 */
function requestLineup(formation: Partial<TaskFormation>, options: CombatGroupOptions = {}) {
  const taskFormation: TaskFormation = {
    identityKey: '1:sect:a:b',
    memberCount: 1,
    kind: 'balanced',
    ...formation,
  };
  return request('中', { taskGrade: 'spirit', taskFormation, ...options });
}

/**
 * Compares a member's arms with a loadout by grade. A loadout without an art has `shentong` null,
 * which is why a missing definition is turned into null before the comparison.
 */
function expectArmed({ disciple }: WorldNpcGroupMember, loadout: NpcLoadoutGrades): void {
  expect(getGongfaDefinition(disciple.currentGongfaId)).toMatchObject({
    grade: loadout.gongfa,
    focus: 'combat',
  });
  const weapon = getWeaponQipuByProductId(disciple.equippedWeaponProductId);
  expect(weapon?.grade).toBe(loadout.weapon);
  const art = getActiveShentongDefinition(disciple.equippedActiveShentongId);
  expect(art?.grade ?? null).toBe(loadout.shentong);
  if (!art) return;
  // An art is usable only with a matching weapon type and enough wudao, so the right grade alone
  // would not prove a working loadout.
  expect(art.weaponType).toBe(weapon?.weaponType);
  expect(art.wudaoRequirement).toBeLessThanOrEqual(getEffectiveDiscipleSkill(disciple, 'wudao'));
}

describe('the enemies of a cell', () => {
  it.each(DANGER_LEVELS.map(danger => [danger]))('fit a place of danger %s', danger => {
    const { regular, leader } = resolveDangerLoadouts(danger, 'standard');
    const [lowest, highest] = getTaskDangerNpcRealmRange(danger, 'regular', false);
    // The lower bound of the strong range. Leaders must have exactly this realm, and it also caps
    // an enemy that stands alone.
    const [strong] = getTaskDangerNpcRealmRange(danger, 'strong', false);
    let strongLoners = 0;
    for (let index = 0; index < 60; index++) {
      // A new cell id for each pass. With the same id, the request would return the stored group
      // and the loop would test one group 60 times.
      const group = request(danger, {}, createTestCell({ id: `cell_${index}` }))!;
      expect(group).toMatchObject({ danger, locationName: '青岚镇', createdAtMonth: 7 });
      const [first, head] = group.members;
      expectArmed(first, regular);
      expect(first.isLeader).toBe(false);
      expect(first.disciple.realm).toBeGreaterThanOrEqual(lowest);
      // Where a leader exists, the regular enemy stays within the regular range. Where none
      // exists, the lone enemy may reach the strong realm.
      expect(first.disciple.realm).toBeLessThanOrEqual(leader ? highest : strong);
      if (first.disciple.realm === strong) strongLoners++;
      expect(group.members.length).toBe(leader ? 2 : 1);
      if (!leader) continue;
      expectArmed(head, leader);
      expect(head).toMatchObject({ isLeader: true, disciple: { realm: strong, position: 'wild_leader' } });
      expect(head.id).not.toBe(first.id);
    }
    // At least 6 of the 60 lone enemies must be strong, so a generator that keeps to the regular
    // range fails here.
    if (!leader) expect(strongLoners).toBeGreaterThan(5);
    expect(warn).not.toHaveBeenCalled();
  });

  it('are the same for the same request, today and after they were beaten', () => {
    const group = request('极高')!;
    expect(group.id).toBe('wild:realm-v2:cell_1:极高');
    // `toBe` asks for the stored object itself, not for an equal one.
    expect(request('极高')).toBe(group);
    const seeds = group.members.map(member => member.seed);
    // An empty member list is what marks a group as beaten. It then no longer counts as existing,
    // and the next request fills it from the same seeds.
    group.members = [];
    expect(WorldNpcGenerator.getExistingGroup(group.id)).toBeNull();
    expect(request('极高')!.members.map(member => member.seed)).toEqual(seeds);
    // The variant changes the id, so a standard and a martial group can be kept for one cell and
    // danger.
    expect(request('极高', { variant: 'martial' })!.id).toBe('wild:martial-max-grade-v4:cell_1:极高');
  });

  it('never appear on water, and on the sect’s land only on request', () => {
    // The permission for the player's land doesn't open water: this request is refused with the
    // flag set.
    expect(request('低', { allowPlayerTerritory: true }, createTestCell({ isWater: true }))).toBeNull();
    const home = createTestCell({ owner: 'player' });
    expect(request('低', {}, home)).toBeNull();
    expect(request('低', { allowPlayerTerritory: true }, home)).not.toBeNull();
  });

  it('give way to a group that was made meanwhile, and vanish with a game that ended', () => {
    // Takes one step and leaves the generator paused. The check on `done` proves that there is a
    // gap in which the game can change.
    const begin = () => {
      const steps = WorldNpcGenerator.getOrCreateCombatGroupSteps(ground, cell, '极高');
      expect(steps.next().done).toBe(false);
      return steps;
    };
    const finish = (steps: ReturnType<typeof begin>) => {
      let step = steps.next();
      while (!step.done) step = steps.next();
      return step.value;
    };
    // `slow` starts first but ends last. It must hand out the group that `quick` stored meanwhile,
    // since overwriting it would leave two objects for one id.
    const slow = begin();
    const quick = request('极高');
    expect(finish(slow)).toBe(quick);
    // Without this, `late` would find the stored group and have nothing left to generate.
    delete save.world.wildNpcGroups;
    const late = begin();
    // Loading replaces the running game while `late` is paused. The result must be null, and
    // neither the old nor the new save may receive the group.
    const next = loadNewSave();
    expect(finish(late)).toBeNull();
    expect([save, next].map(({ world }) => Object.keys(world.wildNpcGroups ?? {}))).toEqual([[], []]);
  });
});

describe('the enemies of a commission', () => {
  it('differ with its key and may be cleared away', () => {
    const threat = (taskIdentityKey?: string) => request('低', { taskGrade: 'common', taskIdentityKey })!;
    // The key is trimmed, so ' a ' and 'a' lead to one group, and a blank key counts as no key at
    // all.
    const first = threat(' a ');
    expect(first).toBe(threat('a'));
    expect(first.id).toMatch(/^wild:task-threat-v1:common:standard:[0-9a-z]+:cell_1$/);
    expect(first).toMatchObject({ taskGrade: 'common', taskCleanupVersion: 1 });
    expect(threat('b').id).not.toBe(first.id);
    expect(threat(' ').id).toBe(threat().id);
    // A group that was emptied and has lost its cleanup mark doesn't get the mark back when it is
    // requested again.
    first.members = [];
    delete first.taskCleanupVersion;
    expect(threat('a')).not.toHaveProperty('taskCleanupVersion');
  });

  // Counts must be whole and lie between 1 and 8, and the key must not be blank. A refusal returns
  // null and warns with the key and the count.
  it.each([
    [{ memberCount: 9 }, '1:sect:a:b / 9'],
    [{ memberCount: 0 }, '1:sect:a:b / 0'],
    [{ memberCount: 2.5 }, '1:sect:a:b / 2.5'],
    [{ identityKey: '' }, '(empty) / 1'],
    [{ identityKey: '  ' }, ' / 1'],
  ])('are refused for a lineup of %j', (formation, shown) => {
    expect(requestLineup(formation)).toBeNull();
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('非法任务战斗编组'));
    expect(warn).toHaveBeenCalledWith(expect.stringContaining(shown));
  });

  it('are equals in a balanced lineup', () => {
    const { members } = requestLineup({ memberCount: 5 })!;
    // Picks the values that have to agree among equals. Of the skills it takes wudao alone, so the
    // other skills may differ.
    const profiles = members.map(({ disciple }) => {
      const { realm, realmCeiling, spiritRootId, currentGongfaId, boneRoot, insight, talents, skills } =
        disciple;
      const { equippedWeaponProductId, equippedActiveShentongId } = disciple;
      return {
        ...{ realm, realmCeiling, spiritRootId, currentGongfaId, boneRoot, insight, talents },
        ...{ equippedWeaponProductId, equippedActiveShentongId, wudao: skills.wudao },
      };
    });
    for (const profile of profiles) expect(profile).toEqual(profiles[0]);
    // A set compares objects by identity. The talents are equal in content, as the profiles show,
    // but five entries here mean that no two members share one talent object.
    expect(new Set(members.map(({ disciple }) => disciple.talents[0])).size).toBe(5);
    // The last member is marked as leader even among equals.
    expect(members.map(member => member.isLeader)).toEqual([false, false, false, false, true]);
    expect(hasBalancedTaskCombatPower(members)).toBe(true);
    expect(hasBalancedTaskCombatPower([])).toBe(false);
  });

  it('follow a boss where there is one', () => {
    // With one member the filled array is empty and the expected list is `[true]`: a lone fighter
    // is the boss. With four it is three times false, then true.
    for (const memberCount of [1, 4]) {
      const { members } = requestLineup({ memberCount, kind: 'boss' })!;
      const leaders = members.map(member => member.isLeader);
      expect(leaders).toEqual([...Array(memberCount - 1).fill(false), true]);
    }
  });

  it.each(
    GRADES.flatMap(grade => (['standard', 'martial'] as const).map(variant => [grade, variant] as const)),
  )('can be made for every commission of grade %s, %s', (taskGrade: Grade, variant) => {
    // The expected arms follow the commission's grade, although `requestLineup` passes the danger
    // '中' for every grade.
    const { regular } = resolveDangerLoadouts(TASK_GRADE_LOADOUT_DANGER[taskGrade], variant);
    // Sixteen lineups for each grade and variant, all under one identity key. A group stored for
    // another count must therefore not be returned.
    for (let memberCount = 1; memberCount <= 8; memberCount++) {
      for (const kind of ['balanced', 'boss'] as const) {
        const group = requestLineup({ memberCount, kind }, { taskGrade, variant })!;
        expect(group.members).toHaveLength(memberCount);
        // A single member is the leader, so the regular loadout is checked from two members on.
        if (memberCount > 1) expectArmed(group.members[0], regular);
      }
    }
    expect(warn).not.toHaveBeenCalled();
  });

  // Unlike a wild group, a commission's lineup isn't refilled. With two of three left the request
  // gives null, yet the stored group stays in the save.
  it('are not met again once one of them fell', () => {
    const group = requestLineup({ memberCount: 3 })!;
    expect(requestLineup({ memberCount: 3 })).toBe(group);
    group.members.pop();
    expect(requestLineup({ memberCount: 3 })).toBeNull();
    expect(save.world.wildNpcGroups![group.id]).toBe(group);
  });

  it('begin with a beast that is hurt already', () => {
    const openingAidTutorialCombat = true;
    const group = requestLineup({}, { taskGrade: 'common', openingAidTutorialCombat })!;
    const [{ disciple, isLeader }] = group.members;
    expect(disciple).toMatchObject({
      name: '受伤的低阶山兽',
      realm: 0,
      worldCreatureKind: 'wild_beast',
      innateBodyStatMultiplier: 0.7,
      currentGongfaId: null,
    });
    expect(isLeader).toBe(true);
    expect(disciple.skills.wudao).toBeLessThanOrEqual(20);
    // The tutorial fight has one beast. Asking for two yields no members at all, and the warning
    // names both numbers.
    expect(requestLineup({ memberCount: 2 }, { taskGrade: 'common', openingAidTutorialCombat })).toBeNull();
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('需要 2 人，实际 0 人'));
  });
});

describe('beasts', () => {
  const { regular } = resolveDangerLoadouts('低', 'standard');
  // The loadout is the one for '低' in both calls, so the differences between the beasts below come
  // from the danger.
  const createBeast = (danger: string) =>
    finishSteps(generateNonhumanMemberSteps('key', danger, false, regular, 'strong'))!.disciple;

  // Realm 14 is still a wild beast without a weapon, and realm 19 is a yaoxiu with weapon and
  // gongfa. The border lies somewhere between them.
  it('take human arms from a certain realm on', () => {
    expect(createBeast('低')).toMatchObject({
      realm: 14,
      worldCreatureKind: 'wild_beast',
      innateBodyStatMultiplier: 1.2,
      equippedWeaponProductId: null,
    });
    const yaoxiu = createBeast('偏低');
    expect(yaoxiu).toMatchObject({ realm: 19, worldCreatureKind: 'yaoxiu' });
    expect(yaoxiu.equippedWeaponProductId).toBeTruthy();
    expect(yaoxiu.currentGongfaId).toBeTruthy();
  });

  it('come with a tide under the names that the tide gives them', () => {
    const create = (realm: number, isLeader: boolean) =>
      WorldNpcGenerator.createBeastTideCombatMember('tide', 'beast_3', realm, '青背狼', isLeader);
    // Realm 0.5 comes out as 1, and the given id is used for both the member and its record.
    expect(create(0.5, false)).toMatchObject({
      id: 'beast_3',
      disciple: { id: 'beast_3', name: '青背狼', realm: 1, worldCreatureKind: 'wild_beast' },
    });
    // A leader's name gets '王' appended. Realm 90 yields null, so callers have to expect that no
    // fighter comes back.
    expect(create(60, true)?.disciple).toMatchObject({ name: '青背狼王', position: 'beast_tide_leader' });
    expect(create(90, false)).toBeNull();
  });
});
