/*
 * Plays couples through conception, pregnancy and childhood in a running game, and samples the
 * inheritance rules directly. Two helpers build on each other: one founds a game with a bonded
 * couple in month 100, the other passes months until the woman is pregnant. Tests about timing
 * then count months from that conception, so the exact numbers of months passed matter. Reloads
 * check that the outcome depends on the save alone.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { mulberry32 } from '../../base/random';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { SectMemberManagementService } from '../../members/SectMemberManagementService';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { addCultivator, currentSave, passMonths, readToasts, reloadGame, startGame } from '../../testing';
import { startStoredGame } from '../../testing/headless';
import { getSaveText } from '../../testing/saves';
import { CultivationService } from '../cultivation/CultivationService';
import { generateChild } from './ChildGenerator';
import { DaoPartnerRepository } from './DaoPartnerRepository';
import { takeDueBonds } from './FamilySchedules';
import { tryToConceive } from './Pregnancies';
import { SectOffspringService } from './SectOffspringService';
import { inheritSpiritRoot } from './SpiritRootInheritance';

/**
 * Read anew at each call, since a reload may put another state in place.
 */
const getOffspring = () => currentSave().offspring;

async function startWithCouple(capacity = 99) {
  await startGame({ lingShi: 1e9, month: 100 });
  // The capacity is replaced for one test and restored at its end: 99 leaves room for the unborn,
  // 0 never does.
  const spy = vi.spyOn(ShanmenRepository, 'getCapacity').mockReturnValue(capacity);
  onTestFinished(() => spy.mockRestore());
  const [father, mother] = [addCultivator(), addCultivator({ gender: 'female' })];
  const bond = DaoPartnerRepository.addBond([father, mother], 'natural');
  return { father, mother, bond };
}

async function startWithPregnancy() {
  const couple = await startWithCouple();
  while (!SectOffspringService.isPregnant(couple.mother.id)) await passMonths(1);
  return couple;
}

describe('conception', () => {
  it('is checked yearly, and keeps its rhythm over the death and revival of a partner', async () => {
    const { father, bond } = await startWithCouple();
    // The first check falls in 100 + 12 = 112. Taking it moves the next one to 124, so month 123
    // yields nothing.
    expect([100, 111, 112, 123].map(takeDueBonds)).toEqual([[], [], [bond], []]);
    DiscipleRepository.markFallen(father.id);
    // The check of month 124 is due, but the dead partner suspends the schedule and leaves 124 in
    // it.
    expect(takeDueBonds(124)).toEqual([]);
    father.status = 'cultivating';
    // In month 150, 26 months have gone by since 124. Rounded up, that makes three intervals, so
    // the next check falls in 124 + 36 = 160.
    expect([150, 160].map(takeDueBonds)).toEqual([[], [bond]]);
  });

  it('needs a free place in the residence', async () => {
    const { bond } = await startWithCouple(0);
    // Every month makes another key and so another draw; none may lead to a pregnancy.
    for (let month = 0; month < 200; month++) tryToConceive(bond, month);
    expect(getOffspring().pregnancies).toEqual([]);
  });

  it('happens at most twice for a woman, even if her count is lost', async () => {
    const { mother, bond } = await startWithPregnancy();
    // Ten months bring the first birth, without which the mother would still be pregnant and every
    // further attempt would end early.
    await passMonths(10);
    for (let month = 0; month < 200; month++) tryToConceive(bond, month);
    expect(getOffspring().pregnancies).toHaveLength(1);
    // The reload has to restore the count from one child and one pregnancy, which makes two.
    mother.pregnancyCount = 0;
    await reloadGame();
    expect(SectOffspringService.hasReachedPregnancyLimit(mother.id)).toBe(true);
    await passMonths(1);
    // A bond whose woman has reached the limit loses its schedule in the next monthly pass.
    expect(getOffspring().families).toEqual([]);
  });
});

