/*
 * Plays through the list of forces, a force's drawer and the same details shown over the world
 * map, mostly by tapping labels and reading the screen. The helpers write straight into the save
 * to set up what would take long to play: known forces, scouted land, or a force that is already
 * beaten. Tests then change favour, wars or members through services or records and expect the
 * open screen to follow. Spies replace a service where a message needs fixed figures, or record
 * how it was called.
 */
import { describe, expect, it, vi } from 'vitest';
import { succeed } from '../../../base/ActionResult';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { ForceRuntimeState } from '../../../expansion/conquest/ForceRuntimeState';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { lookOver } from '../../../shell/debug/lookOver';
import {
  currentSave,
  enterWorld,
  findShown,
  openPanel,
  play,
  readScreen,
  startGame,
  tap,
} from '../../../testing';
import type { GameOptions } from '../../../testing/headless';
import { holdCell } from '../../../testing/territory';
import { formatShort } from '../../../ui';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import { WorldMapFocusService } from '../../../worldmap/services/WorldMapFocusService';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import { WorldNpcWarfareService } from '../../WorldNpcWarfareService';
import { collectKnownForces } from './forceList';
import { describePosts } from './forceRoster';

const FORCE = getForceDefinition('kunlun_shengdi')!;
const RIVAL = getForceDefinition('taixu_xianmen')!;

/**
 * The list of known forces is overwritten after the start, so tests begin with `FORCE` as the one
 * known entry. The panel adds a merchant to it, which is why counts below come to two.
 */
async function start(options?: GameOptions): Promise<void> {
  await startGame({ land: true, forceRosters: true, ...options });
  currentSave().world.knownForceIds = [FORCE.id];
}

async function openDrawer(): Promise<string[]> {
  await openPanel('shili');
  return tap(FORCE.name, 0.5);
}

/**
 * Finds the filter by its unset label, so it works once per field until that filter is back at 全部.
 */
async function chooseFilter(field: string, option: string): Promise<string[]> {
  await tap(`${field}：全部`);
  return tap(`Option_${option}`);
}

/** Makes an inland cell of the force the only one that the sect has seen, but not explored. */
function scoutLand(): WorldCell {
  const cells = WorldMapCellData.shared!;
  // A neighbour that does not exist fails the test as well: `undefined` is not `false`. Cells at
  // the edge of the map are thereby left out.
  const isInland = ({ neighbors }: WorldCell) =>
    neighbors.every(index => cells.getCellByIndex(index)?.isWater === false);
  const land = cells.getCells().find(cell => cell.owner === FORCE.id && isInland(cell))!;
  currentSave().world.scoutedCellIds = [land.id];
  return land;
}

/**
 * Relies on the cell coming from `scoutLand`, whose neighbours are land. The sect then holds
 * ground right beside it.
 */
function borderOn({ neighbors }: WorldCell): void {
  holdCell(WorldMapCellData.shared!.getCellByIndex(neighbors[0])!);
}

/**
 * Replaces the force's whole runtime state without going through a conquest, so none of the
 * effects of a real one take place.
 */
function setFate(state: Omit<ForceRuntimeState, 'headquartersCellId'>): void {
  currentSave().world.forceRuntimeById[FORCE.id] = { ...state, headquartersCellId: 'qorvin_cell_1' };
}

// The cases lie around the change of unit: 9999.4 is still written out, 10,000 is the first to be
// shortened. Shortened values keep three significant digits, so 12.34 becomes 12.3.
it.each([
  [9999.4, '9,999'],
  [1e4, '1万'],
  [123.4e4, '123万'],
  [1.5e8, '1.5亿'],
  [12.34e12, '12.3万亿'],
  [Number.NaN, '--'],
])('writes a power of %d as %s', (power, shown) => {
  expect(formatShort(power)).toBe(shown);
});

