/*
 * Describes a move of the headquarters or of a branch as data for the move card, together with the
 * button that starts it. Both descriptions first build the route; a running move then returns its
 * progress without a button, and otherwise the terms, the verdict and a two-tap button follow.
 * Starting a branch move also writes the save at once, and the view's saving flag marks that time
 * for the rest of the screen.
 */
import { succeededOrToast } from '../../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../../core/save/currentSave';
import { RuntimeSaveSync } from '../../../../core/save/RuntimeSaveSync';
import { formatMonth } from '../../../../core/time/calendar';
import { formatNumber, palette, type RowButton } from '../../../../ui';
import type { WorldCell } from '../../../../world/cells/WorldCell';
import { PlayerBranchSectService } from '../../../autonomy/PlayerBranchSectService';
import { BranchRelocationService } from '../../../territory/BranchRelocationService';
import { PlayerHeadquartersService as Headquarters } from '../../../territory/PlayerHeadquartersService';
import type { BranchRelocation, BranchSectRecord } from '../../../territory/TerritoryBuildingRecord';
import { BRANCH_SECT_DEFINITION } from '../../../territory/WorldTerritoryBuildingCatalog';
import { getRemainingMonths, type Move } from '../moveCard';
import { line, notice, paragraph, report, verdict } from '../territoryPieces';
import { type ConstructionScreen, twoTapButton } from './ConstructionScreen';

const HEADQUARTERS_PICTURE = 'textures/markers/sect_marker';
const ARMED_LABEL = '再次确认迁移';

/** `start` is false while the move runs. */
type MoveOffer = Move & { readonly start: RowButton | false };

/**
 * The aura comes from the cell's resource preview, so the two ends of a planned move are measured
 * the same way.
 */
function describePlace({ cells }: ConstructionScreen, cell: WorldCell) {
  return { name: cells.getDisplayName(cell), aura: cells.getResourcePreview(cell).aura };
}

/** A running move shows its own target, whichever cell the panel is open on. */
function describeTarget(screen: ConstructionScreen, running?: BranchRelocation | null) {
  return running
    ? { name: running.targetName, aura: running.targetAura }
    : describePlace(screen, screen.cell);
}

export function describeHeadquartersMove(screen: ConstructionScreen): MoveOffer {
  const { cells, cell } = screen;
  // The seat's cell may not be found; the route then uses a general name and an aura of 0.
  const seat = cells.getCellById(Headquarters.getCurrentCellId());
  const running = Headquarters.getRelocation();
  const route = {
    picturePath: HEADQUARTERS_PICTURE,
    from: seat ? describePlace(screen, seat) : { name: '当前驻地', aura: 0 },
    to: describeTarget(screen, running),
    schedule: running,
  };
  // Handled before anything about a new move is asked, since price, duration and obstacles do not
  // matter while one is under way. The cost shown is the one kept in the running record, not the
  // current price.
  if (running) {
    const items = [
      line(`工程剩余 ${Headquarters.getRemainingMonths()} 个月`, 'heading', palette.accent),
      line(
        `已投入 ${formatNumber(running.costLingShi)} 灵石 · 预计${formatMonth(running.completesAtMonth)}完成`,
      ),
      paragraph(
        '迁移完成前仍以旧驻地为任务起点和战争目标；目标领地若失守或陷入战事，工程取消并返还一半灵石。',
      ),
      notice('同一时间只能进行一次驻地迁移', palette.accent),
    ];
    return { ...route, title: '驻地迁移中', items, start: false };
  }
  const months = Headquarters.getDurationMonths();
  // The same reason feeds the verdict text and the start button, which keeps the two from
  // disagreeing.
  const reason = Headquarters.getStartUnavailableReason(cells, cell);
  const items = [
    line(`迁移费用 ${formatNumber(Headquarters.getCostLingShi())} 灵石`, 'label'),
    line(`建设工期 ${months} 个月`, 'label'),
    paragraph(
      '完工后，总部标记、宗门灵气、任务起点、外交距离与敌方进攻目标统一切换到新驻地。旧驻地仅保留为普通领地，不会生成分舵。',
    ),
    verdict(reason, '可迁移：归本宗所有 · 非水域 · 非当前驻地\n未在交战 · 灵石充足'),
  ];
  const run = () =>
    report(Headquarters.startRelocation(cells, cell.id), `驻地迁移工程已经开始，预计${months}个月完成`);
  const start = twoTapButton(screen, { label: '开始迁移驻地', armedLabel: ARMED_LABEL, reason, run });
  return { ...route, title: '选定新的宗门总驻地', items, start };
}

