/*
 * Checks how the roster is built from a save, addressed by stable index, written back as progress
 * entries and announced to listeners. Each test starts in a new alchemy game and ends by clearing
 * the current save; tests that need another game load one themselves. A typical test changes
 * members in memory, calls reloadSave and looks at the roster that was built anew. Records from
 * before a reload don't belong to that roster, so members are looked up again by id, index or
 * position.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { getCurrentSave } from '../core/save/currentSave';
import type { GameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import type { ActiveTaskEntry } from '../tasks/TaskEntry';
import { addRecruit, loadNewSave, reloadSave } from '../testing';
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';
import { DISCIPLE_SKILL_LIST } from './DiscipleTypes';
import { generateDisciple } from './generation/DiscipleGenerator';
import type { DiscipleProgressEntry } from './roster/DiscipleProgressEntry';
import { restoreTalentSlots } from './roster/TalentSlots';

/**
 * Copies the view into a new array, so a list taken earlier keeps its members when somebody joins
 * later.
 */
const listMembers = () => [...DiscipleRepository.getRuntimeRosterView()];
/**
 * The method is passed on its own, so it has to work without being called on DiscipleRepository.
 */
const indexesOf = (members: readonly DiscipleRecord[]) => members.map(DiscipleRepository.getStableIndexOf);

/** All member data except the founders' ids, which change with every load. */
const describeMembers = () =>
  listMembers().map(member => ({ ...member, id: member.id.startsWith('disciple_') ? '' : member.id }));

// `void` discards the save that loadNewSave returns, because Vitest treats a function returned
// from this hook as clean-up code.
beforeEach(() => void loadNewSave({ pursuit: 'alchemy' }));
afterEach(() => GameSaveService.replaceCurrentSave(null));

