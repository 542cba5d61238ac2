/*
 * Drives the gate through its public methods against an in-memory save, covering yearly and
 * refreshed batches, joining, automatic recruitment, the opening candidate and the repair of
 * damaged data. Most tests load a save, edit its state directly, act through `Gate` and then read
 * either the gate or the stored section. A reload in between shows that members and candidates can
 * be rebuilt from what was stored. The first use of the gate on a loaded save draws the batch that
 * is due, so edits that affect a batch must come before it.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { mulberry32 } from '../../base/random';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import { WEAPON_QIPU_CATALOG } from '../../catalogs/recipes/WeaponQipuCatalog';
import type { GameSave } from '../../core/save/GameSave';
import type { OffspringChild } from '../../growth/kinship/OffspringChild';
import { type OffspringPregnancy, offspringSection } from '../../growth/kinship/OffspringSection';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import {
  addRecruit,
  createTestMember,
  currentSave,
  loadBareSect,
  loadNewSave,
  passMonths,
  reloadGame,
  reloadSave,
  startGame,
} from '../../testing';
import { SectStewardService } from '../SectStewardService';
import {
  compareCandidates,
  createInitialShanmenAutoRecruitSettings,
  matchesAutoRecruitSettings,
  type ShanmenAutoRecruitSettings,
} from './AutoRecruitRules';
import {
  drawCandidateRoot,
  drawOpeningRoot,
  getOpeningTargetSkill,
  isOpeningSpecialtyMatch,
} from './CandidateRules';
import { ShanmenRepository as Gate } from './ShanmenRepository';
import { shanmenSection } from './ShanmenSection';

/**
 * Not a passive read: on a freshly loaded save it also draws a batch that is still due.
 */
const candidateIds = () => Gate.getCandidates().map(({ id }) => id);
const rosterIds = () => DiscipleRepository.getRuntimeRosterView().map(({ id }) => id);

function settings(fields: Partial<ShanmenAutoRecruitSettings>): ShanmenAutoRecruitSettings {
  return { ...createInitialShanmenAutoRecruitSettings(), ...fields };
}

/**
 * Only ever fills places. With a capacity of 10 and a count of 1 it stops once 9 are reserved, and
 * it adds nobody if fewer than `count` places are free. Seeds from 5000 give each filler its own
 * person, far from the low seeds the gate hands out in a new save.
 */
function leaveFreePlaces(count: number): void {
  for (let seed = 5000; Gate.getReservedCapacityCount() + count < Gate.getCapacity(); seed++)
    addRecruit({ seed });
}

/**
 * Hears only events raised after this call. The gate keeps its listeners in a static set that
 * outlives a save, so the function returned by `onRecruited` must run at the end of the test, or
 * later tests would still notify this listener.
 */
function listenToRecruits() {
  const listener = vi.fn();
  onTestFinished(Gate.onRecruited(listener));
  return listener;
}

