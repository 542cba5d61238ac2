/*
 * Keeps the formations laid on map cells: it turns carried plates into records, collects monthly
 * upkeep, carries out the player's orders and works out what formations do in battle and lose by
 * it. The repository holds the live records and `FixedFormationRules` does the arithmetic. Private
 * helpers pass live records around, change them in place and then commit, while the public lookups
 * and orders give out copies. Whether a formation works is not stored but worked out by
 * `isEffective` on each question, so a change of land ownership counts at once. `ensureStarted`
 * has to run for upkeep and the forces' formations to be looked after.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { compareIds } from '../../base/collation';
import { once } from '../../base/once';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { RecipeMaterial } from '../../catalogs/recipes/RecipeMaterial';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { isKind } from '../../tasks/kinds/isKind';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { isOwnCell } from '../../world/cells/cellLookup';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { FixedFormationRecord } from './FixedFormationRecord';
import { FixedFormationRepository as Formations } from './FixedFormationRepository';
import {
  createCombatSide,
  type FormationBattleWear,
  type FormationCombatSide,
  type FormationCombatSnapshot,
  findFormationTemplate,
  getBattleWear,
  getDismantleMaterials,
  getFormationDiagram,
  getRepairMaterials,
  type ScaledStats,
  sumEffect,
  WORLD_FIXED_FORMATION_SLOT_COUNT,
} from './FixedFormationRules';
import { ensureNpcStrongholdFormations } from './forceFormations';

/**
 * Shallow copy, so a caller that sets a field on it does not alter the stored record.
 */
const copy = (formation: FixedFormationRecord): FixedFormationRecord => ({ ...formation });
/**
 * The inventory's bulk calls name the item `id`, where recipes say `itemId`.
 */
const toAmount = ({ itemId, count }: RecipeMaterial) => ({ id: itemId, count });
const getUpkeep = (formation: FixedFormationRecord) =>
  getFormationDiagram(formation).monthlyUpkeepSpiritStones;

/**
 * Guarded by `once`, since a second month listener would charge upkeep twice. The forces'
 * formations are topped up both when the shared map is ready and after strongholds have been
 * placed.
 */
const subscribe = once(() => {
  WorldMapCellData.onSharedReady(ensureNpcStrongholdFormations);
  WorldMapCellData.strongholdsPlaced.add(ensureNpcStrongholdFormations);
  GameTimeService.onMonthPassed(payUpkeep, 'WorldFixedFormationService');
});

/** A formation works while it is switched on, has durability left and stands on its owner's land. */
function isEffective({ active, currentDurability, cellId, ownerForceId }: FixedFormationRecord): boolean {
  // Switched on is not enough: a record without durability has no effect.
  if (!active || currentDurability <= 0) return false;
  // While the shared map is not there, the owner of a cell is undefined, so a force's formation
  // counts as not working.
  return ownerForceId === PLAYER_OWNER
    ? isOwnCell(cellId)
    : WorldMapCellData.shared?.getCellById(cellId)?.owner === ownerForceId;
}

/**
 * Covers all owners on the cell and returns the live records, which lets battle wear write to
 * them.
 */
function listEffectiveAt(cellId: string): FixedFormationRecord[] {
  return Formations.listAt(cellId).filter(isEffective);
}

/**
 * Works month by month, so a jump of several months charges each of them, and a formation that
 * goes off in one month is not charged for the next.
 */
function payUpkeep(monthsPassed: number): void {
  let isChanged = false;
  for (let month = 0; month < monthsPassed; month++) {
    // The filter builds a new list for each month, so formations switched off earlier in the run
    // drop out.
    for (const formation of Formations.lookup.own.filter(({ active }) => active)) {
      // The order matters: a formation that does not work is never charged. With 250 stones and
      // three that cost 100 each, the first two are paid and the third goes off with 50 left over.
      if (isEffective(formation) && EconomyRepository.spendLingShi(getUpkeep(formation))) continue;
      // It stays off when money or land comes back, until the player activates it again.
      formation.active = false;
      isChanged = true;
    }
  }
  if (isChanged) Formations.commit();
}

/** `verb` names the action in the refusal. */
function findOwn(id: string, verb: string): ActionResult<FixedFormationRecord> {
  // Returns the live record, so the orders below can change it and then commit.
  const formation = Formations.find(id);
  if (!formation) return refuse('固定阵法已经不存在');
  return formation.ownerForceId === PLAYER_OWNER
    ? succeed(formation)
    : refuse(`不能${verb}其他势力的固定阵法`);
}

