/*
 * Checks how a member's technique changes: on request, month by month, automatically and after a
 * new post. `PeakGongfaResolver.resolve` is stubbed to return `proposal`, so a test decides which
 * technique is on offer and checks only whether it is taken. The shared variables are set anew
 * before each test, and tests write straight into `member` to reach a state without playing up to
 * it. Switches that are not immediate show in `pendingGongfaId`, others in `currentGongfaId`.
 */
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Grade } from '../../base/Grade';
import { GONGFA_CATALOG, UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { addRecruit, currentSave, loadNewSave, reloadSave } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { describeSwitchAtNewPost } from '../screens/describeSwitchAtNewPost';
import { GongfaAssignment } from './GongfaAssignment';
import { PeakGongfaResolver } from './PeakGongfaResolver';

/**
 * Technique ids by grade, all of the fire attribute. Entries of the same grade in the two tables
 * differ in focus, which is what the tests of equal grades need. A grade missing from the
 * catalogue throws here, before a test runs.
 */
const [fire, otherFire] = ['combat', 'alchemy'].map(
  focus =>
    Object.fromEntries(
      ['common', 'refined', 'spirit', 'treasure', 'immortal'].map(grade => [
        grade,
        GONGFA_CATALOG.find(
          each => each.grade === grade && each.attribute === 'fire' && each.focus === focus,
        )!.id,
      ]),
    ) as Record<Grade, string>,
);
/**
 * Doesn't fit the recruit's fire root, until a test changes that root to ice.
 */
const ice = GONGFA_CATALOG.find(({ attribute }) => attribute === 'ice')!.id;

let member: DiscipleRecord;
/**
 * Read at every call of the stub, so a test can change the offer midway.
 */
let proposal: string | null;
let heard: ReturnType<typeof vi.fn<() => void>>;
let stop: () => void;

beforeEach(() => {
  proposal = null;
  loadNewSave();
  // Only `resolve` is replaced. `getPriority` still reads the save, which the tests of a new peak
  // rely on.
  vi.spyOn(PeakGongfaResolver, 'resolve').mockImplementation(() => proposal ?? '');
  member = addRecruit({ seed: 3, spiritRootId: 'fire' });
  heard = vi.fn<() => void>();
  // Added after the recruit has joined, so nothing that joining reports is counted.
  stop = DiscipleRepository.onChanged(heard);
});
afterEach(() => {
  stop();
  GameSaveService.replaceCurrentSave(null);
});
afterAll(() => vi.restoreAllMocks());

/**
 * Looks the member up by id at each call, so it still works after `member` has been fetched again.
 */
const request = (id: string) => DiscipleRepository.requestGongfaSwitch(member.id, id);

describe('a switch requested by the player', () => {
  it.each([
    [0, 'refined', 1],
    [10, 'refined', 5],
    [30, 'immortal', 61],
  ] as const)('from realm %i to a %s technique takes %i months', (realm, grade, months) => {
    // With a technique already in place the request has to queue. Without one it would take effect
    // at once, whatever the realm.
    Object.assign(member, { realm, currentGongfaId: fire.common });
    expect(request(fire[grade])).toEqual({ member, targetId: fire[grade], months });
    expect(member).toMatchObject({ currentGongfaId: fire.common, pendingGongfaId: fire[grade] });
    // `assignOrQueue` doesn't notify, so the one call comes from `requestSwitch`.
    expect(heard).toHaveBeenCalledOnce();
  });

  it('is immediate without a technique and does nothing for the current one', () => {
    expect(request(fire.common)?.months).toBe(0);
    expect(member.currentGongfaId).toBe(fire.common);
    // Asking for the current technique is answered, not refused, but changes nothing and so isn't
    // reported a second time.
    expect(request(fire.common)?.months).toBe(0);
    expect(heard).toHaveBeenCalledOnce();
  });

  it('is refused to the dead', () => {
    DiscipleRepository.markFallen(member.id);
    expect(request(fire.common)).toBeNull();
    expect(member.currentGongfaId).toBeNull();
  });

  it('is refused for what is unknown, unfit or outgrown, and while another runs', () => {
    expect([request('x'), request(ice)]).toEqual([null, null]);
    // Realm 20 is above the cap of the common technique, which is fine again at realm 5.
    member.realm = 20;
    expect(request(fire.common)).toBeNull();
    member.realm = 5;
    // The first request fills the gap at once, and the second starts a real switch. While that
    // runs even the technique still being practised is refused.
    request(fire.common);
    request(fire.spirit);
    expect([request(fire.common), request(fire.refined)]).toEqual([null, null]);
  });
});

describe('the months of a switch', () => {
  // Sets the switch up by hand, so its length doesn't depend on the catalogue's durations.
  const begin = (months: number) =>
    Object.assign(member, {
      currentGongfaId: fire.common,
      pendingGongfaId: fire.refined,
      gongfaSwitchMonthsLeft: months,
    });
  const advance = (months: number) => DiscipleRepository.advanceGongfaSwitch(member, months);

  it('are lost to cultivation, the rest is given back', () => {
    begin(5);
    expect(advance(1)).toBe(0);
    expect(member.gongfaSwitchMonthsLeft).toBe(4);
    expect(heard).not.toHaveBeenCalled();
    // Of the 5 months 4 are left. The switch uses those and returns 6 - 4 = 2 for cultivation.
    expect(advance(6)).toBe(2);
    expect(member).toMatchObject({ currentGongfaId: fire.refined, pendingGongfaId: null });
    // With no switch running, positive months come back whole, while zero and negative ones give
    // 0.
    expect([advance(3), advance(0), advance(-2)]).toEqual([3, 0, 0]);
    expect(heard).toHaveBeenCalledOnce();
  });

  it('are given back whole when the root no longer allows the technique', () => {
    begin(5);
    member.spiritRootId = 'ice';
    // Fitness is checked before months are deducted, so all 3 return. The old technique stays,
    // although the new root doesn't suit it either.
    expect(advance(3)).toBe(3);
    expect(member).toMatchObject({
      currentGongfaId: fire.common,
      pendingGongfaId: null,
      gongfaSwitchMonthsLeft: 0,
    });
  });
});

describe('automatic assignment', () => {
  // Clears any switch left by the previous call, since a switching member is skipped. The result
  // is the pending technique if there is one, because only a member without a technique changes at
  // once.
  const reconcile = (current: string | null, proposed: string | null, collected?: string[]) => {
    Object.assign(member, { currentGongfaId: current, pendingGongfaId: null, gongfaSwitchMonthsLeft: 0 });
    proposal = proposed;
    GongfaAssignment.refresh(collected);
    return member.pendingGongfaId ?? member.currentGongfaId;
  };

  it('fills gaps and rises in grade, never sideways or down', () => {
    expect(reconcile(null, fire.common)).toBe(fire.common);
    // Unless the player chose it, the universal technique counts as a gap, and so does one that is
    // unfit or unknown. Grades aren't compared then.
    expect(reconcile(UNIVERSAL_FAN_GONGFA.id, fire.common)).toBe(fire.common);
    expect(reconcile(ice, fire.common)).toBe(fire.common);
    expect(reconcile('unknown', fire.common)).toBe(fire.common);
    expect(reconcile(fire.spirit, otherFire.spirit)).toBe(fire.spirit);
    expect(reconcile(fire.spirit, fire.refined)).toBe(fire.spirit);
    expect(reconcile(fire.spirit, fire.treasure)).toBe(fire.treasure);
    expect(reconcile(fire.spirit, null)).toBe(fire.spirit);
  });

  it('is moved by new techniques only when one of them is better', () => {
    // Refined is below spirit, so the better offer isn't even looked up.
    expect(reconcile(fire.spirit, fire.treasure, [fire.refined])).toBe(fire.spirit);
    // Unknown ids are dropped, and an empty list ends the refresh before it reaches a member.
    expect(reconcile(fire.spirit, fire.treasure, ['unknown'])).toBe(fire.spirit);
    // One better find is enough to trigger the change, but the technique taken is the one
    // proposed, not the one found.
    expect(reconcile(fire.spirit, fire.treasure, [ice, otherFire.treasure])).toBe(fire.treasure);
  });

  it('takes up a technique found during a settlement before that settlement ends', () => {
    GongfaAssignment.ensureStarted();
    member.currentGongfaId = fire.common;
    proposal = fire.treasure;
    // If the listener is called while a settlement runs, it adds one step per member to it.
    // Finishing the settlement must therefore run those steps too.
    GameTimeService.enqueueSimulationInitialization(() => ScriptureRepository.collect(fire.treasure), 'find');
    GameTimeService.finishMonthSettlementImmediately();
    expect(member.pendingGongfaId).toBe(fire.treasure);
    expect(heard).toHaveBeenCalled();
  });

  it('leaves the dead, the departed and those who are switching alone', () => {
    request(fire.common);
    request(fire.spirit);
    proposal = fire.immortal;
    GongfaAssignment.refresh();
    expect(member.pendingGongfaId).toBe(fire.spirit);
    DiscipleRepository.markFallen(member.id);
    // Death has cleared the switch, and the refresh must not start another with the immortal
    // technique still on offer.
    GongfaAssignment.refresh();
    expect(member).toMatchObject({ currentGongfaId: fire.common, pendingGongfaId: null });
  });

  it('looks at all members over several turns, and gives up for a newer run or another game', async () => {
    for (let seed = 100; seed < 150; seed++) addRecruit({ seed, spiritRootId: 'fire' });
    const start = () => DiscipleRepository.refreshAllAutomaticGongfaAssignments();
    proposal = fire.common;
    heard.mockClear();
    // Both runs take their number before their first wait, so the older one finds itself outdated
    // on its first turn and returns 0 without notifying.
    const runs = [start(), start()];
    // A run waits a turn before its first member, so nothing has changed yet.
    expect(member.currentGongfaId).toBeNull();
    // 51 recruits and the two founders, who have fire in their roots as well.
    expect(await Promise.all(runs)).toEqual([0, 53]);
    expect(heard).toHaveBeenCalledOnce();

    proposal = fire.refined;
    const run = start();
    // The save is replaced while the run waits for its first turn, so it stops before changing
    // anybody.
    reloadSave();
    expect(await run).toBe(0);
  });

  it.each([
    ['treasure', 'common', null],
    ['common', 'treasure', fire.treasure],
  ] as const)('at a new peak or office, from %s with %s on offer: %s', (current, offered, pending) => {
    const { id } = member;
    // The order matters: each move leaves the member in the post that the next one starts from,
    // such as an elder before the dismissal.
    const moves = [
      () => DiscipleRepository.assignDiscipleToPeak(id, 'wu'),
      () => DiscipleRepository.appointPeakElder(id, 'wu'),
      () => DiscipleRepository.removePeakElder(id),
      () => DiscipleRepository.appointPeakMaster(id, 'wu'),
      () => DiscipleRepository.removePeakMaster(id),
      () => DiscipleRepository.setRegularDiscipleIdentity(id, 'inner_disciple', 'main'),
      () => DiscipleRepository.appointPeakMaster(id, 'wu'),
      () => DiscipleRepository.recallMemberToMainPeak(id),
    ];
    proposal = fire[offered];
    for (const move of moves) {
      Object.assign(member, { currentGongfaId: fire[current], pendingGongfaId: null });
      // A refused move would leave nothing pending and pass the first row for the wrong reason.
      expect(move()).not.toBeNull();
      expect(member.pendingGongfaId).toBe(pending);
    }
  });

  it.each([
    ['takes up the craft of a new peak', 'dan', null, 'suitability', otherFire.common],
    ['ignores what serves another craft than the peak', 'qi', null, 'suitability', null],
    ['keeps what the player chose', 'dan', 'common', 'suitability', null],
    ['keeps everything while only grades count', 'dan', null, 'grade', null],
  ] as const)('at equal grade %s, as foretold', (_, peak, chosenGongfaGrade, gongfaPriority, pending) => {
    currentSave().memberSettings.gongfaPriority = gongfaPriority;
    Object.assign(member, { currentGongfaId: fire.common, chosenGongfaGrade });
    proposal = otherFire.common;
    // Asked before the move, since it must announce the same switch that the move then starts.
    const foretold = describeSwitchAtNewPost(member, peak);
    expect(foretold).toEqual(pending && expect.stringContaining('修为停增1个月'));
    DiscipleRepository.assignDiscipleToPeak(member.id, peak, 'auto');
    expect(member.pendingGongfaId).toBe(pending);
    expect(describeSwitchAtNewPost(member, peak)).toBeNull();
    DiscipleRepository.recallMemberToMainPeak(member.id);
    // Without a pending id the member no longer counts as switching, so the appointment as master
    // is judged afresh.
    member.pendingGongfaId = null;
    DiscipleRepository.appointPeakMaster(member.id, peak);
    expect(member.pendingGongfaId).toBe(pending);
  });

  // Unlike a new post, staying on the peak offers no exchange at equal grade, even for the peak's
  // own craft.
  it('leaves an elder who is dismissed and stays on the peak a technique of equal grade', () => {
    DiscipleRepository.assignDiscipleToPeak(member.id, 'dan');
    DiscipleRepository.appointPeakElder(member.id, 'dan');
    member.currentGongfaId = fire.common;
    proposal = otherFire.common;
    DiscipleRepository.removePeakElder(member.id);
    expect(member).toMatchObject({ peak: 'dan', pendingGongfaId: null });
  });
});

describe('a technique chosen by hand', () => {
  // The reload builds new records, so `member` has to be fetched again or the checks would read
  // the old one.
  const load = () => {
    reloadSave();
    GongfaAssignment.refresh();
    member = DiscipleRepository.getById(member.id)!;
  };

  beforeEach(() => {
    // The choice is stored with the highest grade the member could have had. Here that is spirit,
    // even when the common technique is chosen.
    ScriptureRepository.collectMany([fire.common, fire.spirit]);
    member.currentGongfaId = fire.spirit;
    proposal = fire.spirit;
  });

  it.each([fire.common, UNIVERSAL_FAN_GONGFA.id])(
    '(%s) outlasts a load and a new peak, until something higher than all that there was is found',
    id => {
      request(id);
      DiscipleRepository.advanceGongfaSwitch(member, 99);
      load();
      DiscipleRepository.assignDiscipleToPeak(member.id, 'wu');
      // Another spirit technique doesn't exceed the stored grade, so the choice stands. Treasure
      // does, and replaces it.
      GongfaAssignment.refresh([otherFire.spirit]);
      expect(member).toMatchObject({ currentGongfaId: id, pendingGongfaId: null });
      proposal = fire.treasure;
      GongfaAssignment.refresh([fire.treasure]);
      expect(member.pendingGongfaId).toBe(fire.treasure);
    },
  );

  it.each<[string, () => unknown]>([
    ['the death', () => DiscipleRepository.markFallen(member.id)],
    [
      'a new root',
      () => {
        member.spiritRootId = 'ice';
        DiscipleRepository.advanceGongfaSwitch(member, 1);
        member.spiritRootId = 'fire';
      },
    ],
  ])('no longer counts when %s of the member ends the switch to it', (_, end) => {
    member.currentGongfaId = fire.common;
    request(fire.spirit);
    end();
    // Makes the fallen member eligible again. Had the stored spirit grade survived, the spirit
    // technique on offer wouldn't count as higher than it and nothing would be pending.
    member.status = 'cultivating';
    GongfaAssignment.refresh();
    expect(member.pendingGongfaId).toBe(fire.spirit);
  });

  // An unfit technique is replaced whatever grade was stored with the choice.
  it('gives way when the root no longer allows it', () => {
    request(fire.common);
    DiscipleRepository.advanceGongfaSwitch(member, 99);
    member.spiritRootId = 'ice';
    proposal = ice;
    load();
    expect(member.pendingGongfaId).toBe(ice);
  });
});
