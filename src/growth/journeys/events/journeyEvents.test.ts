/*
 * Checks what travelling members meet on a journey: the event catalog, the chance formulas, rare
 * growth, lessons and gathering, wild fights and quarrels with another force. The scenario tests
 * start a sect, send a member off and then drive the event functions directly, steering the
 * outcome with chosen seeds, a fixed list of draws or a changed realm. They read the result from
 * journey logs, stored progress and the other side's state. The expected texts and event ids are
 * exact, so a change to catalog order, wording or limits shows up here.
 */
import { describe, expect, test } from 'vitest';
import { mulberry32 } from '../../../base/random';
import { finishSteps } from '../../../core/time/steps';
import { ForceRelationService } from '../../../diplomacy/ForceRelationService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { currentSave, passMonths, readToasts, reloadGame } from '../../../testing';
import { sendOnJourney, startSectOfTravellers } from '../../../testing/journeys';
import { NO_OWNER } from '../../../world/cells/WorldCell';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { TRAINING_EVENT_BY_ID, TRAINING_EVENTS } from '../DiscipleTrainingCatalog';
import { DiscipleTrainingService as Journeys } from '../DiscipleTrainingService';
import type { Traveller } from '../travel/JourneyLand';
import { getEncounterChance, getEscapeChance } from './EncounterRules';
import { beginWildFight, tryEncounter } from './encounters';
import { advanceFight } from './fights';
import { getLessonSuccessChance, resolvePendingEvent } from './journeyEvents';
import { grantRareGrowth } from './journeyGrowth';

const getLastLog = ({ journey }: Traveller) => journey.logs.at(-1)!;

test('the catalog has 128 events in their fixed order, each with a sentence of its own', () => {
  expect(new Set(TRAINING_EVENTS.map(({ activity }) => activity)).size).toBe(128);
  // Index 8 pins where the boneRoot events begin and 112 where the general ones do, so an event
  // inserted earlier in the list fails here.
  expect([0, 8, 112, 127].map(index => TRAINING_EVENTS[index].id)).toEqual([
    'training_cultivation_1',
    'training_boneRoot_1',
    'training_common_herb',
    'training_common_fortunate',
  ]);
  expect(TRAINING_EVENT_BY_ID.get('training_wudao_5')).toMatchObject({
    months: 2,
    difficulty: 57,
    check: 'insight',
  });
});

// The first two rows show the lesson formula inside and outside its bounds: 0.5 + 75 / 250 is 0.8,
// while 0.5 - 90 / 250 would be 0.14 and is lifted to 0.2.
test.each([
  [getLessonSuccessChance(100, 25), 0.8],
  [getLessonSuccessChance(0, 90), 0.2],
  [getEncounterChance({ level: 3, alignment: 'righteous' }, 3), 0.75],
  [getEncounterChance({ level: 4, alignment: 'demonic' }, 3), 0.3 / 0.95],
  [getEscapeChance(1000, 2000, 0), 0.65],
])('chance %#', (actual, expected) => expect(actual).toBeCloseTo(expected));

test('rare growth stops at the limit of the realm', async () => {
  const [member] = await startSectOfTravellers(1);
  const traveller = sendOnJourney(member);
  // Eight points already gained leave two of the ten that the first realm allows, so the first
  // grant fills the limit and the second returns the explanation instead.
  Journeys.getProgress(member.id).rareGained.insight = 8;
  expect([0, 1].map(() => grantRareGrowth(traveller, 'insight', () => 0.9))).toEqual([
    '奇遇额外提升天资2点，不占普通历练额度。',
    '天资历练奇遇累计提升已达当前境界10点上限。突破筑基：普通、奇遇上限各15。',
  ]);
  // Rare points are counted apart from ordinary ones, so the full ordinary allowance is still
  // open.
  expect(Journeys.getRemainingNormalGrowth(member, 'insight')).toBe(10);
});

test("an event's seed decides it: success brings insight or a herb, failure nothing", async () => {
  const [member] = await startSectOfTravellers(1);
  const traveller = sendOnJourney(member);
  const { journey, land } = traveller;
  // The cell must not be the home cell, because resolvePendingEvent drops an event there without
  // any reward.
  const { id: cellId } = land.cells
    .getCells()
    .find(cell => land.matches(cell, 'herb') && !land.isHome(cell.id))!;
  const resolve = (id: string, succeeds: boolean) => {
    const seeds = Array.from({ length: 99 }, (_, seed) => seed);
    // The success chance is clamped to 0.2 to 0.85, so a first draw below 0.2 succeeds and one
    // above 0.85 fails whatever the member's attribute is.
    const seed = seeds.find(each => (succeeds ? mulberry32(each)() < 0.2 : mulberry32(each)() > 0.85))!;
    journey.pendingEvent = { id, cellId, seed };
    resolvePendingEvent(traveller);
  };
  resolve('training_common_herb', false);
  expect(journey.items).toEqual({});
  resolve('training_common_herb', true);
  expect(Object.values(journey.items)).toEqual([1]);
  resolve('training_cultivation_2', true);
  // Insight lasts 60 months from the current month, so 60 here also means that the calendar still
  // stands at month 0.
  expect(Journeys.getProgress(member.id).insightUntilMonth).toBe(60);
});

