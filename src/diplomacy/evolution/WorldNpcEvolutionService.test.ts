/*
 * Runs worlds of two small forces on the game clock and checks how their people age, cultivate,
 * die, get replaced and are pruned. A test edits the save in start, lets months pass with jump or
 * playUntil, and then reads the roster from the current save. jump settles many months at once,
 * while playUntil goes through frames, in which recruitment gets its background time.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeDriver } from '../../core/time/GameTimeDriver';
import { GameTimeService } from '../../core/time/GameTimeService';
import { createNpcGrowth, notifyNpcRosterChanged, onNpcLifeEnded } from '../../members/npc/NpcGrowthRules';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import { createTestMember, currentSave, loadNewSave, reloadSave, startEngine } from '../../testing';
import { listForces } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import * as generator from '../../world/rosters/ForceRosterGenerator';
import { type ForceRosterMember, isLivingMember } from '../../world/rosters/ForceRosterMember';
import { addDefectedMemberToForceRoster, toRosterMember } from '../../world/rosters/ForceRosterRepository';
import type { NpcWarRecord } from '../NpcWarRecord';
import { getRosterCapacity } from './RecruitmentRules';
import { WorldNpcEvolutionService } from './WorldNpcEvolutionService';

/**
 * Both forces have the same level, so the capacity computed for one holds for the other.
 */
const [FORCE, OTHER] = listForces().filter(({ level }) => level === 2);
const CAPACITY = getRosterCapacity(FORCE);
const SECONDS_PER_MONTH = 0.5;

const getRoster = (force = FORCE) => currentSave().world.forceRosters![force.id];
const getSchedule = (force = FORCE) => currentSave().world.forceEvolutionById![force.id];
const countLiving = (force = FORCE) => getRoster(force).filter(isLivingMember).length;

/**
 * Needed after a load too, because the evolution is kept per save. It finishes the initialization
 * at once, so that growth is in place before the test goes on.
 */
function resume(): void {
  WorldNpcEvolutionService.ensureStarted();
  GameTimeService.finishMonthSettlementImmediately();
  GameTimeService.setSpeed(3);
}

/** A world of two small forces, in which only this service runs. */
function start(edit?: (roster: ForceRosterMember[], save: GameSave) => void): GameSave {
  startEngine();
  const save = loadNewSave();
  save.world.forceRosters = Object.fromEntries(
    [FORCE, OTHER].map(force => [force.id, generator.generateForceRoster(force).map(toRosterMember)]),
  );
  edit?.(getRoster(), save);
  resume();
  return save;
}

/** Passes the months in one settlement, without background frames. */
function jump(months: number): void {
  GameTimeService.tick(months * SECONDS_PER_MONTH);
  GameTimeService.finishMonthSettlementImmediately();
}

function playUntil(month: number, frameSeconds = 0.05): void {
  while (GameTimeService.totalMonths < month) GameTimeDriver.update(frameSeconds);
}

/**
 * The notification marks the force as dirty. Its members are planned anew when the next month
 * passes, not at once.
 */
function defeat({ world }: GameSave): void {
  world.forceRuntimeById[FORCE.id] = { status: 'defeated' } as never;
  notifyNpcRosterChanged(FORCE.id);
}