describe('batches', () => {
  it.each([
    [undefined, 2],
    [149, 2],
    [150, 3],
    [1199, 9],
    [9000, 10],
  ])('a population of %s attracts %i candidates, and one more with a steward', (population, size) => {
    // Must precede the first `getCandidates`, which draws the batch from this figure. The rows sit
    // at the edges of a step: 149 people still attract 2, and 150 attract 3.
    loadNewSave().world.territoryPopulation = population;
    expect(Gate.getCandidates()).toHaveLength(size);
    expect(SectStewardService.appoint('shanmen', addRecruit({ seed: 500 }).id).ok).toBe(true);
    // A steward doesn't enlarge a batch already drawn, so a new one is needed to see the extra
    // candidate.
    Gate.replaceBatchUsingManualRefresh();
    expect(Gate.getCandidates()).toHaveLength(size + 1);
  });

  it.each([
    [0, { mixed: 561, earth: 15, variant: 2 }],
    [7, { mixed: 333, earth: 165, variant: 20 }],
    [13, { mixed: 143, earth: 290, variant: 35 }],
  ])('gate level %i draws grades by their weights', (level, expected) => {
    // Sweeps the random range evenly instead of sampling it, so the counts are exact and
    // repeatable. Each step stands for 0.1 percent: 561 mixed roots at level 0 mean a share of
    // 56.1 percent. Grades missing from the expected object are not checked.
    const counts: Record<string, number> = {};
    for (let step = 0; step < 1000; step++) {
      const { grade } = drawCandidateRoot(() => (step + 0.5) / 1000, level);
      counts[grade] = (counts[grade] ?? 0) + 1;
    }
    expect(counts).toMatchObject(expected);
  });

  it('arrive with the new year, survive a reload, and come once for several missed years', async () => {
    await startGame();
    const first = candidateIds();
    await passMonths(11);
    reloadSave();
    expect(candidateIds()).toEqual(first);
    // Month 12 starts year 1. Reading the ids above has already initialised the gate for this
    // save, so the new batch has to come from the month listener.
    await passMonths(1);
    const { batchYear, seedCounter } = currentSave().shanmen;
    expect(batchYear).toBe(1);
    expect(candidateIds()).not.toContain(first[0]);

    reloadSave(save => {
      save.time.totalMonths = 60;
    });
    // The year jumps from 1 to 5, yet the first new id uses the very next seed. Drawing a batch
    // for each missed year would have used up more seeds first. Ids hold the seed in base 36.
    expect(candidateIds()[0]).toBe(`cand_${seedCounter.toString(36)}`);
    expect(currentSave().shanmen.batchYear).toBe(5);
  });

  it('are replaced by hand while refreshes last, without recruiting anybody', () => {
    loadNewSave().shanmen.manualRefreshesRemaining = 1;
    Gate.setAutoRecruitSettings(settings({ enabled: true }));
    expect(Gate.replaceBatchUsingManualRefresh().ok).toBe(true);
    expect(Gate.replaceBatchUsingManualRefresh().ok).toBe(false);
    // The first batch used seeds 1 and 2, the paid refresh 3 and 4. The refused refresh drew
    // nothing, or the ids would have moved on.
    expect(candidateIds()).toEqual(['cand_3', 'cand_4']);
    // The first three counts add 0 and 7.9 adds 7, so the total rises from 0 to exactly 7.
    for (const count of [-5, Number.NaN, Number.POSITIVE_INFINITY, 7.9]) Gate.grantManualRefreshes(count);
    expect(currentSave().shanmen).toMatchObject({ manualRefreshesRemaining: 7, batchYear: 0, recruits: [] });
  });
});

describe('joining', () => {
  it.each<[who: string, take: (name: string) => unknown]>([
    ['a member', name => DiscipleRepository.renameMember(rosterIds()[0], name)],
    ['a child', name => offspringSection.state.children.push({ name } as OffspringChild)],
  ])(
    'makes the previewed person a member, under another name than %s has, also after a reload',
    (_, take) => {
      // Both cases put the previewed name on somebody else before recruiting, which forces the new
      // member to get a different one. A child holding only a name is enough, because the gate
      // collects just the names of the children.
      loadNewSave();
      const listener = listenToRecruits();
      const [{ id, name, skills, talents, boneRoot, portraitSetId }] = Gate.getCandidates();
      take(name);
      const result = Gate.recruit(id);
      const member = DiscipleRepository.getById('member_1')!;
      expect(result).toEqual({ ok: true, value: member });
      expect(member.name).not.toBe(name);
      expect(listener.mock.calls).toEqual([[{ member, candidateId: id, automatic: false }]]);
      // Joining removes the candidate from the batch, so the same id can't be recruited twice.
      expect(Gate.recruit(id)).toEqual({ ok: false, reason: '这位求道者已离开山门' });
      reloadSave();
      // Everything but the name comes from the preview. The stored entry holds no stats, so they
      // have to come out the same when the member is regenerated from seed, root and age.
      const expected = { name: member.name, skills, talents, boneRoot, portraitSetId };
      expect(DiscipleRepository.getById('member_1')).toMatchObject(expected);
    },
  );

  it('counts children and pregnancies against the places, and says which is in the way', () => {
    loadNewSave();
    leaveFreePlaces(1);
    const [id] = candidateIds();
    const { pregnancies, children } = offspringSection.state;
    // With one place left, a pregnancy fills the reserved count but not the member count, which
    // gives the message about held places. A child counts as a member too, so the same place then
    // reads as full.
    pregnancies.push({} as OffspringPregnancy);
    expect(Gate.recruit(id)).toEqual({ ok: false, reason: '居所余席已为待诞子嗣预留，暂不可再收徒' });
    pregnancies.pop();
    children.push({} as OffspringChild);
    expect(Gate.recruit(id)).toEqual({ ok: false, reason: '居所已满，无法收徒' });
    expect(Gate.registerWanderingCultivator(createTestMember())).toBeNull();
    // Capacity is checked before the candidate is taken out of the batch, so a refusal loses
    // nobody.
    expect(candidateIds()).toContain(id);
  });

  it('announces a wandering cultivator but not a grown child, who needs no free place', () => {
    loadNewSave();
    leaveFreePlaces(1);
    const listener = listenToRecruits();
    const member = Gate.registerWanderingCultivator(
      createTestMember({ id: 'wandering_1', generationSeed: 9e8 }),
    );
    const child = { id: 'offspring_1', seed: 8e8, name: '沈念安', bornAtMonth: 0, spiritRootId: 'fire' };
    // The wandering cultivator has just taken the last place, and the child joins all the same.
    Gate.registerGrownOffspring(child as OffspringChild);
    expect(listener.mock.calls).toEqual([[{ member, candidateId: 'wandering_1' }]]);
    reloadSave();
    expect(rosterIds().slice(-2)).toEqual(['wandering_1', 'offspring_1']);
    // Reloading raises the counter above the seeds of ordinary recruits only. If the seeds 9e8 and
    // 8e8 counted, the next candidate would start from there.
    expect(shanmenSection.state.seedCounter).toBeLessThan(8e8);
  });
});