describe('the rebuilt roster', () => {
  it('starts with a master for every peak that the pursuit opens', () => {
    const peaksOf = (pursuit: string) => {
      loadNewSave({ pursuit });
      return listMembers().map(({ identity, peak }) => `${identity}@${peak}`);
    };
    expect(peaksOf('alchemy')).toEqual(['sect_master@main', 'peak_master@dan']);
    // Every plain object inherits a member with this name. It must count as an unknown pursuit and
    // open no peak, which leaves the sect master alone.
    expect(peaksOf('toString')).toEqual(['sect_master@main']);
    expect(peaksOf('recruitment').slice(1)).toEqual(
      ['dan', 'wu', 'qi', 'fu', 'zhen'].map(peak => `peak_master@${peak}`),
    );
    // The game from the last peaksOf call is still loaded. Its six founders have the indexes 0 and
    // 2 to 6, since 1 is left out, so the first recruit gets 7.
    expect(indexesOf(listMembers())).toEqual([0, 2, 3, 4, 5, 6]);
    expect(DiscipleRepository.getStableIndexOf(addRecruit({ seed: 5 }))).toBe(7);
  });

  it('falls back to the legacy founders', () => {
    // Without a current save the roster still has people: three fixed founders, again without
    // index 1.
    GameSaveService.replaceCurrentSave(null);
    const legacy = listMembers();
    expect(legacy.map(({ identity, gender, age }) => [identity, gender, age])).toEqual([
      ['sect_master', 'male', 30],
      ['outer_disciple', 'female', 12],
      ['outer_disciple', 'female', 45],
    ]);
    expect(indexesOf(legacy)).toEqual([0, 2, 3]);

    const save = loadNewSave({ pursuit: 'recruitment' });
    // A save without a roster version and without entries gets the three legacy founders, although
    // its pursuit would otherwise give six.
    reloadSave(copy => Object.assign(copy, { initialRosterVersion: undefined, disciples: {} }));
    expect(save).not.toBe(getCurrentSave());
    expect(listMembers()).toHaveLength(3);
  });

  it('gives founders their bonuses', () => {
    // The generated values depend on the seed, so the bounds are tried with forty of them.
    for (let seed = 1; seed <= 40; seed++) {
      loadNewSave({ pursuit: 'path_talisman', seed, rulerMotive: 'fortune', talent: 'medicine' });
      const [ruler, peakMaster] = listMembers();
      expect(ruler).toMatchObject({ loyalty: null, starred: true, spiritRootId: 'fire', name: '沈无尘' });
      expect(ruler.fortune).toBeGreaterThanOrEqual(70);
      expect(ruler.skills.yaodao).toBeGreaterThanOrEqual(60);
      expect(ruler.initialSkills).toEqual(ruler.skills);

      // Separates the peak master's own skill from the rest: the best of the others must be at
      // least 8 lower, for example at most 54 when fulu is 62.
      const { fulu, ...others } = peakMaster.skills;
      expect(fulu).toBeGreaterThanOrEqual(62);
      expect(Math.max(...Object.values(others))).toBeLessThanOrEqual(fulu - 8);
      expect(peakMaster.age).toBeGreaterThanOrEqual(29);
      expect(peakMaster.age).toBeLessThanOrEqual(32);
      expect(peakMaster.loyalty).toBeGreaterThanOrEqual(90);
    }
  });

  it('gives the same people but for the ids of the founders', () => {
    addRecruit({ seed: 7, guidedSpecialty: 'zhenfa' });
    const before = describeMembers();
    const ids = listMembers().map(({ id }) => id);
    reloadSave();
    // The reloaded member may have additional fields with defaults, but each field that was set
    // before, including those that are null, must have kept its value.
    expect(describeMembers()).toEqual(before.map(member => expect.objectContaining(dropUnset(member))));
    expect(listMembers()[0].id).not.toBe(ids[0]);
    // A recruit's id follows from its seed, here 7, and so survives the reload, unlike a
    // founder's.
    expect(listMembers()[2].id).toBe('member_7');
    expect(listMembers()[2].skills).toMatchObject({ zhenfa: 100 });
  });

  it.each([
    null,
    { seed: 12, spiritRootId: 'fire' },
    { seed: 12, spiritRootId: 'fire', age: 8, offspring: { id: 'offspring_1', name: '沈念安' } },
    { seed: 12, spiritRootId: 'fire', age: 30, wanderingCultivator: { id: 3 } },
  ])('keeps the place of a damaged recruit entry, whose member is gone: %j', damaged => {
    const [, , last] = [11, 12, 13].map(seed => addRecruit({ seed }));
    // An unusual value that identifies the last recruit's progress, to show that it isn't given to
    // somebody else once the entry before it is damaged.
    last.skills.wudao = 321;
    // Replaces the second recruit's entry without shortening the list. The cast is needed because
    // the damaged shapes don't fit the entry type.
    const breakEntry = (save: GameSave) => save.shanmen.recruits.splice(1, 1, damaged as never);
    // The second round loads without an edit, which shows that the gap also survives being
    // written.
    for (const edit of [breakEntry, undefined]) {
      reloadSave(edit);
      expect(indexesOf(DiscipleRepository.listAll())).toEqual([0, 2, 3, 5]);
      // Position 4 of the view still belongs to index 5 although only four members are listed, so
      // the damaged entry keeps its place there. The id is the seed 13 in base 36.
      expect(listMembers()[4]).toMatchObject({ id: 'member_d', skills: { wudao: 321 } });
    }
    // The next index continues after the last recruit entry; the free place at 4 isn't given out
    // again.
    expect(DiscipleRepository.getStableIndexOf(addRecruit({ seed: 99 }))).toBe(6);
  });

  it('takes in a child of the sect with what it inherited', () => {
    loadNewSave({ month: 150 });
    const core = { boneRoot: 61, insight: 62, fortune: 63, daoHeart: 64, divineSense: 65, prestige: 66 };
    const child = {
      id: 'offspring_3',
      seed: 99,
      name: '沈念安',
      surname: '沈',
      gender: 'female' as const,
      portraitSetId: 'f004',
      bornAtMonth: 100,
      fatherRosterIndex: 0,
      motherRosterIndex: 2,
      fatherName: '沈无尘',
      motherName: '苏婉清',
      spiritRootId: 'fire',
      lifespan: 90,
      core,
      skills: { wudao: 33.9 },
      // 天生道骨 in a slot that was reshaped, and the same in one that was not.
      talents: [1, 2, 3, 4, 5].map(slot => ({ slot, talentId: null, grade: null })),
    };
    const member = addRecruit({ seed: 99, offspring: child });
    expect(member).toMatchObject({ ...core, id: child.id, age: 8, loyalty: 100, bornAtMonth: 100 });
    // Fractions of inherited skills are dropped, 33.9 becoming 33, and skills that the child's
    // data doesn't mention start at 0.
    expect(member.skills).toMatchObject({ wudao: 33, dandao: 0 });
    reloadSave();
    expect(DiscipleRepository.getById('offspring_3')).toMatchObject({ ...core, name: '沈念安', age: 8 });
  });

  it('takes in a visitor as it is, without touching the profile in the save', () => {
    const profile = generateDisciple({ seed: 1234, realm: 12, identity: 'wild_cultivator' });
    // Gives the visitor values that show what is taken over: realm, id and loyalty stay, while the
    // task is cleared and the identity becomes outer disciple.
    Object.assign(profile, { id: 'wandering_ya', generationSeed: 1234, currentTask: 'x', loyalty: 66 });
    const before = structuredClone(profile);
    const member = addRecruit({ seed: 1234, wanderingCultivator: profile });
    expect(member).toMatchObject({ id: 'wandering_ya', realm: 12, loyalty: 66, currentTask: null });
    expect(member.identity).toBe('outer_disciple');
    // Changes nested data of the member on three levels. If skills, talents or bonuses were shared
    // with the profile, the comparison with the deep copy made before joining would fail.
    member.skills.wudao++;
    member.talents[0].talentId = null;
    member.talentBonuses['9'] = { talentId: 'x', grade: 'common', amount: 1, extraLifespan: 0 };
    expect(profile).toEqual(before);
  });
});

