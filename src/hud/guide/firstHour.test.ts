import { expect, it, vi } from 'vitest';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { Input, SceneDirector, View } from '../../engine';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { lookOver } from '../../shell/debug/lookOver';
import { createPresetStartSetupResult, START_PRESETS } from '../../shell/story/founding/StartPresets';
import {
  addCultivator,
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  play,
  readToasts,
  reloadGame,
  startGame,
} from '../../testing';
import { playQuestTo, skipQuestTo, startQuest } from '../../testing/opening/quest';
import { chooseNextTap } from '../../testing/opening/questPlayer';
import { listFreeNeighbors } from '../../testing/teams';
import { giveCell, listSectIds } from '../../testing/wars';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { findCellInView } from '../../worldmap/shapes/cellEdges';
import { WorldMapTilePreview } from '../../worldmap/WorldMapTilePreview';
import { MainQuestGuide } from '../services/MainQuestGuide';
import { OPENING_MAIN_QUEST_STEPS } from '../services/OpeningMainQuestSection';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';
import { listNeighbours } from '../services/quest/firstTerritory';
import { chooseTerritoryCourse } from '../services/quest/territoryCourse';

const LONGEST_MS = 300_000;
const REWARD_COUNT = 13;

/** A recruiting sect's first craft follows from its disciple; with the extra seed it is the herb garden. */
const FOUNDINGS = [
  ...START_PRESETS.map(({ pursuit }, index) => [pursuit, index + 1] as const),
  ['recruitment', 22] as const,
];

async function found(pursuit: string, seed: number): Promise<void> {
  await startGame({ ...createPresetStartSetupResult(pursuit, seed), opening: true });
  await enterWorld();
}

const countRewards = () =>
  readToasts().filter(text => /^(已领取|已获得|山下求援完成|开拓山界完成)/.test(text)).length;

it.each(FOUNDINGS)(
  'leads a new %s sect (seed %i) from the founding to the last reward',
  async (pursuit, seed) => {
    await found(pursuit, seed);
    const findings = new Set<string>();
    await playQuestTo('complete', () => lookOver().map(({ message }) => findings.add(message)));
    expect([...findings]).toEqual([]);
    expect(countRewards()).toBe(REWARD_COUNT);
    expect(currentSave().openingMainQuest.rewardClaimed).toBe(true);
    expect(findShown('OpeningMainQuestTracker')).toBeNull();
  },
  LONGEST_MS,
);

it(
  'leads to a war and an attack on a phone when forces hold all the land around the sect',
  async () => {
    await startQuest({ mode: 'challenge', forceRosters: true });
    skipQuestTo('claim_adjacent_territory');
    const [neighbour] = listSectIds(1);
    for (const cell of listFreeNeighbors()) giveCell(cell, neighbour);
    for (let count = 0; count < 3; count++) addCultivator({ realm: 20 });
    View.setWindowSize(412, 915);
    await enterWorld();
    const findings = new Set<string>();
    await playQuestTo('cultivation_growth_dialogue', () =>
      lookOver().map(({ message }) => findings.add(message)),
    );
    expect([...findings]).toEqual([]);
    expect(ForceDiplomacyService.isAtWar(neighbour)).toBe(true);
  },
  LONGEST_MS,
);

it('goes on when the map is zoomed out until markers cover the cell', async () => {
  await startQuest({ seed: 1 });
  skipQuestTo('claim_adjacent_territory');
  for (const { cell } of listNeighbours())
    for (const { disciple } of WorldNpcGenerator.getExistingLocalController(cell.id)!.members)
      Object.assign(disciple, { realm: 0, currentHp: 1 });
  await enterWorld();
  MainQuestGuide.start();
  await play(4);
  const { camera } = SceneDirector.scene!.getChild('WorldMap')!.getComponent(WorldMapTilePreview)!;
  for (let step = 0; step < 12; step++) {
    camera.zoomAtScreenPoint(0.75, 0, 0);
    await play(0.3);
  }
  expect(MainQuestGuide.isActive()).toBe(true);
});

it('leads from the map to the gate when a marker covers the only cell that could be won', async () => {
  await startQuest();
  skipQuestTo('claim_adjacent_territory');
  const { cell } = listNeighbours()[0];
  for (const { disciple } of WorldNpcGenerator.getExistingLocalController(cell.id)!.members)
    Object.assign(disciple, { realm: 0, currentHp: 1 });
  expect(chooseTerritoryCourse(listNeighbours())).toMatchObject({ kind: 'attack', neighbour: { cell } });
  const { pick } = WorldMapTilePreview.prototype;
  vi.spyOn(WorldMapTilePreview.prototype, 'pick').mockImplementation(function (
    this: WorldMapTilePreview,
    x,
    y,
  ) {
    return findCellInView(this.cells, x, y) === cell ? () => undefined : pick.call(this, x, y);
  });
  await enterScene();
  const before = DiscipleRepository.listLiving().length;
  for (let turn = 0; turn < 30 && DiscipleRepository.listLiving().length === before; turn++) {
    const node = chooseNextTap();
    if (node) Input.tap(node);
    await play();
  }
  expect(DiscipleRepository.listLiving().length).toBeGreaterThan(before);
});

// Every reload builds the map anew, so a fighting sect is reloaded only in the chapters where its way differs.
it.each([
  ['crafting', 'locked', 'complete', REWARD_COUNT],
  ['demon_slaying', 'renew_legacy', 'territory_expansion_dialogue', 9],
] as const)(
  'goes on after a reload of a %s sect at every step from %s to %s',
  async (pursuit, first, last, rewards) => {
    await found(pursuit, 4);
    await playQuestTo(first);
    const reloadedAt = new Set<string>();
    await playQuestTo(last, async () => {
      const step = OpeningMainQuestService.getStep();
      if (reloadedAt.has(step)) return;
      reloadedAt.add(step);
      SceneDirector.clear();
      await reloadGame();
      await enterWorld();
    });
    const steps = OPENING_MAIN_QUEST_STEPS;
    expect([...reloadedAt]).toEqual(steps.slice(steps.indexOf(first), steps.indexOf(last)));
    expect(countRewards()).toBe(rewards);
  },
  LONGEST_MS,
);

it.each([
  ['dies', 'inspect_first_disciple', 'renew_legacy', DiscipleRepository.markFallen],
  ['is expelled', 'assign_first_disciple', 'renew_legacy', DiscipleRepository.expelDisciple],
  ['dies', 'renew_legacy', 'territory_expansion_dialogue', DiscipleRepository.markFallen],
] as const)(
  'leads on when the disciple %s at %s',
  async (_, step, last, lose) => {
    await found('alchemy', 3);
    await playQuestTo(step);
    const lost = OpeningMainQuestService.getTargetMember()!;
    expect(lose(lost.id)).toBe(lost);
    await playQuestTo(last);
    expect(OpeningMainQuestService.getTargetMember()).not.toBe(lost);
    expect(countRewards()).toBe(last === 'renew_legacy' ? 4 : 9);
  },
  LONGEST_MS,
);
