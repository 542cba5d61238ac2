/*
 * Draws the construction panel of one cell and routes between its tabs and the pages behind them.
 * The route lives in `view.page`: page functions receive a `ConstructionScreen` and call its `go`,
 * and `listItems` picks the function for the page that is set. The tabs and the list of relocation
 * sources share a header with the cell's name and a figure; the other pages supply all of their
 * items themselves.
 */
import { ArrayPlateInstanceRepository } from '../../../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../../../catalogs/items/InventoryRepository';
import { EconomyRepository } from '../../../../sect/economy/EconomyRepository';
import { TaskRepository } from '../../../../tasks/TaskRepository';
import { column, type Item, PanelView, tabs } from '../../../../ui';
import { WorldFixedFormationService } from '../../../formations/WorldFixedFormationService';
import { PlayerHeadquartersService } from '../../../territory/PlayerHeadquartersService';
import { WorldTerritoryBuildingService } from '../../../territory/WorldTerritoryBuildingService';
import type { TerritoryViewContext } from '../TerritoryPanel';
import { placeHeader } from '../territoryPieces';
import { branchPage, minePage } from './buildingPages';
import { buildingsTab } from './buildingsTab';
import type { ConstructionScreen, ConstructionState, ConstructionTab } from './ConstructionScreen';
import { deployersPage, platesPage } from './deploymentPages';
import { formationPage } from './formationPage';
import { describeSlotUse, formationsTab } from './formationsTab';
import { relocationSourcesPage, relocationTab } from './relocationTab';

const TABS = [
  { id: 'buildings', label: '据点建设' },
  { id: 'formations', label: '布置阵法' },
  { id: 'relocation', label: '迁移驻地' },
] as const;

interface ConstructionContext extends TerritoryViewContext, Pick<ConstructionScreen, 'cells' | 'cell'> {
  readonly tab: ConstructionTab;
  readonly openBranch: ConstructionScreen['enterBranch'];
}

export class ConstructionView extends PanelView<ConstructionContext> {
  private readonly view = this.viewState<ConstructionState>({
    page: { kind: 'buildings' },
    listPage: 0,
    isArmed: false,
    movingBranchId: null,
    isSavingMove: false,
  });

  /**
   * The chosen deployer is part of `page` itself, so going to another page discards it.
   */
  hasUnsavedChoices(): boolean {
    const { page } = this.view;
    return page.kind === 'deployers' && !!page.deployerId;
  }

  protected override async load(): Promise<void> {
    this.view.set({ page: { kind: this.context.tab } });
  }

  protected override subscribe(): void {
    // The pages read these sources while they are built. One left out would keep an outdated
    // figure or refusal on screen until something else caused a redraw.
    const sources = [
      WorldFixedFormationService,
      WorldTerritoryBuildingService,
      PlayerHeadquartersService,
      ArrayPlateInstanceRepository,
      InventoryRepository,
      EconomyRepository,
    ];
    this.watch(
      TaskRepository.onBoardChanged(this.requestRefresh),
      ...sources.map(source => source.onChanged(this.requestRefresh)),
    );
  }

  protected override build(): void {
    const { cells, cell, close, openBranch } = this.context;
    const screen: ConstructionScreen = {
      cells,
      cell,
      view: this.view,
      // The list position and the armed button belong to the page being left. Carried over, they
      // would open the next list partway through, or let a single tap run that page's costly
      // action.
      go: page => this.view.set({ page, listPage: 0, isArmed: false }),
      close,
      enterBranch: branch => {
        close();
        openBranch(branch);
      },
    };
    column(this.node, { gap: 18 }, this.listItems(screen));
  }

  /** A page whose subject has vanished gives way to the page before it. */
  private listItems(screen: ConstructionScreen): Item[] {
    const { page } = this.view;
    const { id: cellId } = screen.cell;
    // Builds the earlier page in the same pass, so no empty page is drawn. The nested call reads
    // `page` again, so the `set` inside `go` must take effect at once. It goes no deeper, because
    // the plates and formations cases have no fallback.
    const fallBackTo = (kind: 'plates' | 'formations') => {
      screen.go({ kind });
      return this.listItems(screen);
    };
    const header = (tab: ConstructionTab, figure: string): Item[] => [
      placeHeader(screen.cells.getDisplayName(screen.cell), figure),
      slot => tabs(slot, TABS, tab, kind => screen.go({ kind })),
    ];
    switch (page.kind) {
      case 'buildings': {
        // A cell has a single building slot, so the figure is either 0/1 or 1/1.
        const count = WorldTerritoryBuildingService.getByCell(cellId) ? 1 : 0;
        return [...header('buildings', `据点建筑 ${count}/1`), ...buildingsTab(screen)];
      }
      case 'formations':
        return [...header('formations', describeSlotUse(cellId)), ...formationsTab(screen)];
      case 'relocation':
      // The list of sources keeps the relocation tab selected while the player picks what to move.
      case 'relocationSources': {
        const role = PlayerHeadquartersService.getCurrentCellId() === cellId ? '当前总驻地' : '迁移目标领地';
        const content = page.kind === 'relocation' ? relocationTab : relocationSourcesPage;
        return [...header('relocation', role), ...content(screen)];
      }
      case 'mine':
        return minePage(screen);
      case 'branch':
        return branchPage(screen);
      case 'plates':
        return platesPage(screen);
      case 'deployers':
        return deployersPage(screen, page.plateId, page.deployerId) ?? fallBackTo('plates');
      case 'formation':
        return formationPage(screen, page.formationId) ?? fallBackTo('formations');
    }
  }
}
