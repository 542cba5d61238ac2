/*
 * Redirects a team that is already on a task to another cell, after a yes or no question. A call
 * to begin checks that the team may move and stores its task id; divert then takes the next order
 * for a cell, validates it and opens the question. The stored id marks that a team is waiting, and
 * it is cleared together with the popup. Confirming passes through commit, which sends the
 * redirect and moves the map's focus to the resulting route. Tasks are looked up again by id at
 * begin and at divert, since a task can end while the player is choosing.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isForceHeadquarters } from '../../diplomacy/wars/targets';
import { CONQUEST_AFTERMATH, describeDefenders } from '../../expansion/screens/dispatch/teamMissions';
import { isResting } from '../../members/memberRest';
import type { RetaskMode } from '../../tasks/expeditions/redirect';
import { holdsConqueredCell } from '../../tasks/kinds/fights';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { buttonRow, column, grow, type Item, PopupSlot, palette, text } from '../../ui';
import type { WorldCell } from '../../world/cells/WorldCell';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const VERBS: Readonly<Record<RetaskMode, string>> = { explore: '探索', conquer: '征服', garrison: '驻守' };
/** Of the question, apart from its lines. */
const HEIGHT = 400;
/**
 * Added to HEIGHT for each line that is really shown. A question with just its heading and hint is
 * 400 + 2 × 60 = 520 high.
 */
const LINE_HEIGHT = 60;
const NAMES_SHOWN = 3;
const TEAM_GONE = '队伍状态已经变化';

/**
 * The first attached member gives the team its name; a task without attached members gets a
 * generic one.
 */
function getTeamName(task: ActiveTaskEntry): string {
  const [leader] = TaskDispatchService.listAttachedMembers(task);
  return leader ? `${leader.name}小队` : '当前队伍';
}

/** Those who would march along although they still have to rest, or null. */
function describeWounded(task: ActiveTaskEntry): string | null {
  const names = TaskDispatchService.listAttachedMembers(task)
    .filter(isResting)
    .map(({ name }) => name);
  if (names.length === 0) return null;
  // The suffix gives the whole number of wounded, not the remainder: with five, three names are
  // shown, followed by 等5人.
  const others = names.length > NAMES_SHOWN ? `等${names.length}人` : '';
  return `${names.slice(0, NAMES_SHOWN).join('、')}${others}伤势未愈，也会随队前往`;
}

/** Whom the team can meet, and where a victory leaves it. */
function describeConquest(task: ActiveTaskEntry, cell: WorldCell): Item[] {
  // A condition that fails leaves false in the list. The caller skips such entries when it counts
  // lines for the popup's height.
  return [
    isForceHeadquarters(cell) &&
      (slot => text(slot, `此地是${getForceDefinition(cell.owner)!.name}的总驻地`, { bold: true })),
    ...describeDefenders(cell).map(
      (line): Item =>
        slot =>
          text(slot, line, { style: 'detail', color: palette.cinnabar }),
    ),
    holdsConqueredCell(task) &&
      (slot => text(slot, CONQUEST_AFTERMATH, { bold: true, color: palette.cinnabar })),
  ];
}

/**
 * Sends a team that is already in the field to another cell. After `begin`, the next explore, conquer or garrison
 * button asks whether to send that team instead of opening a dispatch screen.
 */
export class TeamRetask {
  /**
   * Null while no team waits for a target; divert then declines the order.
   */
  private taskId: string | null = null;
  private readonly dialog: PopupSlot;

  constructor(private readonly map: WorldMapTilePreview) {
    this.dialog = new PopupSlot(map.node);
  }

  begin(taskId: string): void {
    const task = TaskRepository.getActiveById(taskId);
    // Without a task there is no refusal text either, so the toast falls back to TEAM_GONE.
    const refusal = task && TaskDispatchService.getWorldTeamMoveUnavailableReason(task);
    if (!task || refusal) {
      ToastCenter.show(refusal ?? TEAM_GONE, true);
      return;
    }
    // Must come before the new id is stored, because it clears the id. It also closes a question
    // still open for an earlier team.
    this.end();
    this.taskId = taskId;
    this.map.focusTaskRoute(taskId);
    ToastCenter.show(`正在为${getTeamName(task)}选择目标：点击地块后选择探索、征服或驻守`);
  }

