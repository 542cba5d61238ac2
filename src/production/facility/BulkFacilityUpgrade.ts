/*
 * Upgrades a facility's idle slots in one go and reports the result in toasts. Built slots are
 * split by whether they are below the maximum level, and the idle ones below it go through
 * `facility.startSlotUpgrade` one at a time. Toasts for started, unaffordable and refused upgrades
 * come first, then those for the skipped slots.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { MAX_FACILITY_LEVEL } from '../ProductionSlot';
import { getSlotUpgradeCost } from './construction';
import type { Facility } from './Facility';
import { isWorking, type WorkSlot } from './WorkSlot';

/** Stops at the first shortage of spirit stones. Returns the toasts. */
function startUpgrades(facility: Facility, candidates: readonly WorkSlot[]): string[] {
  const { slotNoun, upgradeRefusals } = facility.description.construction;
  let started = 0;
  const shortage: string[] = [];
  const refusals = new Map<string, number>();
  for (const { id } of candidates) {
    const result = facility.startSlotUpgrade(id);
    if (result.ok) started++;
    else if (result.code === 'stones') {
      // Counts every candidate not started, including those refused earlier: with five candidates
      // and two started, it reports three.
      shortage.push(`灵石不足，剩余${candidates.length - started}处未升级`);
      break;
    } else {
      const brief = result.code === 'roomTooLow' ? upgradeRefusals.roomTooLowInBulk : undefined;
      const reason = brief ?? result.reason;
      // Refusals are grouped by their text, so a bulk wording without the target level lets slots
      // of different levels share one count.
      refusals.set(reason, (refusals.get(reason) ?? 0) + 1);
    }
  }
  return [
    ...(started > 0 ? [`${started}处${slotNoun}已开始升级`] : []),
    ...shortage,
    ...[...refusals].map(([reason, count]) => `${reason}（${count}处）`),
  ];
}

/** The spirit stones for all upgrades that can start now. */
export function getBulkUpgradeCost(facility: Facility): number {
  // A slot without an upgrade cost adds 0.
  return facility.slots.reduce((sum, slot) => sum + (getSlotUpgradeCost(facility, slot) ?? 0), 0);
}

/** "一键升级": upgrades every idle slot and accounts for the others in toasts. */
export function runBulkFacilityUpgrade(facility: Facility): void {
  const noun = facility.description.construction.slotNoun;
  const built = facility.slots.filter(slot => slot.built);
  if (built.length === 0) {
    const isBuilding = facility.slots.some(({ status }) => status === 'building');
    ToastCenter.show(isBuilding ? `${noun}尚在建造，请完工后升级` : `请先建造${noun}，再进行升级`);
    return;
  }
  const upgradeable = built.filter(({ level }) => level < MAX_FACILITY_LEVEL);
  // Counted before any upgrade starts, since a slot that has just begun could otherwise also be
  // reported as already upgrading.
  const skipped: [count: number, text: string][] = [
    [upgradeable.filter(isWorking).length, '使用中，请空闲后升级'],
    [upgradeable.filter(({ status }) => status === 'upgrading').length, '正在升级，请等待完成'],
    [built.length - upgradeable.length, '已满级，无需升级'],
  ];
  for (const text of startUpgrades(
    facility,
    upgradeable.filter(({ status }) => status === 'idle'),
  ))
    ToastCenter.show(text);
  for (const [count, text] of skipped) if (count > 0) ToastCenter.show(`${count}处${noun}${text}`);
}