describe('fights', () => {
  async function meetWildGroup(realm: number): Promise<Traveller> {
    const [member] = await startSectOfTravellers(1);
    const traveller = sendOnJourney(member);
    const { cells } = traveller.land;
    // The realm is the one thing that differs between the weak and the strong traveller; it has to
    // be set before the fight begins.
    member.realm = realm;
    const cell = cells
      .getCells()
      .find(
        each => !each.isWater && each.owner === NO_OWNER && cells.getResourcePreview(each).danger === '中',
      )!;
    // beginWildFight is a generator and does nothing until its steps are run.
    finishSteps(beginWildFight(traveller, cell));
    return traveller;
  }

  test('a weak traveller avoids a wild group', async () => {
    expect(getLastLog(await meetWildGroup(1)).title).toBe('避开强敌');
  });

  test('a strong one beats it within the month, also after a reload, and turns home', async () => {
    const { journey, member } = await meetWildGroup(60);
    // The group id is taken while the fight is still on, since the enemies are looked up by it
    // after the month has passed.
    const { groupId } = journey.combat!;
    await reloadGame();
    await passMonths(1);
    // The journey is fetched again by member id, because the object from before the reload is not
    // the one in the loaded save.
    expect(Journeys.getJourney(member.id)).toMatchObject({
      phase: 'returning',
      returnReason: 'combat_victory',
    });
    for (const { disciple } of WorldNpcGenerator.getExistingGroup(groupId)!.members) {
      expect(disciple).toMatchObject({ currentTask: null, currentHp: 0 });
    }
  });

  test('a recall ends a fight as a retreat and frees the enemies', async () => {
    const { journey, member } = await meetWildGroup(60);
    const { members } = WorldNpcGenerator.getExistingGroup(journey.combat!.groupId)!;
    Journeys.recall(member.id);
    // The order matters: the fight is closed first, then the recall is logged, then the way home
    // begins.
    expect(journey.logs.slice(-3).map(({ title }) => title)).toEqual(['战斗结束', '宗门召回', '奉召归宗']);
    expect(members.filter(({ disciple }) => disciple.currentTask)).toEqual([]);
  });

  test('a quarrel costs favour, starts the cooldown and can turn into a fight that the member loses', async () => {
    const [member] = await startSectOfTravellers(1, { forceRosters: true, sectLevel: 12 });
    const traveller = sendOnJourney(member);
    const { journey, land } = traveller;
    // The fallback to 0 skips cells whose owner has no force definition.
    const cell = land.cells.getCells().find(({ owner }) => (getForceDefinition(owner)?.level ?? 0) >= 8)!;
    const [peer, ...weaker] = land.listPeers(cell).sort((a, b) => b.realm - a.realm);
    // With the weaker peers out, the strongest is left as the opponent, which makes the member's
    // defeat dependable.
    for (const other of weaker) other.status = 'out';
    const { location } = peer;
    const before = ForceRelationService.getPlayerFavor(cell.owner);
    // The peer, an encounter, unfriendly, of size 1, the first flavour, a conflict, no escape.
    const draws = [0, 0, 0.99, 0, 0, 0, 0, 0.99];
    // The draws are consumed in the order in which the encounter code asks for them, so an added
    // or moved random call there shifts the meaning of every later number.
    expect(tryEncounter(traveller, cell, () => draws.shift()!)).toBe(true);
    expect(ForceRelationService.getPlayerFavor(cell.owner)).toBe(before - 1);
    expect(currentSave().world.knownForceIds).toContain(cell.owner);
    expect(readToasts().at(-1)).toContain('历练·冲突交战');
    // A draw of 0 let the first encounter through, so the refusal here does not come from the
    // roll.
    expect(tryEncounter(traveller, cell, () => 0)).toBe(false);

    // During the fight the peer's task holds the journey id; afterwards the peer must be free
    // again and in the same place as before.
    expect(peer.currentTask).toBe(journey.id);
    while (journey.combat) advanceFight(traveller);
    expect(peer).toMatchObject({ currentTask: null, location });
    // Defeat can end in death or in a serious injury, and both are accepted. Death closes the
    // journey, while an injured member still has an active one.
    const isFallen = DiscipleRepository.getById(member.id)!.status === 'fallen';
    expect(journey.logs.map(({ title }) => title)).toContain(isFallen ? '战斗陨落' : '战斗重伤');
    expect(Journeys.listActive()).toHaveLength(isFallen ? 0 : 1);
  }, 30_000);
});
