/*
 * Builds the pages of the two kinds of building offered for a cell, a spirit vein mine and a
 * branch. `minePage` and `branchPage` each look for their own building on the cell and choose a
 * `Stage`: an offer to build when there is none, or progress and dismantling when there is one.
 * `buildingPage` sets the facts and that stage into a common layout, with a way back to the
 * buildings tab. The choice is made anew at each build, so the same page serves before, during and
 * after construction.
 */
import type { ActionResult } from '../../../../base/ActionResult';
import { InventoryRepository } from '../../../../catalogs/items/InventoryRepository';
import { getCurrentSave } from '../../../../core/save/currentSave';
import { MAX_SECT_LEVEL, normalizeSectLevel } from '../../../../sect/SectLevelConfig';
import {
  buttonRow,
  card,
  column,
  divider,
  formatCost,
  formatNumber,
  grow,
  type Item,
  palette,
  progressBar,
  type RowButton,
  sectionHeading,
} from '../../../../ui';
import type { TerritoryBuildingRecord } from '../../../territory/TerritoryBuildingRecord';
import {
  BRANCH_SECT_DEFINITION,
  getSpiritVeinMineBaseMonthlyLingShi,
  getSpiritVeinMineSectYieldMultiplier,
  SPIRIT_VEIN_MINE_DEFINITION,
  type TerritoryBuildingDefinition,
} from '../../../territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService as Buildings } from '../../../territory/WorldTerritoryBuildingService';
import {
  BRANCH_DISMANTLE_WARNING,
  backButton,
  dismantleBranch,
  goodOrBad,
  line,
  notice,
  paragraph,
  report,
  sitePicture,
  verdict,
} from '../territoryPieces';
import { type ConstructionScreen, dismantleButton } from './ConstructionScreen';

/** The part of a building's page that depends on whether the building stands. */
interface Stage {
  readonly items: readonly Item[];
  /**
   * `false` stands for a button left out, such as the one for entering an unfinished branch.
   */
  readonly buttons: readonly (RowButton | false)[];
}

/**
 * What differs between the two offers. `whenPossible` goes to `verdict` along with any reason
 * against building, and `startedText` is reported with the result of `build`.
 */
interface BuildingOffer {
  readonly whenPossible: string;
  readonly label: string;
  readonly startedText: string;
  build(): ActionResult<unknown>;
}

/**
 * Gives null for an empty cell and also for one that holds the other kind of building, so the mine
 * page can't end up managing a branch.
 */
function getOwnBuilding({ cell }: ConstructionScreen, { id }: TerritoryBuildingDefinition) {
  const building = Buildings.getByCell(cell.id);
  return building?.type === id ? building : null;
}

/** A standing mine keeps the aura that its cell had when it was built. */
export function getMineAura(screen: ConstructionScreen): number {
  // Without a mine, the cell's present aura is used. `??` lets a recorded aura of 0 stand.
  const mine = getOwnBuilding(screen, SPIRIT_VEIN_MINE_DEFINITION);
  return mine?.aura ?? screen.cells.getResourcePreview(screen.cell).aura;
}

/**
 * The service's reason alone decides whether the button is enabled; the stock comparison just
 * colours the cost line. One short item is enough to colour it as bad: 10 held of 10 needed, but 3
 * of 5 of another, counts as short.
 */
function offerStage(
  { cells, cell }: ConstructionScreen,
  definition: TerritoryBuildingDefinition,
  offer: BuildingOffer,
): Stage {
  const reason = Buildings.getConstructionUnavailableReason(cells, cell, definition.id);
  const costs = definition.costItems.map(item => ({
    ...item,
    held: InventoryRepository.getQuantity(item.itemId),
  }));
  const costText = costs
    .map(({ name, held, quantity }) => `${name} ${formatCost(held, quantity)}`)
    .join(' · ');
  return {
    items: [
      line(`建造消耗：${costText}`, 'body', goodOrBad(costs.every(({ held, quantity }) => held >= quantity))),
      line(`建造工期：${definition.constructionMonths}个月 · 不消耗灵石`),
      verdict(reason, offer.whenPossible),
    ],
    buttons: [{ label: offer.label, enabled: !reason, run: () => report(offer.build(), offer.startedText) }],
  };
}