/** Drops unset fields, so that defaults filled in by a reload compare equal. */
function dropUnset(member: object): object {
  return Object.fromEntries(Object.entries(member).filter(([, value]) => value !== undefined));
}

describe('stable indexes', () => {
  it('skip 1 and survive departures', () => {
    const members = [21, 22, 23].map(seed => addRecruit({ seed }));
    expect(DiscipleRepository.getByRosterIndex(1)).toBeNull();
    // Fractions are cut off: 2.9 means index 2, which is the second founder and thus position 1 in
    // the list.
    expect(DiscipleRepository.getMemberByStableRosterIndex(2.9)).toBe(listMembers()[1]);
    for (const index of [-1, Number.NaN, null, 99]) {
      expect(DiscipleRepository.getMemberByStableRosterIndex(index)).toBeNull();
    }

    // The three recruits have the indexes 3, 4 and 5. A fallen member keeps its index, an expelled
    // one has none and is found only among the archived, and the third stays at 5 because nobody
    // is renumbered.
    DiscipleRepository.markFallen(members[0].id);
    DiscipleRepository.expelDisciple(members[1].id);
    expect(DiscipleRepository.getRosterIndex(members[0].id)).toBe(3);
    expect(DiscipleRepository.getRosterIndex(members[1].id)).toBeNull();
    expect(DiscipleRepository.getById(members[1].id)).toBeNull();
    expect(DiscipleRepository.findByIdIncludingArchived(members[1].id)).toBe(members[1]);
    expect(DiscipleRepository.getRosterIndex(members[2].id)).toBe(5);
    expect(DiscipleRepository.listLiving().slice(2)).toEqual([members[2]]);
    expect(DiscipleRepository.listByCategory('fallen')).toEqual([members[0]]);
  });
});

