/*
 * Builds a branch's overview and relocation pages. The overview shows the branch's figures above
 * two rows of buttons, the first for sending members and dismantling, the second for relocation.
 * Dismantling takes two steps through `view.isConfirmingDismantle`, which swaps the note for a
 * warning and the first row for a cancel and confirm pair. Whether `branch.relocation` is set
 * decides what the second row leads to, and whether the relocation page shows progress or
 * instructions.
 */
import { ToastCenter } from '../../../../core/log/ToastCenter';
import type { GameNode } from '../../../../engine';
import {
  buttonRow,
  card,
  divider,
  factTable,
  formatNumber,
  grow,
  type Item,
  palette,
  type RowButton,
} from '../../../../ui';
import { AUTONOMOUS_RANGE } from '../../../autonomy/WorldAutonomousRules';
import { BRANCH_SECT_DEFINITION } from '../../../territory/WorldTerritoryBuildingCatalog';
import { getRemainingMonths, moveCard } from '../moveCard';
import {
  BRANCH_DISMANTLE_WARNING,
  dismantleBranch,
  line,
  messageCard,
  notice,
  paragraph,
  sitePicture,
} from '../territoryPieces';
import type { BranchScreen } from './BranchScreen';

const UNAUTHORISED_NOTE = '自主行动尚未授权。\n分舵驻守队只承担当地防守，不会主动离开驻地。';

/**
 * The confirmation ends with a cancel, a change of tab, or a dismantling that succeeds and closes
 * the panel. A failed one leaves the pair of buttons up for another try.
 */
function listManagementButtons({ branch, status, view, close, dispatchGarrison }: BranchScreen): RowButton[] {
  if (view.isConfirmingDismantle) {
    const dismantle = () => {
      if (dismantleBranch(branch.id)) close();
    };
    return [
      { label: '取消', kind: 'plain', run: () => view.set({ isConfirmingDismantle: false }) },
      { label: '确认拆除', kind: 'danger', run: dismantle },
    ];
  }
  // Members are dispatched to a cell, so the branch's `cellId` is handed over and not its own id.
  const sendMembers = () => {
    close();
    dispatchGarrison(branch.cellId);
  };
  const buttons: RowButton[] = [
    { label: status.stationedCount > 0 ? '派遣更多成员' : '派遣驻守成员', run: sendMembers },
    { label: '拆除分舵', kind: 'plain', run: () => view.set({ isConfirmingDismantle: true }) },
  ];
  if (!branch.relocation) return buttons;
  const refuse = () => ToastCenter.show('迁移期间暂停增援和拆除', true);
  // The buttons keep their labels and places but are disabled, and both answer a tap with the same
  // refusal. This counts on a disabled button still calling `run`.
  return buttons.map(each => ({ ...each, enabled: false, run: refuse }));
}

/**
 * A move starts from the panel of the destination cell. Without one under way, this button can
 * only close the panel and tell the player where to tap, naming the branch to pick there.
 */
function getRelocationButton({ branch, view, close }: BranchScreen): RowButton {
  if (branch.relocation) {
    return {
      label: '查看迁移进度',
      run: () => view.set({ tab: 'relocation', isConfirmingDismantle: false }),
    };
  }
  const leaveForMap = () => {
    close();
    ToastCenter.show(`点击目标单元格，在「领地建设 → 迁移驻地」中选择${branch.branchName}`);
  };
  return { label: '前往地图选址', run: leaveForMap };
}

export function overviewPage(screen: BranchScreen): Item[] {
  const { branch, status, view } = screen;
  // With the master switch off, the exploration status gives way to a note that the garrison only
  // defends.
  const note = branch.branchAutonomyEnabled ? status.explorationStatus : UNAUTHORISED_NOTE;
  return [
    grow(slot =>
      card(slot, { align: 'center', padding: 36, gap: 22 }, [
        sitePicture(BRANCH_SECT_DEFINITION.markerTexturePath, 280),
        slot =>
          factTable(slot, [
            { name: '当前状态', value: status.statusText },
            { name: '驻守成员', value: `${status.stationedCount} 人` },
            { name: '驻守战力', value: formatNumber(status.stationedPower) },
            { name: '行动范围', value: `分舵周围 ${AUTONOMOUS_RANGE} 格` },
          ]),
        // The note takes up the slack, so that the buttons stay in place when the warning replaces it.
        grow(
          view.isConfirmingDismantle
            ? notice(BRANCH_DISMANTLE_WARNING, palette.cinnabar)
            : notice(note, palette.inkSoft),
        ),
        slot => buttonRow(slot, listManagementButtons(screen)),
        divider(),
        slot => buttonRow(slot, [getRelocationButton(screen)]),
        line('在目标地块的「领地建设 → 迁移驻地」中选择本分舵。', 'caption'),
      ]),
    ),
  ];
}

/** The progress of the branch's move, or how to start one. */
export function relocationPage({ cells, branch, status, close }: BranchScreen): Item[] {
  const { relocation } = branch;
  const picturePath = BRANCH_SECT_DEFINITION.markerTexturePath;
  // The instructions are already on this card, so its button closes the panel without the toast
  // that the overview's button adds.
  if (!relocation) {
    const steps = [
      sitePicture(picturePath, 240),
      line('在地图上选择新址', 'heading'),
      paragraph('请在大世界地图上点击目标单元格，\n打开「领地建设 → 迁移驻地」，\n在迁移对象中选择本分舵。'),
      (slot: GameNode) => buttonRow(slot, [{ label: '前往地图选址', run: close }]),
    ];
    return [messageCard(steps)];
  }
  // During a move the branch record still points at the old cell, so the origin comes from
  // `branch` and the target from `relocation`. An origin that can't be found is shown by its id.
  const origin = cells.getCellById(branch.cellId);
  const move = {
    title: '分舵迁移中',
    picturePath,
    from: { name: origin ? cells.getDisplayName(origin) : branch.cellId, aura: branch.aura },
    to: { name: relocation.targetName, aura: relocation.targetAura },
    schedule: relocation,
    items: [
      line(
        `剩余 ${getRemainingMonths(relocation)} 个月 · 随迁成员 ${status.stationedCount} 人`,
        'heading',
        palette.accent,
      ),
      paragraph(
        '迁移期间暂停出征、增援、调回和拆除。\n驻守名单和自主行动设置保留，抵达后以新址为名。\n遇战事或目标失守时中止迁移，原址不变。',
      ),
      notice('关闭面板后继续推进时间，完成时全体驻守成员同步迁入。', palette.accent),
    ],
  };
  return [grow(slot => moveCard(slot, move))];
}