function progressItems(building: TerritoryBuildingRecord, completeText: string): Item[] {
  if (Buildings.isComplete(building)) return [line(completeText, 'heading', palette.jade)];
  const months = Buildings.getRemainingConstructionMonths(building);
  // The share of the building time that has passed. Started at month 10 and due at month 16 with 4
  // months left, it is 1 - 4/6, or about 0.33. The start and end months must differ, since their
  // difference is the divisor.
  const done = 1 - months / (building.completesAtMonth - building.startedAtMonth);
  return [
    line(`建造中 · 剩余${months}个月`, 'heading', palette.accent),
    slot => progressBar(slot, done, { color: palette.gold }),
  ];
}

/** Keeps its lines together where the page spreads out to fill its card. */
const group =
  (items: readonly Item[]): Item =>
  slot =>
    column(slot, { gap: 20 }, items);

/**
 * The facts go between the two dividers and the stage's items below them. The stage's buttons
 * follow the back button in the same row.
 */
function buildingPage(
  screen: ConstructionScreen,
  definition: TerritoryBuildingDefinition,
  facts: readonly Item[],
  stage: Stage,
  footer: string,
): Item[] {
  return [
    slot => sectionHeading(slot, definition.name),
    grow(slot =>
      card(slot, { align: 'center', justify: 'between', padding: { x: 40, y: 60 } }, [
        sitePicture(definition.markerTexturePath, 360),
        paragraph(definition.description, 'body'),
        divider(),
        group(facts),
        divider(),
        group(stage.items),
      ]),
    ),
    line(footer, 'caption'),
    slot =>
      buttonRow(slot, [backButton('返回建设列表', () => screen.go({ kind: 'buildings' })), ...stage.buttons]),
  ];
}

/**
 * One income figure serves both phases; completion changes the wording from a forecast to an
 * actual yield.
 */
function standingMineStage(screen: ConstructionScreen, mine: TerritoryBuildingRecord): Stage {
  const isComplete = Buildings.isComplete(mine);
  const income = formatNumber(Buildings.getMonthlyLingShi(mine));
  // There is no change of page here: once the mine is gone, the next build finds no building and
  // shows the offer to build.
  const dismantle = () => report(Buildings.dismantle(mine.id), '灵脉矿已拆除，返还一半建造矿材');
  return {
    items: [
      ...progressItems(mine, '运转中'),
      line(isComplete ? `实际月产 ${income} 灵石` : `建成后月产 ${income} 灵石`, 'label'),
      line(isComplete ? '每月自动结算，无需手动领取' : '竣工后的下一个完整月份开始产出', 'caption'),
    ],
    buttons: [dismantleButton(screen, '拆除灵脉矿', dismantle)],
  };
}

/**
 * There is no mine record yet, so the income is worked out from the aura alone. An income of 0
 * turns the outlook into a note of the aura required, and either one goes above the costs.
 */
function newMineStage(screen: ConstructionScreen, aura: number): Stage {
  const income = Buildings.getMonthlyLingShi({ aura });
  const outlook =
    income > 0
      ? line(`建成后每月产出 ${formatNumber(income)} 灵石`, 'label')
      : line(`灵气达到 ${SPIRIT_VEIN_MINE_DEFINITION.minimumAura} 后才可开采灵石`, 'label', palette.cinnabar);
  const { items, buttons } = offerStage(screen, SPIRIT_VEIN_MINE_DEFINITION, {
    whenPossible: '此地满足建造条件',
    label: '开始建造',
    startedText: '灵脉矿开始建造，六个月后竣工',
    build: () => Buildings.buildSpiritVeinMine(screen.cells, screen.cell.id),
  });
  return { items: [outlook, ...items], buttons };
}

/**
 * The top level returns first, so no level beyond `MAX_SECT_LEVEL` is looked up. Below it, passing
 * `next` gives the income at that level for the same aura, so the player can compare it with the
 * present one.
 */