describe('a game that is played, written and loaded', () => {
  it('has the same people after joins, deaths, departures, promotions and revivals', () => {
    loadNewSave({ pursuit: 'recruitment', month: 24 });
    // Gives thirty recruits different seeds, and so different ids, with ages from 12 to 31.
    const members = Array.from({ length: 30 }, (_, i) =>
      addRecruit({ seed: 1000 + i * 77, age: 12 + (i % 20) }),
    );
    reloadSave();
    // The reload has replaced the records, so the old ones serve only for their ids. Each call
    // fetches the present record by its index. That doesn't work for somebody expelled, so member
    // 1 is later looked up by id.
    const at = (i: number) =>
      DiscipleRepository.getByRosterIndex(DiscipleRepository.getRosterIndex(members[i].id))!;

    DiscipleRepository.markFallen(at(0).id, '执行任务堂战斗中陨落');
    DiscipleRepository.expelDisciple(at(1).id);
    DiscipleRepository.markDefected(at(2).id, '青木宗');
    // The order matters: the member is a true disciple before becoming an elder, and that rank is
    // expected later as the previous identity.
    DiscipleRepository.setRegularDiscipleIdentity(at(3).id, 'true_disciple', 'wu', 'manual', true);
    DiscipleRepository.appointPeakElder(at(3).id, 'wu');
    DiscipleRepository.appointPeakMaster(at(4).id, 'dan');
    // The same member takes two offices in a row, and must still be sect master after loading in
    // place of the founder.
    DiscipleRepository.appointSupremeElder(at(5).id);
    DiscipleRepository.transferSectMaster(at(5).id);
    DiscipleRepository.renameMember(at(6).id, '欧阳小满');
    DiscipleRepository.toggleStarred(at(6).id);
    // Leaves the qi peak without a master; loading must not fill the office again.
    DiscipleRepository.recallMemberToMainPeak(DiscipleRepository.getPeakMaster('qi')!.id);
    // Cultivation is stored with two decimals, so 33.333 is expected back as 33.33.
    Object.assign(at(7), { realm: 12, cultivation: 33.333, age: 40, lifespan: 900, boneRoot: 333 });
    Object.assign(at(8), {
      status: 'injured',
      injuredUntilMonth: 30.5,
      injuryRecoveryMonths: 6,
      currentHp: 12.5,
    });
    at(9).mentor = {
      rosterIndex: 0,
      name: '沈无尘',
      startedAtMonth: 3,
      teaching: { skill: 'wudao', totalGain: 9 },
    };
    DiscipleRepository.getByRosterIndex(0)!.hasAcceptedDisciple = true;
    addRecruit({ seed: 4242, guidedSpecialty: 'fulu' });
    DiscipleRepository.markFallen(at(10).id);
    // The revival is done by hand on the record, so the repository learns of it only from the
    // notice that follows.
    Object.assign(at(10), {
      status: 'cultivating',
      fallenAtMonth: null,
      fallenAge: null,
      fallenReason: null,
    });
    DiscipleRepository.notifyMemberRevived(at(10).id);

    const entriesOf = (save: GameSave) => structuredClone(save.disciples);
    // The first reload settles rounding and defaults. Only from then on are entries and people
    // compared: a second round of writing and loading must change nothing.
    const written = entriesOf(reloadSave());
    const people = describeMembers();
    expect(entriesOf(reloadSave())).toEqual(written);
    expect(describeMembers()).toEqual(people);

    expect(DiscipleRepository.getById(members[1].id)).toBeNull();
    expect(DiscipleRepository.getSectMaster()!.id).toBe(members[5].id);
    expect(DiscipleRepository.getPeakMaster('dan')!.id).toBe(members[4].id);
    expect(DiscipleRepository.getPeakMaster('qi')).toBeNull();
    expect(at(0)).toMatchObject({
      status: 'fallen',
      fallenReason: '执行任务堂战斗中陨落',
      fallenAtMonth: 24,
    });
    expect(at(3)).toMatchObject({ identity: 'elder', peak: 'wu', previousIdentity: 'true_disciple' });
    expect(at(6)).toMatchObject({ name: '欧阳小满', surname: '欧阳', starred: true });
    expect(at(7)).toMatchObject({ realm: 12, cultivation: 33.33, boneRoot: 333 });
    expect(at(8)).toMatchObject({ status: 'injured', injuredUntilMonth: 30.5, currentHp: 12.5 });
    expect(at(9).mentor).toMatchObject({ name: '沈无尘', teaching: { totalGain: 9 } });
    expect(DiscipleRepository.getByRosterIndex(0)!.hasAcceptedDisciple).toBe(true);
    expect(at(10).status).toBe('cultivating');
  });

  it('keeps what a member owns apart from another that shares its id', () => {
    // Equal seeds give equal ids, so a search by id couldn't tell the two apart. Their progress
    // has to be kept by stable index, and the test reads them by position.
    const [first, second] = [addRecruit({ seed: 31 }), addRecruit({ seed: 31 })];
    first.skills.wudao = 111;
    second.skills.wudao = 222;
    reloadSave();
    expect(
      listMembers()
        .slice(2)
        .map(({ skills }) => skills.wudao),
    ).toEqual([111, 222]);
  });
});