/** The move stays started when the write fails. Nothing is reported into another game. */
async function startBranchMove(screen: ConstructionScreen, branchId: string): Promise<void> {
  // Taken out before the first wait, so the rest of the function works with the cell and view it
  // started with.
  const { cells, cell, view } = screen;
  // Remembered so that, after the wait, a player who has loaded another game meanwhile gets no
  // message and no closed panel from this one.
  const save = getCurrentSave();
  const result = BranchRelocationService.startBranchRelocation(cells, branchId, cell.id);
  // A refused start ends here with its toast, and nothing is written.
  if (!succeededOrToast(result, { highlight: true })) return;
  // Set before the wait, because the player can still tap during the write. It locks the choice of
  // what to move and switches the hint on the card.
  view.set({ isSavingMove: true });
  try {
    await RuntimeSaveSync.flushToDiskAfterFrameImmediately();
    if (getCurrentSave() !== save) return;
    ToastCenter.show('分舵迁移已开始，进度已保存');
    screen.close();
  } catch (error) {
    // Logged ahead of the save comparison, so the error reaches the console even when the player
    // is already in another game.
    console.error('[WorldTerritoryConstructionPanel] 分舵迁移保存失败:', error);
    if (getCurrentSave() !== save) return;
    ToastCenter.show('迁移已开始，但保存失败，请手动保存后再退出游戏', true);
    // The panel stays open after a failed write, so the flag must be cleared to unlock it.
    view.set({ isSavingMove: false });
  }
}

export function describeBranchMove(screen: ConstructionScreen, branch: BranchSectRecord): MoveOffer {
  const { cells, cell, view } = screen;
  const { relocation: running } = branch;
  // If the home cell is not found, the aura stored on the branch stands in. The starting point
  // carries the branch's name rather than the cell's.
  const home = cells.getCellById(branch.cellId);
  const route = {
    picturePath: BRANCH_SECT_DEFINITION.markerTexturePath,
    from: { name: branch.branchName, aura: home ? cells.getResourcePreview(home).aura : branch.aura },
    to: describeTarget(screen, running),
    schedule: running,
  };
  // Shared by the running and the planned card, so the conditions read the same before and after
  // the start.
  const terms = [
    line(`随迁成员 ${PlayerBranchSectService.getStationedMembers(branch).length} 人`, 'label'),
    paragraph(
      '距离越远，迁移时间越长。驻守成员随分舵同步迁入，权限保留，抵达后以新址为名。迁移期间暂停分舵行动；出现战事或目标失守时中止迁移。',
    ),
  ];
  if (running) {
    // The move is already running while its save is being written, so the saving hint belongs to
    // this case.
    const hint = view.isSavingMove
      ? '正在保存迁移进度…'
      : '关闭面板后继续推进时间，抵达时全体驻守成员同步迁入。';
    const items = [
      line(`迁移剩余 ${getRemainingMonths(running)} 个月`, 'heading', palette.accent),
      ...terms,
      notice(hint, palette.accent),
    ];
    return { ...route, title: '分舵迁移中', items, start: false };
  }
  // Obstacles of the branch itself come before those of the target, and only the first one found
  // is shown.
  const reason =
    BranchRelocationService.getBranchRelocationUnavailableReason(branch.id) ??
    BranchRelocationService.getBranchRelocationTargetUnavailableReason(cells, branch, cell);
  const items = [
    line(`预计耗时 ${BranchRelocationService.getBranchRelocationMonths(cells, branch, cell)} 个月`, 'label'),
    ...terms,
    verdict(reason, '将迁入当前选中的地图单元格；确认后开始迁移。'),
  ];
  // `void` drops the promise on purpose: a failed write is handled inside `startBranchMove`.
  const run = () => void startBranchMove(screen, branch.id);
  const start = twoTapButton(screen, { label: '开始迁移分舵', armedLabel: ARMED_LABEL, reason, run });
  return { ...route, title: '选定新的分舵驻地', items, start };
}
