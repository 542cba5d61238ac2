import { ToastCenter } from '../../../../core/log/ToastCenter';
import type { RowButton, ViewState } from '../../../../ui';
import type { WorldCell } from '../../../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../../../world/cells/WorldMapCellData';
import type { TerritoryBuildingRecord } from '../../../territory/TerritoryBuildingRecord';

export type ConstructionTab = 'buildings' | 'formations' | 'relocation';

/** A tab, or a page that a tab leads to. */
export type ConstructionPage =
  | { readonly kind: ConstructionTab | 'mine' | 'branch' | 'relocationSources' | 'plates' }
  | { readonly kind: 'deployers'; readonly plateId: string; readonly deployerId?: string }
  | { readonly kind: 'formation'; readonly formationId: string };

export interface ConstructionState {
  page: ConstructionPage;
  /** The page of a paged list, from 0. */
  listPage: number;
  /** Whether the page's two-tap button has had its first tap. No page has more than one. */
  isArmed: boolean;
  /** The branch to move; null is the headquarters. */
  movingBranchId: string | null;
  isSavingMove: boolean;
}

/** What the pages of the construction panel know of it. */
export interface ConstructionScreen {
  readonly cells: WorldMapCellData;
  readonly cell: WorldCell;
  readonly view: ViewState<ConstructionState>;
  /** Turns to a page, disarmed and at the start of its list. */
  go(page: ConstructionPage): void;
  close(): void;
  /** Closes this panel and opens the branch's own. */
  enterBranch(branch: TerritoryBuildingRecord): void;
}

interface TwoTapAction {
  readonly label: string;
  readonly armedLabel: string;
  /** Disables the button, and answers its taps. */
  readonly reason?: string | null;
  readonly kind?: RowButton['kind'];
  run(): void;
}

/** A button for a costly action: the first tap arms it and the second one acts. */
export function twoTapButton({ view }: ConstructionScreen, action: TwoTapAction): RowButton {
  const { label, armedLabel, reason, kind } = action;
  return {
    label: view.isArmed ? armedLabel : label,
    kind: view.isArmed ? 'danger' : kind,
    enabled: !reason,
    run: () => {
      if (reason) return ToastCenter.show(reason, true);
      const wasArmed = view.isArmed;
      view.set({ isArmed: !wasArmed });
      if (wasArmed) action.run();
    },
  };
}

export function dismantleButton(screen: ConstructionScreen, label: string, run: () => void): RowButton {
  return twoTapButton(screen, { label, armedLabel: '再次确认拆除', kind: 'danger', run });
}