describe('a stored entry', () => {
  /** Serializes the game, edits the stored entry of the latest recruit and loads it again. */
  function restore(changes: object, change: (save: GameSave) => void = () => {}): DiscipleRecord {
    const member = addRecruit({ seed: 77 });
    // Entries are keyed by stable index written as text. The key is taken before the reload, while
    // the record still belongs to the roster.
    const key = String(DiscipleRepository.getStableIndexOf(member));
    reloadSave(save => {
      const entry = save.disciples[key] as Record<string, unknown>;
      Object.assign(entry, changes);
      // Object.assign would leave a field present with the value undefined; deleting it makes the
      // entry look as if it had never been stored.
      for (const [field, value] of Object.entries(changes)) if (value === undefined) delete entry[field];
      change(save);
    });
    return DiscipleRepository.getById(member.id)!;
  }
  const talent = (slot: number, talentId: string | null = null, grade: string | null = null) => ({
    slot,
    talentId,
    grade,
  });

  it.each([
    ['work ends with the load', { status: 'alchemy' }, { status: 'cultivating' }],
    [
      'a closed activity',
      { status: 'out', currentTask: 'gone' },
      { status: 'cultivating', currentTask: null },
    ],
    ['an injury that is over', { injuredUntilMonth: 9 }, { status: 'cultivating', injuredUntilMonth: 9 }],
    ['an injury that lasts', { injuredUntilMonth: 10.5 }, { status: 'injured' }],
    ['an elder of the main peak', { identity: 'elder', peak: 'main' }, { identity: 'supreme_elder' }],
    ['an unknown rank', { identity: 'toString', peak: 'x' }, { identity: 'outer_disciple', peak: 'main' }],
    ['no loyalty', { loyalty: null }, { loyalty: expect.any(Number) }],
    ['a sect master', { identity: 'sect_master', loyalty: 55 }, { identity: 'supreme_elder', loyalty: 100 }],
    [
      'a switch without months',
      { pendingGongfaId: 'gongfa_fan_universal', gongfaSwitchMonthsLeft: 0 },
      { gongfaSwitchMonthsLeft: 1 },
    ],
    [
      'a switch to nothing',
      { pendingGongfaId: 'x', gongfaSwitchMonthsLeft: 5 },
      { pendingGongfaId: null, gongfaSwitchMonthsLeft: 0 },
    ],
    [
      'unknown equipment',
      { equippedTalismanProductIds: ['x'] },
      { equippedTalismanProductIds: Array(5).fill(null) },
    ],
    ['a blank master', { mentor: { name: ' ' } }, { mentor: { rosterIndex: -1, name: '师父资料缺失' } }],
    [
      'text for numbers',
      { age: 'x', lifespan: {}, realm: null, skills: 5, boneRoot: [] },
      { age: 16, realm: 0 },
    ],
    [
      'too much of everything',
      { pillToxicity: 900, pregnancyCount: 9, boneRoot: 900 },
      { pillToxicity: 100, pregnancyCount: 2, boneRoot: 500 },
    ],
  ])('is normalised: %s', (_, stored, expected) => {
    // Month 10 lies between the two injury cases: one until 9 is over and the member cultivates
    // again, one until 10.5 still lasts.
    loadNewSave({ month: 10 });
    expect(restore(stored)).toMatchObject(expected);
  });

  it('keeps a member on every kind of trip that is under way', () => {
    const open: [string, (save: GameSave) => void][] = [
      [
        'journey_1',
        save => Object.assign(save, { training: { unresolvedActive: { 3: { id: 'journey_1' } } } }),
      ],
      ['task_1', save => save.tasks.active.push({ id: 'task_1' } as ActiveTaskEntry)],
      ['task_recall:2', save => Object.assign(save.tasks, { detachedRetreats: [{ id: 'task_recall:2' }] })],
      [
        'world_auction:3',
        save => {
          const auction = { status: 'returning', playerExpedition: { taskId: 'world_auction:3' } };
          Object.assign(save.world, { auctionEvents: { 3: auction } });
        },
      ],
      [
        'kunlun:4',
        save => Object.assign(save.sect, { kunlunTournament: { edition: 4, departedAtMonth: 2 } }),
      ],
    ];
    // Each pair holds the task id stored with the member and the edit that places the matching
    // trip in the save. With no such trip the member would be sent back to cultivating, as in the
    // case of the closed activity above.
    for (const [currentTask, change] of open) {
      loadNewSave();
      expect(restore({ status: 'out', currentTask }, change)).toMatchObject({ status: 'out', currentTask });
    }
  });

  it('holds the progress that a failed breakthrough left, and no lower realm', () => {
    const [ruler] = listMembers();
    const { realm, cultivation } = ruler;
    // Zero progress in the same realm is a valid state and must not be replaced by the founder's
    // initial cultivation.
    ruler.cultivation = 0;
    reloadSave();
    expect(listMembers()[0]).toMatchObject({ realm, cultivation: 0 });
    // An entry with a lower realm than the founder starts with is not applied: neither the realm
    // nor its cultivation of 5 is taken over, and both initial values return.
    reloadSave(save => Object.assign(save.disciples['0'] as object, { realm: realm - 1, cultivation: 5 }));
    expect(listMembers()[0]).toMatchObject({ realm, cultivation });
  });

  it('recovers talents from either list and from what they gave', () => {
    const [first, second] = ['qinxiu_buchuo', 'xinwu_pangwu'];
    // Slot 3 occurs twice, and the entry with a grade wins over the one without. Slot 1 is empty
    // here and ends up empty although the current list has a talent there. The null and the slot
    // 9, outside 1 to 5, are ignored.
    const saved = [talent(3, first), talent(3, second, 'spirit'), talent(1), null, talent(9, first, 'dao')];
    // Slot 2 appears only in this list and is taken from it.
    const current = [talent(1, first, 'common'), talent(2, first, 'refined')];
    // Neither list mentions slot 5, so its talent is recovered from the recorded bonus. Slot 4
    // occurs nowhere and becomes an empty slot.
    const bonuses = { 5: { talentId: second, grade: 'dao' as const, amount: 0, extraLifespan: 0 } };
    expect(restoreTalentSlots(current, saved, bonuses)).toEqual([
      talent(1),
      talent(2, first, 'refined'),
      talent(3, second, 'spirit'),
      talent(4),
      talent(5, second, 'dao'),
    ]);
  });

  it('is written in place, and entries without a member are removed', () => {
    const save = getCurrentSave()!;
    // Until the roster has been built there is nothing to write, so the result is null instead of
    // an empty state.
    expect(DiscipleRepository.collectProgressState()).toBeNull();
    DiscipleRepository.ensureInitialized();
    // Index 1 is never given to a member, so this entry is removed on writing. The one at 40,
    // beyond the end of the roster, is still there afterwards.
    save.disciples['1'] = {};
    save.disciples['40'] = { name: 'x' };
    const state = DiscipleRepository.collectProgressState()!;
    const entry = state['0'] as DiscipleProgressEntry;
    const { skills, talents } = entry;
    Object.assign(entry, { equippedActiveShentongIds: ['x'] });
    // Puts a number where an object belongs; the next write must replace it with the member's real
    // skills.
    (state['2'] as { skills: unknown }).skills = 5;
    DiscipleRepository.collectProgressState();
    expect(Object.keys(state)).toEqual(['0', '2', '40']);
    // Compares identity, not content: writing updates the existing skills and talents objects
    // instead of creating new ones. The unknown field, on the other hand, is removed.
    expect(entry.skills).toBe(skills);
    expect(entry.talents).toBe(talents);
    expect(entry).not.toHaveProperty('equippedActiveShentongIds');
    expect(Object.keys(skills!)).toEqual([...DISCIPLE_SKILL_LIST]);

    const [ruler, peakMaster] = listMembers();
    ruler.skills.wudao++;
    DiscipleRepository.collectProgressState();
    expect(entry.skills).toEqual(ruler.skills);
    expect(JSON.parse(JSON.stringify(state['2'])).skills).toEqual(peakMaster.skills);

    // The copy has the same content but is another object. The roster was built for the previous
    // save, so nothing is collected until it has been built again.
    GameSaveService.replaceCurrentSave(structuredClone(save));
    expect(DiscipleRepository.collectProgressState()).toBeNull();
  });
});

