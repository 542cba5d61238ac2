/*
 * Shows a move to the current cell and lets the player choose what is moved. The choice lives in
 * the view as `movingBranchId`, where null stands for the headquarters; the list page writes it
 * and the tab reads it on its next build. The card's content and start button come from the two
 * describing functions, so this code only picks between them.
 */
import { button, buttonRow, grow, type Item, type Slot, sectionHeading } from '../../../../ui';
import { PlayerHeadquartersService } from '../../../territory/PlayerHeadquartersService';
import { WorldTerritoryBuildingService } from '../../../territory/WorldTerritoryBuildingService';
import { moveCard } from '../moveCard';
import { backButton } from '../territoryPieces';
import type { ConstructionScreen } from './ConstructionScreen';
import { describeBranchMove, describeHeadquartersMove } from './moves';
import { pagedList } from './pagedList';

const SOURCES_PER_PAGE = 6;

function describeHeadquarters({ cells }: ConstructionScreen): string {
  const seat = cells.getCellById(PlayerHeadquartersService.getCurrentCellId());
  return `总舵 · ${seat ? cells.getDisplayName(seat) : '宗门总驻地'}`;
}

/** Moves the headquarters or a branch to the cell that is shown. */
export function relocationTab(screen: ConstructionScreen): Item[] {
  const { view } = screen;
  const branch = WorldTerritoryBuildingService.getBranchById(view.movingBranchId ?? undefined);
  // A first tap that was meant for a vanished branch must not count for the headquarters.
  if (view.movingBranchId && !branch) view.set({ movingBranchId: null, isArmed: false });
  // With no branch chosen, or after a vanished one was cleared above, the headquarters is the
  // default.
  const move = branch ? describeBranchMove(screen, branch) : describeHeadquartersMove(screen);
  // The handler checks the saving flag as well as the button, so the subject cannot be switched
  // during the write even if a tap gets through.
  const chooseSource = () => {
    if (!view.isSavingMove) screen.go({ kind: 'relocationSources' });
  };
  // While a move runs, `move.start` is false and the row holds the back button alone.
  return [
    slot =>
      button(slot, `迁移对象：${branch?.branchName ?? describeHeadquarters(screen)} ▾`, chooseSource, {
        name: 'RelocationSource',
        kind: 'plain',
        size: 30,
        enabled: !view.isSavingMove,
      }),
    grow(slot => moveCard(slot, move)),
    slot => buttonRow(slot, [backButton(branch ? '返回地图' : '返回', screen.close), move.start]),
  ];
}

export function relocationSourcesPage(screen: ConstructionScreen): Item[] {
  const { view } = screen;
  const option = (id: string | null, name: string) => (slot: Slot) => {
    // The headquarters option has the id null, so it is ticked exactly when no branch is selected.
    const isChosen = id === view.movingBranchId;
    const choose = () => {
      // Stored before the page changes, so that the tab is built with the new choice.
      view.set({ movingBranchId: id });
      screen.go({ kind: 'relocation' });
    };
    button(slot, isChosen ? `✓ ${name}` : name, choose, {
      isChosen,
      height: 124,
      size: 32,
    });
  };
  // The headquarters comes first and takes a place on the first page: with six branches there are
  // seven options, six on page one and one on page two.
  const options = [
    option(null, describeHeadquarters(screen)),
    ...WorldTerritoryBuildingService.listBranches().map(({ id, branchName, relocation }) =>
      option(id, `${branchName}${relocation ? '（迁移中）' : ''}`),
    ),
  ];
  return [
    slot => sectionHeading(slot, '选择要迁移的总舵或分舵'),
    ...pagedList(screen, options, SOURCES_PER_PAGE),
    slot =>
      buttonRow(slot, [
        backButton('返回迁移', () => screen.go({ kind: 'relocation' })),
        backButton('返回地图', screen.close),
      ]),
  ];
}
