/*
 * Checks how rosters are generated, repaired and completed in a save, and what depends on them:
 * vacant posts, defectors, the fighters of groups and the player's knowledge of forces. One set of
 * rosters is drawn when the module loads and serves as the reference. Before each test a new save
 * gets a deep copy of one sect's roster and shares the other rosters with the reference. The
 * test's roster variable is the same array as the one in the save, so a test can alter the game
 * through it before it calls the code under test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { generateDisciple } from '../../members/generation/DiscipleGenerator';
import { configureNpcRosterChanged } from '../../members/npc/NpcGrowthRules';
import { createTestSave } from '../../testing';
import { ForceKnowledgeService } from '../forces/ForceKnowledgeService';
import type { WorldNpcGroup } from '../groups/WorldNpcGroup';
import { rehydrateForceRosterGroupReferences } from './ForceGroupLinks';
import { maintainForceRosterPositionsInSave } from './ForcePostMaintenance';
import type { ForceRosterMember } from './ForceRosterMember';
import {
  addDefectedMemberToForceRoster,
  ensureForceRostersInSave,
  ensureForceRostersInSaveSteps,
  FORCE_ROSTER_VERSION,
} from './ForceRosterRepository';

const SECT = 'baihe_shan';

/**
 * Drawing all rosters takes thousands of steps, so it is done once here and not before each test.
 */
const drawn = createTestSave();
ensureForceRostersInSave(drawn);

let save: GameSave;
let roster: ForceRosterMember[];
beforeEach(() => {
  save = createTestSave();
  roster = structuredClone(drawn.world.forceRosters![SECT]);
  // The outer object is new, so a test may replace or delete a force's entry. The members of the
  // other forces still belong to the reference, and a change to one of them would carry over into
  // later tests.
  save.world.forceRosters = { ...drawn.world.forceRosters, [SECT]: roster };
  // Without a version the save would count as outdated, since undefined >= 19 is false, and the
  // first call would replace the copied roster.
  save.world.forceRosterVersion = FORCE_ROSTER_VERSION;
});

/**
 * The odd month and seed are deliberate input for the normalization: 12.5 is stored as 12, and -1
 * becomes 4294967295 through the unsigned shift.
 */
function defect(id: string, realm = 30): boolean {
  const record = { ...generateDisciple({ seed: 5, realm, identity: 'elder', peak: 'dan' }), id };
  return addDefectedMemberToForceRoster(save, SECT, '白鹤山', record, 12.5, -1);
}

const fall = (member: ForceRosterMember) => {
  member.disciple.status = 'fallen';
};
/**
 * Filters at the time of the call, so deaths and promotions made earlier in a test are taken into
 * account.
 */
const holdersOf = (positionId: string) =>
  roster.filter(member => member.positionId === positionId && member.disciple.status !== 'fallen');

describe('the rosters of a game', () => {
  it('are generated once, with progress reports', () => {
    const fresh = createTestSave();
    const shares = [...ensureForceRostersInSaveSteps(fresh)];
    expect(shares.length).toBeGreaterThan(4000);
    // The first share is compared with 0, so it must be above it. Each later one must exceed its
    // predecessor, and none may pass 1.
    expect(shares.every((share, i) => share > (shares[i - 1] ?? 0) && share <= 1)).toBe(true);
    expect(fresh.world.forceRosterVersion).toBe(FORCE_ROSTER_VERSION);
    expect(fresh.world.forceRosters).toEqual(drawn.world.forceRosters);
    const before = fresh.world.forceRosters;
    ensureForceRostersInSave(fresh);
    // Identity matters here: an equal but newly generated object would mean that the second call
    // had done the work again.
    expect(fresh.world.forceRosters).toBe(before);
  });

  // Each entry spoils one thing that the check looks for. The weak member, for instance, has to
  // fall below 0.5 * 40 = 20 times the stat coefficient of its realm.
  it.each<[string, () => void]>([
    ['of an earlier version', () => (save.world.forceRosterVersion = 18)],
    [
      'beyond what gifts allow',
      () => Object.assign(roster.find(member => member.aptitudeTier === 'T2')!.disciple, { realm: 15 }),
    ],
    ['with a spirit root that does not exist', () => (roster[3].disciple.spiritRootId = 'wrong')],
    [
      'far too weak',
      () => Object.assign(roster[0].disciple, { innateBodyStatMultiplier: 0.1, currentGongfaId: null }),
    ],
  ])('are regenerated when they are %s, keeping defectors', (_, damage) => {
    // Realm 60 would be implausible for many members, but defectors are exempt from the check, so
    // the damage below is what triggers the regeneration.
    defect('member_a', 60);
    damage();
    ensureForceRostersInSave(save);
    // Kept defectors are appended after the generated members, so the reversed copy starts with
    // the defector. The roster has to be read from the save again, because regeneration has
    // replaced the array that the variable holds.
    const [defector, ...others] = save.world.forceRosters![SECT].toReversed();
    expect(defector).toMatchObject({ origin: 'player_defector', disciple: { id: 'member_a' } });
    expect(others.toReversed()).toEqual(drawn.world.forceRosters![SECT]);
    expect(save.world.forceRosterVersion).toBe(FORCE_ROSTER_VERSION);
  });

  it('are only completed once their members have started to evolve', () => {
    // Even an empty object counts as evolution that has begun. It outweighs the old version
    // number, so existing rosters stay and only missing ones are generated.
    save.world.forceEvolutionById = {};
    save.world.forceRosterVersion = 18;
    roster[5].disciple.name = '改名者';
    delete save.world.forceRosters!.kunlun_shengdi;
    ensureForceRostersInSave(save);
    expect(save.world.forceRosters![SECT][5].disciple.name).toBe('改名者');
    // A force generated alone must get the same members as in the full run, so its result can't
    // depend on the forces drawn before it.
    expect(save.world.forceRosters!.kunlun_shengdi).toEqual(drawn.world.forceRosters!.kunlun_shengdi);
    expect(save.world.forceRosterVersion).toBe(FORCE_ROSTER_VERSION);
  });
});