describe('names', () => {
  it('are changed for the living only, to one that is free', () => {
    const [first, second] = [addRecruit({ seed: 41 }), addRecruit({ seed: 42 })];
    const { name } = first;
    DiscipleRepository.markFallen(first.id);
    // Refused are the name of a fallen member, the member's present name, blank or missing names,
    // and one of five characters.
    for (const refused of [name, second.name, '', '  ', null, '一二三四五']) {
      expect(DiscipleRepository.renameMember(second.id, refused)).toBeNull();
    }
    expect(DiscipleRepository.renameMember(first.id, '新名')).toBeNull();
    // Spaces around the name are removed, and the surname is recognised as two characters long.
    expect(DiscipleRepository.renameMember(second.id, ' 上官云 ')).toMatchObject({
      name: '上官云',
      surname: '上官',
    });

    const names = DiscipleRepository.createNameReservation(['甲']);
    names.add('乙');
    // A reservation covers the names passed in, those added later and those in the roster, the
    // fallen included; only the last one is free.
    expect(['甲', '乙', '上官云', name, '丙'].map(each => names.has(each))).toEqual([
      true,
      true,
      true,
      true,
      false,
    ]);
    DiscipleRepository.expelDisciple(first.id);
    // The same reservation now reports the name as free, so it follows the roster instead of
    // keeping a copy from its creation.
    expect(names.has(name)).toBe(false);
  });
});