/** The first activation costs a fee. Returns false when the sect can't pay it. */
function switchOn(formation: FixedFormationRecord): boolean {
  // An earlier activation skips the payment altogether. Nothing is committed here; the callers do
  // that once all their changes are made.
  const fee = getFormationDiagram(formation).activateSpiritStones;
  if (!formation.activatedOnce && !EconomyRepository.spendLingShi(fee)) return false;
  Formations.markActivated(formation);
  return true;
}

/**
 * Shared ending of the orders: publishes changes already made to the live record and answers with
 * a copy.
 */
function commit(formation: FixedFormationRecord): ActionResult<FixedFormationRecord> {
  Formations.commit();
  return succeed(copy(formation));
}

/**
 * Laying, restoring and losing a plate all go through this check, so a task cannot dispose of a
 * plate that it no longer holds.
 */
function findCarriedPlate(task: ActiveTaskEntry) {
  const plate = ArrayPlateInstanceRepository.get(task.fixedFormationPlateInstanceId);
  // The instance id alone does not suffice, because the plate may have been assigned to something
  // else in the meantime.
  const isCarried = plate?.assignmentKind === 'fixed_deploy' && plate.assignmentId === task.id;
  return isCarried && task.fixedFormationCompletedAtMonth === undefined ? plate : null;
}

/** The slot that was chosen at dispatch or, if that has been taken since, the first free one. */
function chooseSlot({ locationId, fixedFormationTargetSlotIndex }: ActiveTaskEntry): number | undefined {
  // With slots 0, 1 and 3 free, a wish for 3 gives 3 and a wish for 2 gives 0. `??` is needed
  // because slot 0 is a valid answer. Undefined means that the cell is full.
  const free = listFreeSlots(locationId, PLAYER_OWNER);
  return free.find(slot => slot === fixedFormationTargetSlotIndex) ?? free.at(0);
}

/**
 * Slots are counted per owner, so formations of others on the cell take none away. Switched-off
 * and ruined records still occupy theirs.
 */
function listFreeSlots(cellId: string, ownerId: string): number[] {
  const used = Formations.listOwnedAt(cellId, ownerId).map(({ slotIndex }) => slotIndex);
  return [...Array(WORLD_FIXED_FORMATION_SLOT_COUNT).keys()].filter(slot => !used.includes(slot));
}

/**
 * The array plates that are laid for good on cells of the map: the sect's, and those that guard the forces' headquarters
 * and strongholds. Records are handed out as copies.
 */
export class WorldFixedFormationService {
  /**
   * Repeated calls check the forces' formations again but do not subscribe again.
   */
  static ensureStarted(): void {
    ensureNpcStrongholdFormations();
    subscribe();
  }

  static onChanged(listener: () => void): () => void {
    return Formations.onChanged(listener);
  }

  // Lookups

  /** Ordered by cell id and slot. */
  static listAll(): FixedFormationRecord[] {
    const cellIds = [...Formations.lookup.byCell.keys()].sort(compareIds);
    return cellIds.flatMap(cellId => Formations.listAt(cellId)).map(copy);
  }

  static listEffectiveFormations(): FixedFormationRecord[] {
    return WorldFixedFormationService.listAll().filter(isEffective);
  }

  /**
   * Includes formations that are switched off, worn out or on lost land; `getEffectiveFormations`
   * leaves those out.
   */
  static listByCell(cellId: string, ownerId: string = PLAYER_OWNER): FixedFormationRecord[] {
    return Formations.listOwnedAt(cellId, ownerId).map(copy);
  }

  static getEffectiveFormations(cellId: string, ownerId: string = PLAYER_OWNER): FixedFormationRecord[] {
    return Formations.listOwnedAt(cellId, ownerId).filter(isEffective).map(copy);
  }

  static get(id: string): FixedFormationRecord | null {
    const formation = Formations.find(id);
    return formation && copy(formation);
  }

  static isPlayerTerritory(cellId: string): boolean {
    return isOwnCell(cellId);
  }

  /**
   * Reserved slots count as taken although no record stands there yet. Null when nothing is left;
   * slot 0 is a valid result, so callers must compare with null.
   */
  static getFirstEmptySlot(
    cellId: string,
    reservedSlots: readonly number[] = [],
    ownerId: string = PLAYER_OWNER,
  ): number | null {
    return listFreeSlots(cellId, ownerId).find(slot => !reservedSlots.includes(slot)) ?? null;
  }

  /**
   * Uses the same test as `payUpkeep`, so formations on lost land add nothing. It does not look at
   * whether the sect can afford the sum.
   */
  static getProjectedMonthlyUpkeep(): number {
    return Formations.lookup.own
      .filter(isEffective)
      .reduce((sum, formation) => sum + getUpkeep(formation), 0);
  }

