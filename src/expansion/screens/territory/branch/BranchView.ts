/*
 * Draws the panel of one branch and redraws it when buildings, tasks or disciples change. The
 * opening tab comes from the context in `load`; from then on `view` holds the current tab and the
 * dismantle confirmation. Each build looks the branch up again by id, joins it with its runtime
 * status into a `BranchScreen`, and hands that to the page function of the current tab, whose
 * items go between the header and the back button.
 */
import { DiscipleRepository } from '../../../../members/DiscipleRepository';
import { TaskRepository } from '../../../../tasks/TaskRepository';
import { buttonRow, column, PanelView, tabs } from '../../../../ui';
import { PlayerBranchSectService } from '../../../autonomy/PlayerBranchSectService';
import { WorldTerritoryBuildingService as Buildings } from '../../../territory/WorldTerritoryBuildingService';
import type { TerritoryViewContext } from '../TerritoryPanel';
import { backButton, placeHeader } from '../territoryPieces';
import { autonomyPage } from './autonomyPage';
import type { BranchScreen, BranchTab, BranchViewState } from './BranchScreen';
import { garrisonPage } from './garrisonPage';
import { overviewPage, relocationPage } from './overviewPage';

const TABS = [
  { id: 'overview', label: '分舵总览' },
  { id: 'garrison', label: '驻守成员' },
  { id: 'autonomy', label: '自主行动' },
] as const;

/**
 * Relocation needs an entry here although `TABS` has none: the overview page switches to it
 * through `view.set`.
 */
const PAGES = {
  overview: overviewPage,
  garrison: garrisonPage,
  autonomy: autonomyPage,
  relocation: relocationPage,
};

interface BranchContext
  extends TerritoryViewContext,
    Pick<BranchScreen, 'cells' | 'dispatchGarrison' | 'showTask'> {
  readonly branchId: string;
  readonly tab: BranchTab;
}

export class BranchView extends PanelView<BranchContext> {
  private readonly view = this.viewState<BranchViewState>({ tab: 'autonomy', isConfirmingDismantle: false });

  protected override async load(): Promise<void> {
    this.view.set({ tab: this.context.tab });
  }

  protected override subscribe(): void {
    this.watch(
      Buildings.onChanged(({ buildingId }) => {
        // An event without a building id may concern this branch, so it redraws too.
        if (!buildingId || buildingId === this.context.branchId) this.requestRefresh();
      }),
      TaskRepository.onBoardChanged(this.requestRefresh),
      DiscipleRepository.onChanged(this.requestRefresh),
    );
  }

  protected override build(): void {
    const { view, context } = this;
    const branch = Buildings.getBranchById(context.branchId);
    // The branch can be gone by the time of a redraw, and the pages all need its record, so the
    // panel closes instead.
    if (!branch) {
      context.close();
      return;
    }
    const screen = { ...context, branch, view, status: PlayerBranchSectService.getRuntimeStatus(branch) };
    const cell = context.cells.getCellById(branch.cellId);
    column(this.node, { gap: 18 }, [
      placeHeader(
        cell ? context.cells.getDisplayName(cell) : branch.cellId,
        `分舵数量 ${Buildings.listBranches().length}/${Buildings.getBranchLimit()}`,
      ),
      slot => tabs<BranchTab>(slot, TABS, view.tab, tab => view.set({ tab, isConfirmingDismantle: false })),
      ...PAGES[view.tab](screen),
      slot => buttonRow(slot, [backButton('返回', context.close)]),
    ]);
  }
}