describe('lives', () => {
  it('are the same month by month, in one jump and across reloads', () => {
    // The runs take 1800 steps, one step, and six steps with a reload after each.
    const results = [1, 1800, 300].map(months => {
      // The starred keep their whole record when they die.
      start(roster => {
        for (const { disciple } of roster) disciple.starred = true;
      });
      while (GameTimeService.totalMonths < 1800) {
        jump(months);
        if (months !== 300) continue;
        reloadSave();
        resume();
      }
      // Posts go to whoever is strongest when they are refilled.
      return getRoster().map(({ growth, disciple: { position, identity, ...rest } }) =>
        JSON.stringify([growth, rest]),
      );
    });
    expect(results[1]).toEqual(results[0]);
    expect(results[2]).toEqual(results[0]);
    expect(countLiving()).toBeGreaterThan(0);
    expect(countLiving()).toBeLessThan(getRoster().length);
  });

  it('lead up to the ceiling as the bone root raises it, and a new major realm lengthens them', () => {
    let before: { realm: number; lifespan: number }[] = [];
    start(roster => {
      before = roster.map(({ disciple: { realm, lifespan } }) => ({ realm, lifespan }));
      roster.at(-1)!.disciple.lifespan = 900;
    });
    const { disciple: slowest } = getRoster().at(-1)!;
    jump(12 * 700);
    expect(slowest.realm).toBe(getEffectiveRealmCeiling(slowest));
    // Pairs members by index with the values noted before the start, so the order of the roster
    // must not change. Going from realm 9 to 10 counts, starting at 10 does not.
    const founded = getRoster().filter(({ disciple }, i) => before[i].realm < 10 && disciple.realm >= 10);
    expect(founded.length).toBeGreaterThan(0);
    for (const { disciple } of founded) expect(disciple.lifespan).toBeGreaterThanOrEqual(150);
  });

  it('stand still during an injury and after a defeat, except for ageing', () => {
    const save = start();
    const { disciple } = getRoster().find(({ growth }) => growth!.cultivationRate > 0)!;
    const getProgress = () => [disciple.realm, disciple.cultivation];
    WorldNpcGenerator.markForceMemberInjured(FORCE.id, disciple.id, 6);
    const injured = getProgress();
    // Longer than the injury of 6 months. The member stays injured, as the service that heals it
    // doesn't run here.
    jump(24);
    expect(getProgress()).toEqual(injured);
    disciple.status = 'idle';
    jump(1);
    expect(getProgress()).not.toEqual(injured);

    defeat(save);
    // The defeat takes effect in the work of this month, so the values to compare with are read
    // after it.
    jump(1);
    const defeated = getProgress();
    const { age } = disciple;
    // Frames give recruitment its background time, so the last check can tell that a defeated
    // force takes nobody. The 120 months add 10 years of age.
    playUntil(GameTimeService.totalMonths + 120);
    expect([...getProgress(), disciple.age]).toEqual([...defeated, age + 10]);
    expect(getSchedule().recruitSequence).toBe(0);
  });

  it('end on time, which frees the post and the places in armies', () => {
    const { world } = start();
    const head = getRoster().find(({ positionId }) => /master|head|emperor/.test(positionId!))!;
    const { disciple: comrade } = getRoster().at(-1)!;
    const { id, age } = head.disciple;
    const army = { attackerForceId: FORCE.id, attackerMemberIds: [id, comrade.id], attackerLeaderId: id };
    world.npcWars.running = { ...army, status: 'marching' } as NpcWarRecord;
    // The same army in a war that is over, whose record must keep the dead leader.
    world.npcWars.over = { ...army, status: 'resolved' } as NpcWarRecord;
    world.forceDefenseDeployments.guard = { forceId: FORCE.id, memberIds: [id, comrade.id] } as never;
    WorldNpcGenerator.markForceMemberInjured(FORCE.id, id, 6);
    const lifeEnded = vi.fn();
    onTestFinished(onNpcLifeEnded(lifeEnded));
    // Ages count from month 0 here, so one more year puts the death at month 12.
    head.disciple.lifespan = age + 1;

    jump(11);
    expect(lifeEnded).not.toHaveBeenCalledWith(id);
    jump(1);
    expect(lifeEnded).toHaveBeenCalledWith(id);
    expect(head.disciple).toMatchObject({ status: 'fallen', fallenAtMonth: 12, fallenAge: age + 1 });
    expect(head.growth).toBeUndefined();
    expect(world.npcWars).toMatchObject({
      running: { attackerMemberIds: [comrade.id], attackerLeaderId: comrade.id },
      over: army,
    });
    // The deployment had no power before. Removing the dead member computes it from those who
    // remain.
    expect(world.forceDefenseDeployments.guard.power).toBe(calculateDiscipleCombatPower(comrade));
    expect(world.injuredForceMemberIdsByForce[FORCE.id]).toEqual([]);
    expect(
      getRoster()
        .filter(isLivingMember)
        .map(({ positionId }) => positionId),
    ).toContain(head.positionId);
  });

  it('go on for everybody else when one record is broken', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    start(roster => Object.assign(roster[0].disciple, { skills: null }));
    const { growth } = getRoster().findLast(member => member.growth!.cultivationRate > 0)!;
    // Writes to a frozen object throw in a module, so this member fails later, at an event that
    // has to change its growth.
    Object.freeze(growth);
    jump(12 * 300);
    jump(1);
    // One warning for each of the two broken records. A member that fails loses its event, so the
    // extra month brings no third.
    expect(warn).toHaveBeenCalledTimes(2);
    expect(countLiving()).toBeLessThan(CAPACITY / 2);
  });
});

describe('growth records', () => {
  it.each([
    [300, 300],
    [1500, 500],
    [2500, 0],
  ])('of version 1 keep their skill after %i years', (years, skillGrowthYearsOffset) => {
    start(([member]) => {
      const growth = createNpcGrowth(member.disciple, member.aptitudeTier, member.specialty, member.seed, 0);
      // Puts the birth so far back that the member is startAge + years old at month 0. With a
      // startAge of 20 and 300 years that is month -3840.
      member.growth = { ...growth, version: 1, birthMonth: -12 * (growth.startAge + years) };
      member.disciple.lifespan = 9000;
    });
    expect(getRoster()[0].growth).toMatchObject({ version: 2, skillGrowthYearsOffset });
  });

  it('that are damaged, and those of defectors, start from the present values', () => {
    start();
    const { boneRoot, skills } = getRoster()[0].disciple;
    const save = reloadSave(copy =>
      Object.assign(copy.world.forceRosters![FORCE.id][0].growth!, { coreBase: null }),
    );
    resume();
    expect(getRoster()[0].disciple).toMatchObject({ boneRoot, skills: { ...skills } });

    const member = Object.assign(createTestMember(), { age: 60, lifespan: 100 });
    addDefectedMemberToForceRoster(save, FORCE.id, '', member, 0, 1);
    // The defector is taken in when this month passes. Its age counts from then, so 12 further
    // months make 60 into 61.
    jump(1);
    const { disciple } = getRoster().at(-1)!;
    expect(disciple).toMatchObject({ boneRoot: member.boneRoot, skills: member.skills });
    jump(12);
    expect(disciple.age).toBe(61);
  });
});