  /** The cultivation speed that the player's spirit-gathering formations add on a cell, in percentage points. */
  static getSpiritGatherPercent(cellId: string): number {
    // Fades with durability: at half durability a formation adds half of its percentage.
    return sumEffect(Formations.listOwnedAt(cellId, PLAYER_OWNER).filter(isEffective), 'spirit_gather');
  }

  /** Whether the map must hide the formations of a cell. */
  static concealsOtherFormations(cellId: string): boolean {
    // The owner does not matter: a working concealing formation of the sect counts as well as one
    // of a force.
    return listEffectiveAt(cellId).some(({ formationType }) => formationType === 'conceal');
  }

  // Laying a formation

  /** Turns the plate that a commission carries into a formation. It stays switched off if the fee can't be paid. */
  static completeDeployment(task: ActiveTaskEntry): ActionResult<FixedFormationRecord> {
    const { locationId: cellId, fixedFormationTemplateId: templateId } = task;
    // Every refusal comes before the first change. The plate therefore remains with the task, and
    // the caller can still restore it or write it off.
    if (!isKind(task, 'fixed_formation') || !task.fixedFormationPlateInstanceId || !templateId) {
      return refuse('布阵任务数据不完整');
    }
    if (!isOwnCell(cellId)) return refuse('目标地块已不属于本宗，阵盘随队返还');
    const plate = findCarriedPlate(task);
    const template = findFormationTemplate(templateId);
    // Also covers a plate that is missing or no longer carried, since its template id is then
    // undefined. Past this line both `plate` and `template` are known to exist.
    if (plate?.templateId !== templateId || !template) return refuse('随队阵盘已经不存在，无法完成布阵');
    if (
      Formations.listOwnedAt(cellId, PLAYER_OWNER).some(
        other => other.formationType === template.formationType,
      )
    ) {
      return refuse('该地块已有同类固定阵法，阵盘随队返还');
    }
    const slotIndex = chooseSlot(task);
    // Compared with undefined because slot 0 is falsy.
    if (slotIndex === undefined) return refuse('该地块的四个固定阵位已经占满，阵盘随队返还');

    const deployerRosterIndex = task.fixedFormationDeployerRosterIndex ?? null;
    const formation = Formations.add(
      { id: Formations.takeNextId(), cellId, ownerForceId: PLAYER_OWNER, slotIndex, deployerRosterIndex },
      template,
    );
    // From here the record stands in for the plate, so the plate instance has to go or it could be
    // laid a second time.
    ArrayPlateInstanceRepository.remove(plate.instanceId);
    // The result is ignored on purpose: without the fee the formation is laid all the same, and
    // the player can activate it later.
    switchOn(formation);
    return commit(formation);
  }

  /** Puts a plate that was not laid back into storage. */
  static restoreDeploymentPlate(task: ActiveTaskEntry): boolean {
    // False when the task does not hold the plate, for instance because it has already been laid.
    const plate = findCarriedPlate(task);
    return plate !== null && ArrayPlateInstanceRepository.assign(plate.instanceId, null, null);
  }

  /** Destroys a plate that was not laid. */
  static loseDeploymentPlate(task: ActiveTaskEntry): boolean {
    const plate = findCarriedPlate(task);
    return plate !== null && ArrayPlateInstanceRepository.remove(plate.instanceId) !== null;
  }

  // The player's orders

  static activate(id: string): ActionResult<FixedFormationRecord> {
    const found = findOwn(id, '操作');
    if (!found.ok) return found;
    const formation = found.value;
    if (!isOwnCell(formation.cellId)) return refuse('只能在本宗领地内启阵');
    if (formation.currentDurability <= 0) return refuse('阵法耐久已尽，必须先修复');
    // Success without a fee or a commit, so repeating the order does no harm.
    if (formation.active) return succeed(copy(formation));
    if (switchOn(formation)) return commit(formation);
    // Only an unpaid first activation gets here, as that is the one case in which `switchOn`
    // returns false.
    return refuse(`首次启阵需要 ${getFormationDiagram(formation).activateSpiritStones} 灵石`);
  }

  static deactivate(id: string): ActionResult<FixedFormationRecord> {
    const found = findOwn(id, '操作');
    if (!found.ok) return found;
    // Allowed on lost land too, unlike the other orders. The paid first fee is not forgotten, so
    // switching on again is free.
    found.value.active = false;
    return commit(found.value);
  }

