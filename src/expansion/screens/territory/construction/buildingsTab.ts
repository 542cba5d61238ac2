/*
 * Turns the cell on screen into two building cards and a note about its single slot. One lookup of
 * the cell's building feeds both cards; each compares that record with its own definition, and the
 * resulting state picks the status word, colour, caption and tap action. Nothing is built or
 * changed here: taps lead on through the screen object.
 */
import { ToastCenter } from '../../../../core/log/ToastCenter';
import { button, buttonRow, card, formatNumber, grow, type Item, palette, row, tag } from '../../../../ui';
import type { TerritoryBuildingRecord } from '../../../territory/TerritoryBuildingRecord';
import {
  BRANCH_SECT_DEFINITION,
  SPIRIT_VEIN_MINE_DEFINITION,
  type TerritoryBuildingDefinition,
} from '../../../territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService } from '../../../territory/WorldTerritoryBuildingService';
import { backButton, line, sitePicture } from '../territoryPieces';
import { getMineAura } from './buildingPages';
import type { ConstructionScreen } from './ConstructionScreen';

/**
 * Keyed by the type of the standing building, plus `empty`. The same text serves as the note under
 * the cards and as the toast of a card whose slot is taken.
 */
const SLOT_NOTES = {
  branch_sect: '当前槽位已由分舵占用；若要改建灵脉矿，必须先拆除现有分舵。',
  spirit_vein_mine: '当前槽位已由灵脉矿占用；若要改建分舵，必须先拆除现有建筑。',
  empty: '选定一种建筑后将占用本领地唯一槽位；更换建筑前必须先拆除原建筑。',
};

/**
 * The state is relative to one card. With a finished mine on the cell, the mine card is `complete`
 * while the branch card is `taken`.
 */
type SlotState = 'empty' | 'building' | 'complete' | 'taken';

const STATE_COLORS = {
  empty: palette.inkSoft,
  building: palette.accent,
  complete: palette.jade,
  taken: palette.inkFaint,
};

interface BuildingChoice {
  readonly definition: TerritoryBuildingDefinition;
  readonly summary: string;
  readonly completeStatus: string;
  readonly captions: Readonly<Record<SlotState, string>>;
  /**
   * Handed to the button as a bare function, so an implementation must not rely on `this`.
   */
  open(): void;
}

function getSlotState(
  building: TerritoryBuildingRecord | null,
  { id }: TerritoryBuildingDefinition,
): SlotState {
  if (!building) return 'empty';
  // The type is compared before completion, so a finished building of the other kind cannot make
  // this card read as complete.
  if (building.type !== id) return 'taken';
  return WorldTerritoryBuildingService.isComplete(building) ? 'complete' : 'building';
}

function choiceCard(building: TerritoryBuildingRecord | null, choice: BuildingChoice): Item {
  const { definition, completeStatus: complete } = choice;
  const state = getSlotState(building, definition);
  const status = { empty: '尚未建造', building: '建造中', complete, taken: '槽位已占用' }[state];
  const enabled = state !== 'taken';
  // The `!` holds because `taken` arises only from an existing record of another type.
  const open = enabled ? choice.open : () => ToastCenter.show(SLOT_NOTES[building!.type], true);
  return grow(slot =>
    card(slot, { name: `Choice_${definition.id}`, align: 'center', justify: 'center', gap: 16 }, [
      sitePicture(definition.markerTexturePath, 180),
      slot =>
        row(slot, { gap: 18, justify: 'center' }, [
          line(definition.name, 'heading'),
          slot => tag(slot, status, STATE_COLORS[state]),
        ]),
      line(choice.summary, 'detail'),
      slot => button(slot, choice.captions[state], open, { width: 300, enabled }),
    ]),
  );
}

function describeMineSite(screen: ConstructionScreen): string {
  const { cells, cell } = screen;
  const aura = getMineAura(screen);
  const income = WorldTerritoryBuildingService.getMonthlyLingShi({ aura });
  const yields =
    income > 0 ? `预计月产 ${formatNumber(income)} 灵石（随宗门升阶增产）` : '灵气不足，无法开采';
  // Terrain outranks yield in the text: off the required terrain the income is worked out but not
  // shown.
  const isMountain = cells.getTerrainCategory(cell) === SPIRIT_VEIN_MINE_DEFINITION.requiredTerrain;
  return `${cells.getTerrainDisplayName(cell)} · 灵气 ${aura} · ${isMountain ? yields : '只能建在高山'}`;
}

/** The two buildings that compete for the cell's one slot. */
export function buildingsTab(screen: ConstructionScreen): Item[] {
  const building = WorldTerritoryBuildingService.getByCell(screen.cell.id);
  return [
    line('每块领地只有 1 个据点建筑槽位', 'caption'),
    choiceCard(building, {
      definition: BRANCH_SECT_DEFINITION,
      summary: '宗门设于外地的常驻据点，用于承接驻守与辖地事务。',
      completeStatus: '已建成',
      captions: { empty: '建造分舵', building: '查看进度', complete: '进入分舵', taken: '已有灵脉矿' },
      open: () => {
        // A finished mine would pass this test too, but `choiceCard` does not use this function
        // when the slot is taken, so a building here is a branch.
        if (building && WorldTerritoryBuildingService.isComplete(building)) screen.enterBranch(building);
        else screen.go({ kind: 'branch' });
      },
    }),
    choiceCard(building, {
      definition: SPIRIT_VEIN_MINE_DEFINITION,
      summary: describeMineSite(screen),
      completeStatus: '运转中',
      captions: { empty: '建造灵脉矿', building: '管理灵脉矿', complete: '管理灵脉矿', taken: '已有分舵' },
      open: () => screen.go({ kind: 'mine' }),
    }),
    line(SLOT_NOTES[building?.type ?? 'empty'], 'caption'),
    slot => buttonRow(slot, [backButton('返回', screen.close)]),
  ];
}