describe('automatic recruitment', () => {
  it.each([true, false])(
    'when on (%s), takes the best of a yearly batch until the residence is full',
    enabled => {
      loadNewSave().world.territoryPopulation = 9000;
      leaveFreePlaces(3);
      Gate.setAutoRecruitSettings(settings({ enabled }));
      // Registered before the reload, because matching candidates join as soon as the new year's
      // batch is drawn.
      const listener = listenToRecruits();
      reloadSave(save => {
        save.time.totalMonths = 12;
      });
      const waiting = Gate.getCandidates();
      // The population of 9000 brings 10 candidates and 3 places are free, so 7 are left waiting.
      // Further attempts are refused once the residence is full.
      expect(waiting).toHaveLength(enabled ? 7 : 10);
      // Puts the candidate's id back on each member, since the ranking breaks ties by id and
      // joining gives a new one.
      const joined = listener.mock.calls.map(([{ member, candidateId }]) => ({ ...member, id: candidateId }));
      // Sorting all ten together must put those who joined first, in the order they joined. With
      // the setting off both sides are empty.
      expect([...waiting, ...joined].sort(compareCandidates).slice(0, joined.length)).toEqual(joined);
      expect(listener.mock.calls.map(([event]) => event.automatic)).toEqual(
        enabled ? [true, true, true] : [],
      );
    },
  );

  it('ranks by aptitude, then by id as text', () => {
    const people = [{ id: 'cand_z' }, { id: 'cand_10' }, { id: 'cand_zz', insight: 90 }].map(
      createTestMember,
    );
    // The higher insight wins first. As text `cand_10` precedes `cand_z`, although in base 36 they
    // stand for 36 and 35, so ordering by seed would reverse them.
    expect(people.sort(compareCandidates).map(({ id }) => id)).toEqual(['cand_zz', 'cand_10', 'cand_z']);
  });

  it.each<[Partial<ShanmenAutoRecruitSettings>, boolean]>([
    [{}, true],
    [
      { spiritRootGrades: ['heaven'], attributeMinimums: { prestige: 50 }, skillMinimums: { yaodao: 50 } },
      true,
    ],
    [{ spiritRootGrades: ['earth', 'variant'] }, false],
    [{ attributeMinimums: { prestige: 51 } }, false],
    [{ skillMinimums: { yaodao: 51 } }, false],
  ])('filters %j: %s', (filters, passes) => {
    // Minimums are inclusive: the test member passes at 50 and fails at 51. Empty filters let
    // everybody through.
    expect(matchesAutoRecruitSettings(createTestMember(), settings(filters))).toBe(passes);
  });
});

describe('the opening candidate', () => {
  it.each(['alchemy', 'crafting', 'path_formation', 'path_talisman', 'demon_slaying', 'recruitment'])(
    'suits the pursuit %s and stays until recruited',
    pursuit => {
      const { openingMainQuest } = loadNewSave({ pursuit });
      const preview = Gate.ensureOpeningCandidateForPursuit(pursuit)!;
      expect(isOpeningSpecialtyMatch(preview, getOpeningTargetSkill(pursuit))).toBe(true);
      // A new batch keeps a candidate only while the quest is at this step and names that id. The
      // refresh then leaves the person in first place and fills the batch up to two.
      Object.assign(openingMainQuest, { step: 'recruit_first_disciple', targetCandidateId: preview.id });
      Gate.replaceBatchUsingManualRefresh();
      expect(candidateIds()).toEqual([preview.id, expect.any(String)]);
      // The raised skill must reach the member, so the entry has to carry the specialty over from
      // the candidate.
      expect(Gate.recruit(preview.id)).toMatchObject({ value: { skills: preview.skills } });
    },
  );

  it('never has a mixed root', () => {
    const random = mulberry32(1);
    for (let draw = 0; draw < 50; draw++) expect(drawOpeningRoot(random, 1).grade).not.toBe('mixed');
    expect(drawOpeningRoot(() => 0, 1).id).toBe('metal_wood_water_fire');
  });
});