  /** Takes the order if a team is waiting for one. After a refusal the team still waits, so another cell can be tried. */
  divert(mode: RetaskMode, cell: WorldCell): boolean {
    // False tells the caller that the order was not taken. Once a team is waiting the answer is
    // true even after a refusal, so that the order is not also handled as an ordinary one.
    if (!this.taskId) return false;
    const task = TaskRepository.getActiveById(this.taskId);
    const refusal = task && TaskDispatchService.validateWorldTeamRetask(task.id, mode, cell.id);
    if (task && !refusal) this.ask(task, mode, cell);
    else ToastCenter.show(refusal ?? TEAM_GONE, true);
    // A task that is gone can never be redirected, so the waiting stops here. A mere refusal keeps
    // the id.
    if (!task) this.end();
    return true;
  }

  private end(): void {
    this.taskId = null;
    this.dialog.closePopup();
  }

  private ask(task: ActiveTaskEntry, mode: RetaskMode, cell: WorldCell): void {
    this.map.panels.info.hide();
    const [team, verb, target] = [getTeamName(task), VERBS[mode], this.map.cells.getDisplayName(cell)];
    const hint =
      task.status === 'fighting'
        ? '确认后立即脱离当前战场，并从当前位置前往'
        : '确认后放弃当前行动，并从当前位置直接前往';
    const wounded = describeWounded(task);
    // The question and the hint are fixed; the wounded line and the conquest warnings depend on
    // the team, the mode and the cell.
    const lines: Item[] = [
      slot => text(slot, `是否让「${team}」${verb}「${target}」？`, { style: 'heading' }),
      slot => text(slot, hint, { color: palette.inkSoft }),
      !!wounded && (slot => text(slot, wounded, { bold: true, color: palette.cinnabar })),
      ...(mode === 'conquer' ? describeConquest(task, cell) : []),
    ];
    // The report is worded now, from the same names as the question, so it matches what the player
    // confirmed.
    const commit = () => this.commit(task.id, mode, cell, `${team}已改派：前往${verb}${target}`);
    const { content } = this.dialog.openPopup('WorldTeamRetaskConfirm', {
      title: '确认队伍行动',
      height: HEIGHT + LINE_HEIGHT * lines.filter(Boolean).length,
      closesOutside: false,
      // Escape cancels the whole redirect, just as the cancel button does, and does not merely
      // close the popup.
      escape: () => this.end(),
      pause: () => GameTimeService.acquirePause('TeamRetask'),
    });
    column(content, {}, [
      grow(slot => column(slot, { gap: 20, justify: 'center' }, lines)),
      slot =>
        buttonRow(slot, [
          { label: '取消改派', kind: 'plain', run: () => this.end() },
          { label: '确认前往', kind: mode === 'conquer' ? 'danger' : 'primary', run: commit },
        ]),
    ]);
  }

  private commit(taskId: string, mode: RetaskMode, cell: WorldCell, report: string): void {
    // Clears the waiting team before the attempt, so a failure below leaves no half-finished
    // choice and the player has to begin again. The id arrives as a parameter because the field is
    // null from here on.
    this.end();
    try {
      const result = WorldRealtimeCombatService.redirectTask(taskId, mode, cell.id);
      if (!succeededOrToast(result, { highlight: true })) return;
      // Uses the id from the result rather than the one passed in, so the focus follows the task
      // that the redirect reports.
      this.map.focusTaskRoute(result.value.id);
      ToastCenter.show(report);
    } catch (error) {
      console.error('[WorldMapTilePreview] 队伍改派失败:', error);
      ToastCenter.show('队伍改派时发生异常，已解除时间暂停，请重新操作', true);
    }
  }
}
