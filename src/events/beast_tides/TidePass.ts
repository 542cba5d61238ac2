/*
 * Moves the running beast tide forward and applies the consequences to map, tasks, treasury and
 * records. `march` brings the groups out of the omen and along their routes, fighting on the
 * sect's cells and laying waste to unowned ones. A battle that isn't settled at once leaves its
 * group engaged until `followBattles` or a direct `endBattle` sends it to `defeat` or back to
 * marching. `endIfOver` closes the tide when no group is in play. The public fields gather what
 * has changed for the caller.
 */
import { formatNumber } from '../../base/formatNumber';
import { mixSeed, mulberry32 } from '../../base/random';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import type { TaskCombatOutcome } from '../../combat/task/TaskCombatResult';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { loseBranch } from '../../expansion/autonomy/branches/loseBranch';
import { transferCells } from '../../expansion/territory/transferCells';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import { findDefendingGarrison } from '../../tasks/expeditions/beastTides';
import { isActiveGarrison } from '../../tasks/kinds/garrisons';
import { isKind } from '../../tasks/kinds/isKind';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { isTaskRecalled } from '../../tasks/TaskEntry';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { TaskRepository } from '../../tasks/TaskRepository';
import { findCellName, isOwnCell } from '../../world/cells/cellLookup';
import { NO_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import {
  getEventDisplayName,
  isInPlay,
  rollInterval,
  rollReward,
  startLeg,
  TIDE_SCALES,
} from './BeastTideRules';
import { isUnowned } from './tideRoutes';
import type { BeastTideEvent, BeastTideGroup } from './WorldBeastTideState';

/**
 * Shown to the player as they stand in titles and toasts, and `resume` chooses its message by
 * them, so the words are both text and key.
 */
export type BattleMethod = '守御' | '阻击';

/** One update of the running tide: its marches, or the results of battles. Collects what has changed. */
export class TidePass {
  /**
   * Set by `march` and `endBattle`. `endIfOver` leaves it alone and reports through its return
   * value.
   */
  hasChanged = false;
  playerTerritoryChanged = false;
  /**
   * Cells laid waste in this pass, whether they were unowned before or have just been lost by the
   * sect.
   */
  readonly changedCellIds = new Set<string>();
  /**
   * Read once, so all the legs started in this pass count from the same month.
   */
  private readonly month = GameTimeService.totalMonths;

  constructor(
    private readonly save: GameSave,
    private readonly cells: WorldMapCellData,
    readonly event: BeastTideEvent,
  ) {}

  private get name(): string {
    return getEventDisplayName(this.event);
  }

  // Marching

  march(): void {
    const { event, month } = this;
    if (event.status === 'omen') {
      // Until the omen is over the whole tide waits, and the pass reports no change.
      if (month < event.beginsAtMonth) return;
      event.status = 'active';
      this.hasChanged = true;
      // Groups come in at their stored index, not at the next one. The loop below still runs in
      // this pass, but `startLeg` has put the next move at least 4 months off, so nobody advances
      // twice.
      for (const group of event.groups) if (group.status === 'omen') this.enter(group, group.routeIndex);
      const { setting } = TIDE_SCALES[event.scale];
      ToastCenter.show(`十月已过，${this.name}现身！可在大世界查看固定行进路线并组织阻击`, true, { setting });
    }
    // A group takes one step in a pass however late it is, and its new leg counts from the present
    // month, so missed months are not caught up.
    for (const group of event.groups) {
      // Engaged groups stand still until their battle has been followed up.
      if (group.status !== 'marching') continue;
      // The herd has fought those who stood here free when it came, so this garrison has come since.
      if (findDefendingGarrison(group.currentCellId)) this.assault(group);
      else if (month >= group.nextMoveAtMonth) {
        // Has to come before `enter`, which overwrites the `currentCellId` that `leave` reads; the
        // other way round the sect would lose the cell ahead instead of the one behind.
        this.leave(group);
        this.enter(group, group.routeIndex + 1);
      } else continue;
      this.hasChanged = true;
    }
  }

  /** The group escapes at the end of its route, and before the land of another force. */
  private enter(group: BeastTideGroup, routeIndex: number): void {
    const cell = this.cells.getCellById(group.routeCellIds[routeIndex]);
    if (!cell || !(isUnowned(cell) || isOwnCell(cell))) {
      // Just the status changes. `currentCellId` keeps the last cell, but an escaped group no
      // longer counts as standing there.
      group.status = 'escaped';
      return;
    }
    // Set before the assault, which may turn it into 'engaged' or 'defeated'; setting it
    // afterwards would wipe out that result. The route index likewise has to be in place before
    // `startLeg`, which rolls the length from it.
    group.status = 'marching';
    group.routeIndex = routeIndex;
    group.currentCellId = cell.id;
    startLeg(group, this.month);
    // A cell of the sect isn't lost on arrival: even undefended it stays the sect's until the
    // group leaves.
    if (isOwnCell(cell)) this.assault(group);
    else this.layWaste(cell);
  }

  private assault(group: BeastTideGroup): void {
    const { id, currentCellId, speciesName, combatPower, routeIndex } = group;
    // Has three outcomes. A battle in real time engages the group, an immediate victory defeats
    // it, and with no defence or a lost one it stays 'marching' while its leg runs on. The last
    // argument stays the same for repeated assaults at one stop and differs at the next.
    const defense = TaskDispatchService.resolveWorldBeastTideDefense(
      currentCellId,
      id,
      `${speciesName}群`,
      combatPower,
      `${id}:${routeIndex}`,
    );
    if (defense?.kind === 'realtime_started') {
      // Status, task id and kind belong together: `followBattles` finds the battle by the id, and
      // `endBattle` clears both id and kind.
      group.status = 'engaged';
      group.engagedTaskId = defense.taskId;
      group.engagementKind = 'defense';
      ToastCenter.show(
        `${findCellName(currentCellId) ?? '驻地'}守军已经迎战${speciesName}群，进入战斗日`,
        true,
      );
    } else if (defense?.result.outcome === 'victory') this.defeat(group, '守御');
  }

  /**
   * Meant for cells without an owner, so `leave` transfers a lost cell before it calls this.
   */
  private layWaste({ id }: WorldCell): void {
    WorldNpcGenerator.resetLocalControllerForUnownedCell(id);
    TaskRefreshService.notifyKnownSourcesChanged();
    this.changedCellIds.add(id);
  }

  /** The last group to leave a cell of the sect takes it. The headquarters may have moved onto the route; it is spared. */
  private leave(group: BeastTideGroup): void {
    const { save, cells } = this;
    const cell = cells.getCellById(group.currentCellId);
    // Cells the sect doesn't own have nothing to lose here; they were laid waste on entry.
    if (!cell || !isOwnCell(cell) || cell.id === getPlayerHeadquartersCellId(save.world)) return;
    const staysThere = (other: BeastTideGroup) => isInPlay(other) && other.currentCellId === cell.id;
    // If two groups share a cell, the departure of the first changes nothing and that of the
    // second takes it. Defeated and escaped groups don't hold a cell.
    if (this.event.groups.some(other => other !== group && staysThere(other))) return;

    // Branch and name are looked up while the cell still belongs to the sect, ahead of the
    // transfer below.
    const branch = WorldTerritoryBuildingService.getBranchByCell(cell.id);
    const cellName = cells.getDisplayName(cell);
    if (branch) loseBranch(branch, this.name);
    transferCells([cell], NO_OWNER);
    this.layWaste(cell);
    this.playerTerritoryChanged = true;
    RecordRepository.addMajor('force', 'territory_lost', [cellName, this.name, 'beasts']);
    ToastCenter.show(`${this.name}已离开${cellName}，该格未能守住，已沦为无主之地`, true);
  }

  // Battles

  /** Releases the groups whose commission has a result, or has ended without one. */
  followBattles(): void {
    for (const group of this.event.groups) {
      if (!group.engagedTaskId) continue;
      const task = TaskRepository.getActiveById(group.engagedTaskId);
      // Either the mark on the group or the flag on the task makes it a defence; the latter also
      // covers a group without that mark.
      const isDefense = group.engagementKind === 'defense' || task?.beastTideDefense === true;
      const method = isDefense ? '守御' : '阻击';
      // The commission is still running for this group, so without a combat result the group goes
      // on waiting. A recalled task, or one that now has another kind or target, falls through and
      // releases the group.
      if (task && !isTaskRecalled(task) && isKind(task, 'beast_tide') && task.targetId === group.id) {
        if (task.combatResult) this.endBattle(group, task.combatResult.outcome, method);
        continue;
      }
      // A defender who is back on guard has won.
      const hasHeld = isDefense && task && isActiveGarrison(task) && task.locationId === group.currentCellId;
      // null stands for a battle that ended without a result, which sends an engaged group back on
      // the march.
      this.endBattle(group, hasHeld ? 'victory' : null, method);
    }
  }

  endBattle(group: BeastTideGroup, outcome: TaskCombatOutcome | null, method: BattleMethod): void {
    this.hasChanged = true;
    // Cleared whatever the outcome, so that `followBattles` doesn't handle the same battle again.
    delete group.engagedTaskId;
    delete group.engagementKind;
    // A group that isn't engaged any more keeps its status unless the outcome is a victory.
    if (outcome === 'victory') this.defeat(group, method);
    else if (group.status === 'engaged') this.resume(group, method);
  }

  private resume(group: BeastTideGroup, method: BattleMethod): void {
    group.status = 'marching';
    // The whole leg on this cell starts again from the present month, which leaves time for
    // another attempt before the group moves on.
    startLeg(group, this.month);
    ToastCenter.show(
      method === '阻击'
        ? `阻击${group.speciesName}群失利，兽群将在整顿后继续沿原路线推进`
        : `${findCellName(group.currentCellId) ?? '驻地'}守御失利，${this.name}将继续推进，离格前仍可阻击保住领地`,
      true,
    );
  }

  private defeat(group: BeastTideGroup, method: BattleMethod): void {
    group.status = 'defeated';
    // A second victory over the same group marks it defeated again but pays nothing.
    if (group.rewardGranted) return;
    group.rewardGranted = true;
    const { groups, sectLevelSnapshot } = this.event;
    // Uses the level stored with the event, so the sect's growth during the tide doesn't alter the
    // reward. It is normalised first because `rollReward` uses it as a table index.
    const { lingShi, prestige, material } = rollReward(group.seed, normalizeSectLevel(sectLevelSnapshot));
    EconomyRepository.addLingShi(lingShi);
    EconomyRepository.addShengWang(prestige);
    if (material) InventoryRepository.add(material.itemId, material.quantity);

    const goods = material ? `${getItemDefinition(material.itemId)!.name}×${material.quantity}` : '';
    // Counted over all groups, beaten ones included, so a group keeps its number: the second of
    // three is 第2/3支.
    const label = `第${groups.indexOf(group) + 1}/${groups.length}支`;
    const herd = `${group.speciesName}群`;
    const title = [this.name + method, label, findCellName(group.currentCellId) ?? '未知地域', herd].join(
      '·',
    );
    RecordRepository.addRecent('affair', 'task_reward_granted', [title, lingShi, prestige, goods]);
    const pay = `获得灵石${formatNumber(lingShi)}、声望${formatNumber(prestige)}${goods && `、${goods}`}`;
    ToastCenter.show(`${label}${herd}${method}告捷。${pay}`);
  }

  /** Ends the tide once no group is left, and schedules the next of its scale. */
  endIfOver(): boolean {
    const { event, month } = this;
    // Engaged groups count too, so the tide can't end in the middle of a battle.
    if (event.groups.some(isInPlay)) return false;
    const state = this.save.world.beastTide;
    const random = mulberry32(mixSeed(event.seed, month, state.sequence));
    const { due, setting } = TIDE_SCALES[event.scale];
    // Takes the tide out of the save; the pass still holds the event, which the lines below need
    // for its scale and groups.
    state.activeEvent = null;
    // `due` names the field of this scale, so the date of the other scale stays untouched. A small
    // tide that ends in month 500 is followed by the next between months 680 and 860.
    state[due] = month + rollInterval(random, event.scale);
    state.waitingForTerritory = false;
    // Escaped groups are left out, so the record sets the beaten ones against the total.
    const beaten = event.groups.filter(({ status }) => status === 'defeated').length;
    RecordRepository.addMajor('force', 'beast_tide_ended', [this.name, event.groups.length, beaten]);
    ToastCenter.show(`本轮${this.name}已经结束，边地重新归于平静`, false, { setting });
    return true;
  }
}