describe('a vacant post', () => {
  it('goes to the strongest of those below it who can be spared', () => {
    const elder = roster.find(member => member.positionId === 'elder')!;
    // Makes this elder a tempting but wrong choice: strong at realm 39, yet already in a post from
    // which nobody should be taken for the heir's.
    elder.positionId = 'supreme_elder';
    elder.disciple.realm = 39;
    fall(holdersOf('sect_heir')[0]);
    expect(holdersOf('peak_master').length).toBeGreaterThan(0);
    // Collected before the post is filled, since the promotion changes the holders. A post with a
    // single living holder is left out, as that holder can't be spared.
    const candidates = ['elder', 'true_disciple', 'inner_disciple', 'outer_disciple']
      .map(holdersOf)
      .filter(holders => holders.length > 1)
      .concat(holdersOf('peak_master').length > 1 ? [holdersOf('peak_master')] : [])
      .flat();
    const highest = Math.max(...candidates.map(({ disciple }) => disciple.realm));
    expect(maintainForceRosterPositionsInSave(save, SECT)).toBe(true);
    const [heir] = holdersOf('sect_heir');
    expect(heir).not.toBe(elder);
    expect(heir.disciple).toMatchObject({
      realm: highest,
      position: 'sect_heir',
      identity: 'true_disciple',
    });
    // A second run finds nothing to fill and must report no change.
    expect(maintainForceRosterPositionsInSave(save, SECT)).toBe(false);
  });

  it('stays vacant when nobody can be spared, or the force has fallen', () => {
    fall(holdersOf('sect_master')[0]);
    save.world.forceRuntimeById[SECT] = { status: 'defeated', headquartersCellId: 'cell' };
    // Without a force id the call isn't limited to this sect, so false also requires that the
    // shared rosters need no change.
    expect(maintainForceRosterPositionsInSave(save)).toBe(false);
    save.world.forceRuntimeById = {};
    const [only] = holdersOf('elder');
    // Leaves one elder as the sole survivor. Promoting them would only move the gap to another
    // post.
    for (const member of roster) if (member !== only) fall(member);
    expect(maintainForceRosterPositionsInSave(save)).toBe(false);
    expect(only.positionId).toBe('elder');
  });
});

describe('a defector', () => {
  it('is taken in once, as a newcomer with a record of its own', () => {
    const changed = vi.fn();
    configureNpcRosterChanged(changed);
    expect([defect('member_a'), defect('member_a')]).toEqual([true, false]);
    // The callback is global, so it is replaced before later tests can reach this mock.
    configureNpcRosterChanged(() => {});
    // One call for two attempts: the rejected duplicate returns before the notification.
    expect(changed.mock.calls).toEqual([[SECT]]);
    // Realm 30 is above the T3 limit of 22 and within the T4 limit of 39, hence T4. The identity
    // and peak given to the record are overwritten.
    expect(roster.at(-1)).toMatchObject({
      seed: 4294967295,
      aptitudeTier: 'T4',
      positionId: null,
      joinedAtMonth: 12,
      disciple: { identity: 'outer_disciple', peak: 'main', status: 'idle', location: '白鹤山' },
    });
    // No roster is kept under this id, so the record is refused whatever it contains.
    const record = generateDisciple({ seed: 1 });
    expect(addDefectedMemberToForceRoster(save, 'player', '', record, 0, 1)).toBe(false);
  });
});