  static repair(id: string): ActionResult<FixedFormationRecord> {
    const found = findOwn(id, '修复');
    if (!found.ok) return found;
    const formation = found.value;
    if (!isOwnCell(formation.cellId)) return refuse('夺回该领地后才能修复阵法');
    if (formation.currentDurability >= formation.maxDurability) return refuse('阵法耐久已满');
    // The price follows from the missing durability, so it must be worked out and paid before the
    // durability is restored. A refusal leaves the formation as it was.
    if (!InventoryRepository.removeMany(getRepairMaterials(formation).map(toAmount))) {
      return refuse('库房中的修复材料不足');
    }
    formation.currentDurability = formation.maxDurability;
    return commit(formation);
  }

  static dismantle(id: string): ActionResult {
    const found = findOwn(id, '拆除');
    if (!found.ok) return found;
    if (!isOwnCell(found.value.cellId)) return refuse('只能拆除本宗领地内的阵法');
    // The record in `found.value` outlives its removal, so the refund can still be read from its
    // diagram. Durability plays no part in the refund.
    Formations.remove(id);
    InventoryRepository.addMany(getDismantleMaterials(found.value).map(toAmount), false);
    Formations.commit();
    return succeed();
  }

  // Battles

  static createCombatSnapshot(
    cellId: string | null | undefined,
    enemyForceId: string | null = null,
  ): FormationCombatSnapshot {
    // Without a cell there are no formations, and both sides come out neutral.
    const formations = cellId ? listEffectiveAt(cellId) : [];
    // Both sides are judged from the same list. The formations of a third force therefore hinder
    // the player and the enemy alike.
    return Object.freeze({
      player: createCombatSide(formations, PLAYER_OWNER),
      enemy: createCombatSide(formations, enemyForceId),
    });
  }

  static getCombatPowerMultiplier(
    cellId: string,
    side: keyof FormationCombatSnapshot,
    enemyForceId: string | null = null,
  ): number {
    // Stats divided by damage taken: 1.2 times the stats at 0.8 of the damage counts as 1.5 times
    // the power.
    return WorldFixedFormationService.createCombatSnapshot(cellId, enemyForceId)[side].combatPowerMultiplier;
  }

  static getKillAttack(cellId: string): number {
    return WorldFixedFormationService.createCombatSnapshot(cellId).player.killAttack;
  }

  static applyCombatStats<Stats extends ScaledStats>(stats: Stats, side: FormationCombatSide): Stats {
    const factor = side.statMultiplier;
    // Practically unchanged stats come back as the same object and not as a copy, so callers
    // should not write to the result.
    if (Math.abs(factor - 1) < 0.0001) return stats;
    // Rounding must not leave a fighter without health, attack or speed: at a factor of 0.1 an
    // attack of 3 becomes 1, whereas a defence of 3 may drop to 0.
    const scale = (value: number, least: number) => Math.max(least, Math.round(value * factor));
    return {
      ...stats,
      hp: scale(stats.hp, 1),
      attack: scale(stats.attack, 1),
      defense: scale(stats.defense, 0),
      attackSpeed: scale(stats.attackSpeed, 1),
    };
  }

  /** The force that the commission's target group belongs to. */
  static getTaskEnemyForceId(task: { readonly targetId?: string | null }): string | null {
    const groups = getCurrentSave()?.world?.wildNpcGroups;
    const id = task.targetId ?? '';
    // Only the save's own entries count, so an id that matches an inherited property name finds
    // nothing. A group without a source force gives null.
    return (groups && Object.hasOwn(groups, id) && groups[id]?.sourceForceId) || null;
  }

  /** A formation of the sect that is worn to nothing is gone; one of a force stays as a ruin that blocks its slot. */
  static applyBattleWearAfterCombat(cellId: string, battle: FormationBattleWear): void {
    // Formations that were not working, and those of a third force, come through the battle
    // without wear.
    const involved = listEffectiveAt(cellId).filter(
      ({ ownerForceId }) => ownerForceId === PLAYER_OWNER || ownerForceId === battle.enemyForceId,
    );
    for (const formation of involved) {
      const isOwn = formation.ownerForceId === PLAYER_OWNER;
      // The outcome is the player's, so it is turned round for the enemy: a victory means lost for
      // the force's formations and won for the sect's.
      const hasLost = isOwn !== (battle.outcome === 'victory');
      // Each formation is worn by the power of the other side. With defence 10 and opposing power
      // 200, a win costs 60 and a loss 160.
      const wear = getBattleWear(formation, isOwn ? battle.enemyPower : battle.playerPower, hasLost);
      formation.currentDurability = Math.max(0, formation.currentDurability - wear);
      if (formation.currentDurability > 0) continue;
      // Removing while looping is possible because `involved` is a filtered list of its own.
      if (isOwn) Formations.remove(formation.id);
      else formation.active = false;
    }
    // One commit for the whole battle, and none when no formation took part.
    if (involved.length > 0) Formations.commit();
  }
}