describe('a damaged section', () => {
  it('is repaired without shortening the recruit list or reusing a seed', () => {
    const person = { spiritRootId: 'fire', age: 9 };
    Object.assign(loadNewSave().shanmen, {
      batchYear: 0,
      seedCounter: 'lost',
      candidates: [{ id: 'cand_5', seed: 5, ...person }, { seed: 6, ...person }, null],
      recruits: [{ seed: 1, ...person }, null, { seed: 9, ...person }],
      autoRecruit: {
        enabled: 1,
        spiritRootGrades: ['heaven', 'golden', 'heaven'],
        attributeMinimums: { boneRoot: 140, insight: 7.6, fortune: 'high', height: 3 },
      },
    });
    // The lost recruit is not among the living, but still occupies its position between these two.
    expect(DiscipleRepository.listLiving().slice(-2)).toMatchObject([{ id: 'member_1' }, { id: 'member_9' }]);
    // The highest seed in use is 9, so the unreadable counter restarts at 10 and the placeholder
    // takes that seed.
    expect(currentSave().shanmen.recruits).toMatchObject([
      { seed: 1 },
      { seed: 10, lost: true },
      { seed: 9 },
    ]);
    expect(candidateIds()).toEqual(['cand_5']);
    // Unknown and repeated grades are dropped, 140 is capped at 100, 7.6 is cut to 7, and a value
    // that isn't a number or a key that isn't an attribute disappears.
    expect(Gate.getAutoRecruitSettings()).toEqual(
      settings({ spiritRootGrades: ['heaven'], attributeMinimums: { boneRoot: 100, insight: 7 } }),
    );
    Gate.replaceBatchUsingManualRefresh();
    // Seed 10 went to the placeholder, so the next two are 11 and 12, written `b` and `c` in base
    // 36.
    expect(candidateIds()).toEqual(['cand_b', 'cand_c']);
  });

  it("frees the posts of a member whose entry is lost, and stores the member's equipment once", () => {
    const [steward, elder] = loadBareSect(2);
    const { productId } = FUPU_CATALOG[0];
    const weapon = EquipmentInstanceRepository.create(WEAPON_QIPU_CATALOG[0].productId)!;
    steward.equippedTalismanProductIds[0] = productId;
    expect(MemberLoadoutService.changeWeaponSlot(steward, weapon.instanceId).ok).toBe(true);
    expect(SectStewardService.appoint('shanmen', steward.id).ok).toBe(true);
    expect(DiscipleRepository.appointSupremeElder(elder.id)).toBe(elder);
    const loseEntries = (save: GameSave) => save.shanmen.recruits.fill(null as never);
    // The second round reloads without an edit. The quantity must still be 1, which shows that the
    // equipment isn't returned again on each load.
    for (const edit of [loseEntries, undefined]) {
      const save = reloadSave(edit);
      expect(SectStewardService.getSteward('shanmen')).toBeNull();
      expect(save.sect.stewardPosts.shanmen).toBeNull();
      expect(DiscipleRepository.getSupremeElders()).toEqual([]);
      expect(save.warehouse.items).toMatchObject({ [productId]: { quantity: 1 } });
      expect(EquipmentInstanceRepository.get(weapon.instanceId)?.equippedByRosterIndex).toBeNull();
    }
  });

  it("drops a lost member's stipend record and keeps the others", async () => {
    await startGame({ lingShi: 100_000 });
    for (const seed of [100, 101]) addRecruit({ seed });
    await passMonths(1);
    // Cleared only after a month has passed, so the reload meets a supply record whose member is
    // gone. The other recruit keeps key 4 instead of moving up to 3.
    currentSave().shanmen.recruits[0] = null as never;
    const { ration } = await reloadGame();
    expect(Object.keys(ration.lastSupplies)).toEqual(['0', '2', '4']);
  });
});