describe('a pregnancy', () => {
  it("halves the mother's speed until the birth, which outlasts the father", async () => {
    const { father, mother } = await startWithPregnancy();
    // Dividing by the speed before the penalty leaves only the factor of the pregnancy, whatever
    // else affects her.
    const getShare = () =>
      mother.cultivationSpeedPercent / CultivationService.computeSpeedPercentBeforePregnancyPenalty(mother);
    DiscipleRepository.markFallen(father.id);
    await passMonths(9);
    expect(getShare()).toBe(0.5);
    await passMonths(1);
    const [child] = SectOffspringService.listChildren();
    expect([getShare(), child.surname, child.age]).toEqual([1, father.surname, 0]);
    expect(readToasts()).toContain(`${father.name}与${mother.name}诞下子嗣${child.name}`);
  });

  it('ends with the mother', async () => {
    const { mother } = await startWithPregnancy();
    DiscipleRepository.markFallen(mother.id);
    // No month passes here: the change of membership itself must clear the pregnancy and its key.
    expect(getOffspring()).toMatchObject({ pregnancies: [], conceivedPairKeys: [] });
  });

  it('gives the same child after a reload in its middle', async () => {
    const { mother } = await startWithPregnancy();
    await passMonths(5);
    // Saved halfway, so the same last five months are played twice and must end in equal children.
    const text = getSaveText();
    await passMonths(5);
    const { children } = getOffspring();
    expect(children).toHaveLength(1);

    await startStoredGame(text);
    expect(SectOffspringService.isPregnant(mother.id)).toBe(true);
    await passMonths(5);
    expect(getOffspring().children).toEqual(children);
  });
});

describe('a child', () => {
  it('can be renamed and reshaped, and joins the sect at eight as the same person', async () => {
    const { father } = await startWithPregnancy();
    await passMonths(10);
    const [stored] = getOffspring().children;
    const { id } = stored;
    DiscipleRepository.markFallen(father.id);
    // The name of a fallen member stays taken.
    expect(SectOffspringService.renameChild(id, father.name)).toBeNull();
    expect(SectMemberManagementService.renameMember(id, '唐小满').ok).toBe(true);
    // Slots are numbered from 1, so slot 5 is found at index 4.
    Object.assign(stored.talents[4], { talentId: 'old', grade: 'common' });
    expect(SectOffspringService.reshapeChildTalent(id, 5, 'new', 'spirit')).toBe(false);
    expect(SectOffspringService.reshapeChildTalent(id, 5, 'new', 'common')).toBe(true);
    expect(SectOffspringService.getChildById(id)!.talents[4].talentId).toBe('new');

    // At 95 months the child is still seven; the 96th month completes the eighth year and brings
    // it into the sect.
    await passMonths(95);
    expect(SectOffspringService.getChildById(id)).toMatchObject({ name: '唐小满', surname: '唐', age: 7 });
    await passMonths(1);
    expect(readToasts()).toContain('唐小满年满八岁，正式启蒙入门');
    await reloadGame();
    expect(SectOffspringService.isChild(id)).toBe(false);
    expect(DiscipleRepository.getById(id)).toMatchObject({
      ...stored.core,
      name: '唐小满',
      age: 8,
      bornAtMonth: GameTimeService.totalMonths - 96,
    });
  });

  it("lies mostly below the parents' mean in the lowest tier, and always above it in the highest", async () => {
    await startWithPregnancy();
    const [pregnancy] = getOffspring().pregnancies;
    const birth = { id: 'child', surname: '陆', bornAtMonth: 0, fatherName: '', motherName: '' };
    pregnancy.father.core.fortune = pregnancy.mother.core.fortune = 500;
    // The samples differ only in their seed, and each gets an empty set of names, so they do not
    // influence one another.
    const sample = (lowerMajorRealmTier: number) =>
      Array.from({ length: 400 }, (_, seed) =>
        generateChild({ ...pregnancy, seed, lowerMajorRealmTier }, birth, new Set()),
      );
    // The lowest tier puts 80 percent below the mean, and values close to the mean can fall under
    // 50 too. The precision accepts a deviation of less than 0.05.
    const lowShare = sample(0).filter(({ core }) => core.insight < 50).length / 400;
    expect(lowShare).toBeCloseTo(0.85, 1);
    // Comparing sets demands that each of the five values occurs and no other does.
    expect(new Set(sample(16).map(({ skills }) => skills.fulu))).toEqual(new Set([51, 52, 53, 54, 55]));
    // With both parents at 500, the child gets exactly 500 even in a tier that always draws high.
    expect(sample(16).every(({ core }) => core.fortune === 500)).toBe(true);
  });

  it.each([
    ['metal', 'metal', { metal: 0.85 }],
    ['metal', 'water', { metal: 0.3, water: 0.3, metal_water: 0.3 }],
  ])('of %s and %s inherits its root by the odds', (father, mother, shares) => {
    // A fixed seed makes the 4000 draws the same in every run.
    const random = mulberry32(1);
    const roots = Array.from({ length: 4000 }, () => inheritSpiritRoot(random, father, mother));
    for (const [id, share] of Object.entries(shares)) {
      expect(roots.filter(root => root === id).length / roots.length).toBeCloseTo(share, 1);
    }
  });
});