describe('fighters of a force', () => {
  it('share the record of the roster after a load', () => {
    const [a, b, c] = roster;
    const groupOf = (members: object[]) =>
      ({ id: 'g', sourceForceId: SECT, members }) as unknown as WorldNpcGroup;
    // Refers to a member who is not in the roster. Of its two uses below, the one without a record
    // is dropped and the other keeps the record it brought, so five fighters become four.
    const gone = { id: `force-member:${SECT}:npc_gone`, seed: 1 };
    const group = groupOf([
      { id: 'x', seed: 0, sourceForceMemberId: a.disciple.id },
      { id: `force-member:${SECT}:${b.disciple.id}`, seed: 0 },
      { id: 'y', seed: c.seed, disciple: structuredClone(c.disciple) },
      gone,
      { ...gone, disciple: { id: 'npc_gone' } },
    ]);
    const wild = { id: 'wild', members: [{ id: 'z' }] } as unknown as WorldNpcGroup;
    save.world.wildNpcGroups = { g: group, wild };
    expect(rehydrateForceRosterGroupReferences(save)).toBe(true);
    expect(group.members.map(member => member.disciple)).toEqual([
      a.disciple,
      b.disciple,
      c.disciple,
      { id: 'npc_gone' },
    ]);
    // The clone must give way to the roster's own object. Equality alone would not show this, and
    // a separate copy would miss later changes to the member.
    expect(group.members[2].disciple).toBe(c.disciple);

    const text = JSON.stringify(save.world.wildNpcGroups);
    // Linked records are left out of the saved text, so they have to be linked again after each
    // load.
    expect(text).not.toContain(a.disciple.name);
    save.world.wildNpcGroups = JSON.parse(text);
    // Returns false although the next line finds the record linked again, so linking alone does
    // not count as a change.
    expect(rehydrateForceRosterGroupReferences(save)).toBe(false);
    expect(save.world.wildNpcGroups!.g.members[0].disciple).toBe(a.disciple);
  });
});

describe('what the player knows of the forces', () => {
  it('grows, and notifies only listeners of the same game', () => {
    const listener = vi.fn();
    const stop = ForceKnowledgeService.onChanged(listener);
    ForceKnowledgeService.markForceKnown(SECT);
    // No game is loaded yet, so the list is empty, and the mark above must not reach the listener
    // or the save.
    expect(ForceKnowledgeService.getForceMembers(SECT)).toEqual([]);

    GameSaveService.replaceCurrentSave(save);
    for (const id of ['qixia_danzong', SECT, SECT, 'player']) ForceKnowledgeService.markForceKnown(id);
    // Four marks give two calls: the repeated sect and the player's own id change nothing.
    expect(listener).toHaveBeenCalledTimes(2);
    expect(save.world.knownForceIds).toEqual(['qixia_danzong', SECT]);
    expect(ForceKnowledgeService.listKnownForces().map(({ id }) => id)).toEqual(['qixia_danzong', SECT]);
    expect(ForceKnowledgeService.getForceMembers(SECT)).toBe(roster);
    // The method is passed detached from its service, so it must work without its receiver.
    expect(['none', 'player', '', SECT].map(ForceKnowledgeService.isRegisteredForceOwner)).toEqual([
      false,
      false,
      false,
      true,
    ]);

    let callsDuringMonth = 0;
    const stopMonth = GameTimeService.onMonthPassed(() => {
      ForceKnowledgeService.markForceKnown('danxia_men');
      ForceKnowledgeService.notifyRosterChanged();
      // Starts at 0 and must end at 2, which proves both that the callback ran and that the two
      // new notifications were held back until the month was settled.
      callsDuringMonth = listener.mock.calls.length;
    }, 'WorldNpcEvolution');
    GameTimeService.setSpeed(1);
    GameTimeService.tick(1.5);
    GameTimeService.finishMonthSettlementImmediately();
    expect([callsDuringMonth, listener.mock.calls.length]).toEqual([2, 4]);
    stopMonth();
    stop();
    // The services outlive the test, so the listeners and the current save are removed again.
    GameSaveService.replaceCurrentSave(null);
  });
});
