/*
 * Opens the popup in which the player picks a stored plate for the array nexus. The shared
 * platform picker draws the tabs, rows and pages; the code here supplies the rows of a tab and
 * what a tap on one does.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import type { SectFormationType } from '../../../catalogs/recipes/FormationTypes';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { TabItem } from '../../../ui';
import { MountainGuardArrayNexusRepository as Nexus } from '../../guard_array/MountainGuardArrayNexusRepository';
import type { SectPlate } from '../../guard_array/SectPlate';
import { openPlatformPicker, type PickerRow } from '../platforms/platformPicker';
import { describePlate, formatDurability } from './plateTexts';

const TABS: readonly TabItem<SectFormationType>[] = [
  { id: 'defense', label: '防御' },
  { id: 'attack', label: '攻伐' },
  { id: 'empower', label: '加持' },
  { id: 'resonance', label: '共鸣' },
];

function toRow(plate: SectPlate): PickerRow {
  return {
    productId: plate.template.productId,
    detail: `${GRADE_NAMES[plate.template.grade]}　耐久 ${formatDurability(plate)}`,
    effect: describePlate(plate),
    choose: () => {
      // A refused replacement returns false, which keeps the picker open for another choice. Only
      // a success shows the toast and returns true, which closes it.
      if (!succeededOrToast(Nexus.replaceSelected(plate.instance.instanceId))) return false;
      ToastCenter.show('护宗阵盘已装配', true);
      return true;
    },
  };
}

export function openPlatePicker(owner: GameNode): void {
  openPlatformPicker(owner, {
    title: '选择护宗阵盘',
    head: TABS,
    rowsPerPage: 5,
    paging: 'whenNeeded',
    emptyText: '库房中没有该类型的护宗阵盘',
    // The tab ids are the plate types themselves, so a plain comparison filters the list.
    listRows: type =>
      Nexus.listInstallableSectArrays()
        .filter(plate => plate.type === type)
        .map(toRow),
  });
}