function describeNextYield(aura: number, level: number): string {
  if (level >= MAX_SECT_LEVEL) return '已达最高开采倍率 · 全宗矿场统一受益';
  const next = level + 1;
  const income = formatNumber(Buildings.getMonthlyLingShi({ aura }, next));
  return `宗门${next}阶：×${getSpiritVeinMineSectYieldMultiplier(next)} · 月产 ${income} 灵石`;
}

export function minePage(screen: ConstructionScreen): Item[] {
  const { cells, cell } = screen;
  const definition = SPIRIT_VEIN_MINE_DEFINITION;
  const mine = getOwnBuilding(screen, definition);
  const aura = getMineAura(screen);
  // Without a current save the level is undefined, so it is normalised before the multiplier and
  // the next level are worked out from it.
  const level = normalizeSectLevel(getCurrentSave()?.sect.level);
  // This just colours the line. It is judged by the cell's present aura, not by the one that a
  // standing mine keeps.
  const isSuitable =
    cells.getTerrainCategory(cell) === definition.requiredTerrain &&
    cells.getResourcePreview(cell).aura >= definition.minimumAura;
  const facts = [
    line(`地势 ${cells.getTerrainDisplayName(cell)} · 灵气 ${aura}`, 'label', goodOrBad(isSuitable)),
    line(`基础月产：${formatNumber(getSpiritVeinMineBaseMonthlyLingShi(aura))} 灵石`),
    line(`宗门${level}阶 · 开采倍率 ×${getSpiritVeinMineSectYieldMultiplier(level)}`),
    line(describeNextYield(aura, level), 'detail', palette.inkSoft),
  ];
  const stage = mine ? standingMineStage(screen, mine) : newMineStage(screen, aura);
  return buildingPage(screen, definition, facts, stage, '月产＝灵气基础产量×宗门开采倍率，升阶自动生效');
}

/**
 * The first tap on the dismantle button sets `isArmed`, which puts the warning where the hint was,
 * so it can be read before the second tap. A branch under construction can be dismantled but not
 * entered.
 */
function standingBranchStage(screen: ConstructionScreen, branch: TerritoryBuildingRecord): Stage {
  const isComplete = Buildings.isComplete(branch);
  const hint = isComplete ? '可进入分舵安排驻守成员与自主行动权限' : '竣工前不会提供驻守与自主行动功能';
  // The two-tap button disarms itself before this runs, so after a failure the page stays and two
  // taps are needed again.
  const dismantle = () => {
    if (dismantleBranch(branch.id)) screen.go({ kind: 'buildings' });
  };
  return {
    items: [
      ...progressItems(branch, `${branch.branchName}已建成`),
      screen.view.isArmed
        ? notice(BRANCH_DISMANTLE_WARNING, palette.cinnabar)
        : notice(hint, palette.inkSoft),
    ],
    buttons: [
      dismantleButton(screen, '拆除分舵', dismantle),
      isComplete && { label: '进入分舵', run: () => screen.enterBranch(branch) },
    ],
  };
}

export function branchPage(screen: ConstructionScreen): Item[] {
  const definition = BRANCH_SECT_DEFINITION;
  const branch = getOwnBuilding(screen, definition);
  const facts = [line(`全宗分舵 ${Buildings.listBranches().length}/${Buildings.getBranchLimit()}`, 'label')];
  // A branch still under construction counts as standing. The offer is shown for any cell without
  // a branch, even one whose slot a mine fills.
  const stage = branch
    ? standingBranchStage(screen, branch)
    : offerStage(screen, definition, {
        whenPossible: '可建造：本宗领地 · 非总驻地 · 尚有分舵名额 · 建筑槽为空',
        label: '开始建造分舵',
        startedText: `分舵开始建造，${definition.constructionMonths}个月后竣工`,
        build: () => Buildings.buildBranchSect(screen.cells, screen.cell.id),
      });
  return buildingPage(
    screen,
    definition,
    facts,
    stage,
    '分舵与灵脉矿共用本领地唯一建筑槽位，只能选择其中一种',
  );
}