describe('recruitment', () => {
  it.each([0.05, 0.25])('fills a roster at its pass, with frames of %f s', frameSeconds => {
    start(roster => roster.splice(10));
    const { nextRecruitMonth } = getSchedule();
    playUntil(nextRecruitMonth - 1, frameSeconds);
    expect(getRoster()).toHaveLength(10);
    // Recruits are made in background frames, so filling up takes some time after the pass has
    // opened.
    playUntil(nextRecruitMonth + 24, frameSeconds);
    expect(countLiving()).toBe(CAPACITY);
    expect(getSchedule()).toMatchObject({
      nextRecruitMonth: nextRecruitMonth + 120,
      pendingRecruitment: false,
    });
    expect(getRoster()[10]).toMatchObject({
      origin: 'generated',
      growth: { version: 2 },
      disciple: { id: `npc_recruit_${FORCE.id}_1`, location: `${FORCE.name}驻地` },
    });
  });

  it('finds the same people when a reload interrupts it', () => {
    const names = [false, true].map(isInterrupted => {
      start(roster => roster.splice(10));
      const { nextRecruitMonth } = getSchedule();
      playUntil(nextRecruitMonth + 3);
      if (isInterrupted) reloadSave();
      resume();
      playUntil(nextRecruitMonth + 24);
      return getRoster().map(({ disciple }) => disciple.name);
    });
    // The seed of a recruit comes from the force, a setup seed and a sequence number, not from the
    // clock, so a reload doesn't change who turns up.
    expect(names[1]).toEqual(names[0]);
  });

  it('skips a recruit that cannot be generated, and a force for which none can', () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Taken before the spy is set, since the spy passes good recruits on to it.
    const generate = generator.generateForceRecruitSteps;
    let badSeed: number | undefined;
    const spy = vi.spyOn(generator, 'generateForceRecruitSteps').mockImplementation((force, seed, tier) => {
      if (force === OTHER) badSeed ??= seed;
      // FORCE fails for every seed. For OTHER just the first seed that it tries fails, on each
      // attempt, so filling the roster requires going on to another seed.
      if (force === FORCE || seed === badSeed) throw new Error('planted');
      return generate(force, seed, tier);
    });
    onTestFinished(() => spy.mockRestore());
    start(roster => {
      roster.splice(10);
      getRoster(OTHER).splice(10);
    });
    playUntil(getSchedule(OTHER).nextRecruitMonth + 24);
    expect([countLiving(), countLiving(OTHER)]).toEqual([10, CAPACITY]);
  });
});

it('prunes the oldest dead, except defectors, the starred and those that the save refers to', () => {
  const { world } = start((roster, save) => {
    const model = roster[0];
    // They fell at months -100 to -31, in the order of the list. The first is a defector, the
    // second starred and the third named by a war.
    const dead = Array.from({ length: 70 }, (_, i): ForceRosterMember => {
      const disciple = { ...model.disciple, id: `dead${i}`, fallenAtMonth: i - 100, starred: i === 1 };
      return {
        ...model,
        origin: i === 0 ? 'player_defector' : 'generated',
        disciple: { ...disciple, status: 'fallen' },
      };
    });
    roster.splice(0, roster.length, ...dead);
    save.world.npcWars.old = { status: 'resolved', attackerMemberIds: ['dead2'] } as NpcWarRecord;
  });
  const listOldest = () =>
    getRoster()
      .slice(0, 4)
      .map(({ disciple }) => disciple.id);
  // Any stretch of 120 months holds one pass of the force, and pruning comes with the pass.
  jump(120);
  // The first three are older but exempt, so dead3 to dead5 are the ones that go.
  expect(listOldest()).toEqual(['dead0', 'dead1', 'dead2', 'dead6']);
  // Of the dead who remain, those without an exemption have lost their skills.
  const whole = getRoster().filter(({ disciple }) => disciple.id.startsWith('dead') && disciple.skills);
  expect(whole.map(({ disciple }) => disciple.id)).toEqual(['dead0', 'dead1', 'dead2']);
  delete world.npcWars.old;
  jump(120);
  // With the war gone, dead2 is the oldest without an exemption and goes next.
  expect(listOldest()).toEqual(['dead0', 'dead1', 'dead6', 'dead7']);
});