describe('the list of forces', () => {
  it('always has one merchant, and says so when the filters leave nothing', async () => {
    await start();
    currentSave().world.knownForceIds = [];
    const forces = collectKnownForces();
    expect(forces.map(({ type }) => type)).toEqual(['merchant']);
    // Once the merchant is really known, it must not appear a second time beside the one added by
    // default.
    ForceKnowledgeService.markForceKnown(forces[0].id);
    expect(collectKnownForces()).toEqual(forces);
    await openPanel('shili');
    expect(await tap('Tab_sect')).toContain('没有符合条件的势力');
    expect(await tap('Tab_merchant')).toContain(forces[0].name);
  });

  it('follows a change of favour in the drawer, the summary and the filter', async () => {
    await start();
    // 20 is the highest neutral favour and 21 the first friendly one, so a single point moves the
    // force from one count to the other.
    for (const { id } of collectKnownForces()) ForceRelationService.setPlayerFavor(id, 20);
    expect(await openDrawer()).toContain('亲善及以上 0 · 中立 2 · 敌视及以下 0');
    ForceRelationService.setPlayerFavor(FORCE.id, 21);
    await play();
    expect(readScreen()).toEqual(
      expect.arrayContaining(['关系度：+21', '亲善及以上 1 · 中立 1 · 敌视及以下 0']),
    );
    expect(await chooseFilter('关系', 'kind')).toContain(FORCE.name);
    expect(findShown('ForceDrawer')).toBeNull();
    // The filter is not touched again: the list has to drop the force by itself once its favour no
    // longer fits.
    ForceRelationService.setPlayerFavor(FORCE.id, -21);
    await play();
    expect(readScreen()).toContain('没有符合条件的势力');
  });

  // A defeat without a recorded victor is credited to the player's own sect.
  it.each([
    [undefined, '本宗'],
    [RIVAL.id, RIVAL.name],
  ])(
    'shows a force destroyed by %s only on request, and names the victor',
    async (defeatedByForceId, victor) => {
      await start();
      setFate({ status: 'defeated', defeatedByForceId });
      await openPanel('shili');
      // The default filter hides destroyed forces; they appear only after the filter asks for
      // them.
      expect(readScreen()).not.toContain(FORCE.name);
      await chooseFilter('正魔', 'defeated');
      expect(await tap(FORCE.name, 0.5)).toEqual(
        expect.arrayContaining([`该势力已被${victor}覆灭。${FORCE.description}`, '领地 0 格', '总战力：—']),
      );
      expect(await tap('宣战')).toContain('条件未满足');
    },
  );
});