describe('categories', () => {
  it('go by title, then by identity; the sect master leads the starred', () => {
    const [a, b, c] = [51, 52, 53].map(seed => addRecruit({ seed }));
    Object.assign(a, { identity: 'true_disciple', position: '圣子', starred: true });
    // The leading space keeps this from matching the title, so the member is sorted by identity
    // and counts as a disciple.
    Object.assign(b, { identity: 'true_disciple', position: ' 圣子' });
    Object.assign(c, { identity: 'wild_cultivator' });
    expect(DiscipleRepository.listByCategory('high_level')).toEqual([...listMembers().slice(0, 2), a]);
    expect(DiscipleRepository.listByCategory('disciple')).toEqual([b]);
    // The founder is starred from the start and comes first in the roster. Moving the sect
    // master's identity to the later member shows that the identity decides who leads the list.
    listMembers()[0].identity = 'elder';
    a.identity = 'sect_master';
    expect(DiscipleRepository.listByCategory('starred')).toEqual([a, listMembers()[0]]);
  });
});

describe('notices', () => {
  const stops: (() => void)[] = [];
  afterEach(() => {
    // splice empties the array while returning its content, so no listener is removed a second
    // time after the next test.
    for (const stop of stops.splice(0)) stop();
    vi.restoreAllMocks();
  });

  it('come in order, and one failing listener harms neither the others nor the save', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    const heard: string[] = [];
    // Builds a listener that records its name and then throws, so every later name in the list
    // proves that the failure was contained.
    const hear = (what: string) => () => {
      heard.push(what);
      throw new Error(what);
    };
    stops.push(
      DiscipleRepository.onFallen(hear('fallen')),
      DiscipleRepository.onChanged(hear('changed')),
      DiscipleRepository.onLoadoutEligibilityChanged(hear('eligible')),
      DiscipleRepository.onMembershipChanged(hear('membership')),
      DiscipleRepository.onChanged(() => heard.push('second')),
    );
    const member = addRecruit({ seed: 61 });
    // The order of the notices doesn't follow the order of registration: 'fallen' was registered
    // first but comes last after a death. splice(0) also clears the list for the next check.
    expect(heard.splice(0)).toEqual(['membership', 'eligible', 'changed', 'second']);
    DiscipleRepository.markFallen(member.id);
    expect(heard.splice(0)).toEqual(['membership', 'changed', 'second', 'fallen']);
    // A second death changes nothing: the result is null and no listener is called.
    expect(DiscipleRepository.markFallen(member.id)).toBeNull();
    expect(heard).toEqual([]);
    expect(error).toHaveBeenCalled();
    reloadSave();
    expect(DiscipleRepository.getById(member.id)).toMatchObject({ status: 'fallen', name: member.name });
  });

  it('are gathered while many members change', () => {
    const heard = vi.fn();
    stops.push(DiscipleRepository.onChanged(heard));
    const [a, b] = listMembers();
    const change = (...members: (DiscipleRecord | undefined)[]) =>
      DiscipleRepository.deferRuntimeNotifications(() => {
        for (const member of members) DiscipleRepository.notifyRuntimeChanged(member);
      });

    // Naming a member twice gives one mention: the listener later gets a and b in the order in
    // which they first appeared.
    change(a, b, a);
    expect(heard).not.toHaveBeenCalled();
    DiscipleRepository.flushDeferredRuntimeNotifications();
    // One notice without a member makes the gathered notice unspecific, so the listener receives
    // undefined instead of a list containing a.
    change(a, undefined);
    DiscipleRepository.flushDeferredRuntimeNotifications();
    // Nothing has been gathered since the last flush, so this one calls nobody.
    DiscipleRepository.flushDeferredRuntimeNotifications();
    expect(heard.mock.calls).toEqual([[[a.id, b.id]], [undefined]]);

    // This notice is still waiting when another game is loaded, and the flush afterwards must not
    // deliver it. Ids that are empty or null cause no call either, so the count stays at two.
    change(a);
    loadNewSave();
    DiscipleRepository.flushDeferredRuntimeNotifications();
    DiscipleRepository.notifyLoadoutEligibilityChanged(['', null]);
    expect(heard).toHaveBeenCalledTimes(2);
  });

  it('cap attributes and keep archived members up to date in the save', () => {
    const member = addRecruit({ seed: 62 });
    DiscipleRepository.markFallen(member.id);
    DiscipleRepository.collectProgressState();
    member.insight = 700;
    // The first recruit has index 3. The repeated index and the null do no harm, and the insight
    // of 700, set on a fallen member, is cut to 500 in the entry.
    DiscipleRepository.notifyRuntimeChangedForRosterIndices([3, null, 3]);
    expect(DiscipleRepository.collectProgressState()).toMatchObject({ 3: { insight: 500 } });
  });
});