describe("a force's drawer", () => {
  it('shows posts and members without the fallen', async () => {
    await start();
    const roster = ForceKnowledgeService.getForceMembers(FORCE.id);
    const head = roster.find(({ positionId }) => positionId === 'sect_master')!.disciple;
    // Posts are addressed by position: index 1 is the head of the sect and index 9 the number of
    // members.
    expect(describePosts(FORCE)[1]).toEqual({ name: '宗主', value: head.name });
    await openDrawer();
    expect(await tap('附庸收服')).toContain('条件未满足，须先攻下对方总驻地');
    expect(await tap('成员信息', 0.5)).toContain(roster[0].disciple.name);
    await tap('返回', 0.5);
    // The record is changed directly. The post must fall vacant and the count drop by one,
    // although the roster still contains the fallen member.
    head.status = 'fallen';
    expect(describePosts(FORCE)[1].value).toBe('待补任');
    expect(describePosts(FORCE)[9].value).toBe(`${roster.length - 1}人`);
    for (const { disciple } of roster) disciple.status = 'fallen';
    expect(await tap('成员信息', 0.5)).toContain('该势力已无在世成员');
  });

  it('declares war and buys peace, each tip replacing the last', async () => {
    await start({ lingShi: 10_000 });
    // Fixes the number of recalled armies at 2, which the peace message below has to repeat.
    const recall = vi.spyOn(WorldNpcWarfareService, 'cancelPlayerWarsForPeace').mockReturnValue(2);
    await openDrawer();
    await tap('宣战', 0.5);
    // Backing out of the confirmation must leave the two sides at peace.
    await tap('暂不宣战', 0.5);
    expect(ForceDiplomacyService.isAtWar(FORCE.id)).toBe(false);
    ForceRelationService.setPlayerFavor(FORCE.id, 30);
    // The texts are joined because the pattern spans a line break and looks for the balance of
    // power and the drop in favour together.
    expect((await tap('宣战', 0.5)).join()).toMatch(/战力：本宗 \S+｜对方 \S+\n关系度将由 30 降至 -21/);
    expect(await tap('确认宣战', 0.3)).toEqual(
      expect.arrayContaining(['关系度：-21', `已向${FORCE.name}宣战，关系度下降`, '交战']),
    );
    // Peace costs 5,000 of the 10,000 in the treasury; the rest is checked below.
    expect((await tap('停战议和', 0.3)).join()).toContain('支付 5,000 灵石（现有 10,000）');
    expect(await tap('支付停战', 0.3)).toEqual(
      expect.arrayContaining([
        `已与${FORCE.name}议和，支付5,000灵石，撤回2支来犯军团，停战期60个月`,
        '停战60月',
      ]),
    );
    expect(recall).toHaveBeenCalledWith(FORCE.id);
    expect(EconomyRepository.getLingShi()).toBe(5000);
    expect(await tap('宣战')).toContain('停战期还剩60个月，期间不能宣战');
    // The refusal must appear close to the button just tapped, not where an earlier tip stood.
    const [tip, button] = ['PendingTip', 'Operation_declareWar'].map(name => findShown(name)!.toWorld(0, 0));
    expect(Math.abs(tip.y - button.y)).toBeLessThan(100);
  });

  it('says before a war whether any land can be won', async () => {
    await start();
    await openDrawer();
    expect((await tap('宣战', 0.5)).join()).toContain('眼下无地可攻');
    await tap('暂不宣战', 0.5);
    // Seeing the land is not enough: the warning stays until the sect also holds a neighbouring
    // cell.
    const land = scoutLand();
    expect((await tap('宣战', 0.5)).join()).toContain('眼下无地可攻');
    await tap('暂不宣战', 0.5);
    borderOn(land);
    expect((await tap('宣战', 0.5)).join()).not.toContain('眼下无地可攻');
  });

  it('lets the sect throw off its overlord during a truce', async () => {
    await start({ mode: 'challenge' });
    // The order matters: peace starts the truce that normally bars a new war, and vassalage comes
    // on top of it. Independence must be possible all the same.
    ForceDiplomacyService.declareWar(FORCE.id);
    ForceDiplomacyService.makePeace(FORCE.id);
    ForceDiplomacyService.establishPlayerVassalage(FORCE.id);
    expect(await openDrawer()).toContain('本宗上供三成月收入');
    await tap('宣战独立', 0.5);
    const screen = await tap('确认宣战', 0.3);
    expect(screen).toContain(`已向${FORCE.name}宣战，本宗恢复独立，立即停止上供`);
    expect(screen).not.toContain('本宗上供三成月收入');
  });

  it('offers to release a vassal in place of war and peace', async () => {
    await start();
    setFate({ status: 'vassal', monthlyTribute: 30 });
    // The favour of 40 and the preserved trade in the message come from this stub; the test covers
    // the wording, not the release itself.
    vi.spyOn(ForceSettlementService, 'releaseVassal').mockReturnValue(
      succeed({ forceName: FORCE.name, favor: 40, preservedTrade: true }),
    );
    expect(await openDrawer()).toContain('月供：30 灵石');
    expect(readScreen()).not.toContain('停战议和');
    expect(await tap('放弃附庸')).toContain(
      `已放弃对${FORCE.name}的附庸关系，关系度变为40，原贸易协约继续生效`,
    );
  });
});

it('holds the clock while a force is shown over the map, until the map flies there', async () => {
  await start();
  const { panels } = await enterWorld();
  const focus = vi.spyOn(WorldMapFocusService, 'focusTarget');
  // The second call takes over from the first. There must be one popup, showing the later force,
  // and a single hold on the clock.
  panels.openWorldForceDetailPanel(RIVAL.id);
  panels.openWorldForceDetailPanel(FORCE.id);
  await play(0.5);
  expect(readScreen('WorldForceDetailPopup')).toContain(FORCE.name);
  expect(GameTimeService.listPauseOwners()).toEqual(['WorldForcePopup']);
  await tap('宣战', 0.5);
  expect(await tap('确认宣战', 0.5)).toContain('交战');
  // Ends the war and lifts the favour to 90, so that the gift is refused for the height of the
  // relation and not for the fighting.
  ForceDiplomacyService.makePeace(FORCE.id);
  ForceRelationService.setPlayerFavor(FORCE.id, 90);
  await play();
  expect(await tap('交好送礼', 0.3)).toContain('携礼拜访最多只能将关系提升至友好');
  expect(lookOver()).toEqual([]);
  await tap('ShowOnMap', 0.5);
  const { x, y } = ForceTerritoryService.getForceHeadquartersLocation(FORCE.id)!;
  // One flight, straight to the headquarters. The popup must also be gone and its hold on the
  // clock released, or time would stand still on the map.
  expect(focus.mock.calls).toEqual([[{ x, y }, true]]);
  expect(panels.isAnyVisible).toBe(false);
  expect(GameTimeService.listPauseOwners()).toEqual([]);
});