describe('work over several frames', () => {
  it('visits members who are alive at their turn, until another game is loaded', () => {
    const [a, b, c, d] = [71, 72, 73, 74].map(seed => addRecruit({ seed }));
    const view = DiscipleRepository.getRuntimeRosterView();
    const walk = DiscipleRepository.iterateNonFallenRoster(view);
    const next = () => walk.next().value;
    // The walk takes the two founders and the first recruit, then pauses, as work spread over
    // frames does.
    expect([next(), next(), next()]).toEqual([view[0], view[1], a]);
    DiscipleRepository.markFallen(b.id);
    DiscipleRepository.expelDisciple(c.id);
    addRecruit({ seed: 75 });
    // Both b and c lost their place among the living before their turn and are passed over. The
    // recruit who joined during the walk isn't visited, so it ends after d.
    expect([next(), next()]).toEqual([d, undefined]);
    // Six places cover the founders and a to d, which leaves out the latest recruit. With the last
    // argument true, the expelled c is included, but the fallen b still isn't.
    expect([...DiscipleRepository.iterateNonFallenRoster(view, 6, true)]).toEqual([
      view[0],
      view[1],
      a,
      c,
      d,
    ]);

    const interrupted = DiscipleRepository.iterateNonFallenRoster(view);
    // A generator runs nothing before its first step, so this call makes sure that the walk has
    // begun in the old game.
    interrupted.next();
    reloadSave();
    DiscipleRepository.ensureInitialized();
    expect(interrupted.next().done).toBe(true);
  });
});
