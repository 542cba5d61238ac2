/*
 * Builds the panel of the guard array: the slot cards, the selected slot with its plate, the
 * running array, the costs and the main button. Each build reads the repository afresh and
 * condenses a slot into a SlotView, whose flags decide captions, colours and which buttons are
 * enabled. Player actions go back to the repository through withToast, which reports the result.
 * The repair, removal and activation calls name no slot, so the controls for them are drawn from
 * the view of the selected slot.
 */
import type { ActionResult } from '../../../base/ActionResult';
import { GRADE_NAMES } from '../../../base/Grade';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { SECT_FORMATION_TYPE_NAMES, type SectFormationType } from '../../../catalogs/recipes/FormationTypes';
import { getFormationIconPath } from '../../../catalogs/recipes/ZhentuCatalog';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../core/save/currentSave';
import type { GameNode } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import type { BuildingUpgradeOffer } from '../../../sect/screens/buildingUpgradePopup';
import {
  type Build,
  costColor,
  formatNumber,
  formatShort,
  gradeColor,
  grow,
  palette,
  text,
} from '../../../ui';
import { MountainGuardArrayNexusRepository as Nexus } from '../../guard_array/MountainGuardArrayNexusRepository';
import {
  GUARD_ARRAY_NEXUS_ID,
  type MountainGuardArraySlot,
} from '../../guard_array/MountainGuardArrayNexusSection';
import type { SectPlate } from '../../guard_array/SectPlate';
import { getPlatformLimits } from '../../PlatformRules';
import { workshopPage } from '../facility/workshopPieces';
import {
  costStrip,
  describeSlotLevels,
  lineButton,
  platformHeader,
  productLine,
  settingRow,
  startButton,
  titledStrip,
  vacantStand,
  valueWithNote,
} from '../platforms/platformPieces';
import { type PlatformCard, platformSlots, selectedSlotCard } from '../platforms/platformSlots';
import { SlotPlatformPanelView } from '../platforms/SlotPlatformPanelView';
import { openPlatePicker } from './platePicker';
import { describePlate, describeStrengths, formatDurability } from './plateTexts';

/**
 * Used both for the cards of empty slots and for the stand in the selected slot's card.
 */
const VACANT_ART = 'textures/formation/array_seat_empty';

interface SlotView {
  readonly plate: SectPlate | null;
  readonly isActive: boolean;
  readonly isRepairing: boolean;
  /** The plate can't be taken out or repaired while it runs or the sect is under attack. */
  readonly isLocked: boolean;
}

/**
 * Locking has two sources. The running slot is locked even in peace, and under attack all slots
 * are, including those that are idle or empty.
 */
function viewSlot({ id, repairMonthsRemaining }: MountainGuardArraySlot): SlotView {
  const { activeSlotId, underAttack } = Nexus.getState();
  const isActive = id === activeSlotId;
  const plate = Nexus.getInstalledPlate(id);
  return { plate, isActive, isRepairing: repairMonthsRemaining > 0, isLocked: isActive || underAttack };
}

/**
 * The picture depends on the formation type alone, so plates of different grades share it.
 */
function getArt(type: SectFormationType): string {
  return getFormationIconPath('array_plate', 'sect', type);
}

/**
 * A slot without a plate still makes a full card, with placeholder texts and null for its art.
 */
function describeCard({ plate, isActive }: SlotView, isSelected: boolean): PlatformCard {
  // The order matters: a running plate shows its durability even when selected, but an idle
  // selected slot shows that it is the current one instead. Its durability can then be read in the
  // larger card below.
  const getFooter = () => {
    if (isActive && plate) return `启阵中 · 耐久${formatDurability(plate)}`;
    if (isSelected) return '当前阵位';
    return plate ? `耐久 ${formatDurability(plate)}` : '选择阵位';
  };
  return {
    title: plate?.template.name ?? '空置阵位',
    art: plate && getArt(plate.type),
    effect: plate ? describePlate(plate) : '选择阵盘',
    footer: getFooter(),
    activeTag: isActive ? '启阵中' : undefined,
  };
}

/**
 * The start operation is handed over detached from the repository, so it must work without being
 * called as a method of it.
 */
function describeUpgrade(): BuildingUpgradeOffer {
  return {
    ...describeSlotLevels(GUARD_ARRAY_NEXUS_ID, ['阵位上限', '阵枢等级', '阵盘品阶上限']),
    verb: '升级',
    note: '升级完成后提高阵位上限与可装配阵盘的最高品阶。',
    noteAtTop: '护山阵枢已达最高等级，可启用全部阵位并装配仙级阵盘。',
    start: Nexus.startUpgrade,
  };
}

/**
 * Returns a handler; the operation runs at the tap, not while the panel is built. The success text
 * follows only if succeededOrToast accepts the result.
 */
function withToast(operation: () => ActionResult, successText: string): () => void {
  return () => succeededOrToast(operation()) && ToastCenter.show(successText, true);
}

function repairRow({ plate, isRepairing, isLocked }: SlotView): Build {
  const costs = Nexus.getRepairCosts();
  // Each material reads as name, owned amount, slash, needed amount. The assertion requires every
  // repair material to be in the item catalog.
  const materials = costs.map(
    ({ itemId, owned, count }) => `${getItemDefinition(itemId)!.name}${formatShort(owned)}/${count}`,
  );
  // Two to a line, so that no name is split.
  const lines = [materials.slice(0, 2).join('、'), materials.slice(2).join('、')];
  // Materials A, B and C become "A、B、" and "C" on the next line. With two or fewer, the empty
  // second line is filtered out, so no separator trails. Without costs the result is an empty
  // string, and the text then depends on whether there is a plate.
  const value = lines.filter(Boolean).join('、\n') || (plate ? '阵盘耐久已满' : '安装阵盘后可修复');
  const isShort = costs.some(({ owned, count }) => owned < count);
  const color = costs.length > 0 ? costColor(!isShort) : palette.inkSoft;
  // A repair in progress is named before the general obstacle. A shortage of materials is no
  // obstacle here: it changes the colour of the list, but the button stays enabled and the
  // repository answers the attempt.
  const obstacle = (isRepairing && '修复中') || ((costs.length === 0 || isLocked) && '不可修复');
  const repair = withToast(Nexus.startRepairSelected, '护宗阵盘已修复');
  return settingRow('修复阵盘', [
    grow(slot => text(slot, value, { style: costs.length > 0 ? 'caption' : 'body', color, wrap: true })),
    // With nothing to repair, the refusal would ask the player to close the array in vain.
    lineButton('Repair', obstacle || '修 复', !obstacle, () => costs.length > 0 && repair()),
  ]);
}

/**
 * Shows the array that is in effect, whichever slot is selected. A durability ratio of 0.756 reads
 * as 76%.
 */
function buildRunningArray(parent: GameNode): void {
  const effect = Nexus.getActiveEffect();
  titledStrip(parent, '护宗大阵', [
    effect
      ? valueWithNote(
          `${effect.template.name} · 当前效力${Math.round(effect.durabilityRatio * 100)}%`,
          describeStrengths(effect),
          palette.jade,
        )
      : valueWithNote('尚未开启护宗大阵', '同一时间只能开启一座护宗大阵', palette.inkSoft),
  ]);
}

function buildCosts(parent: GameNode, plate: SectPlate | null): void {
  // The activation fee counts as paid once the plate has been activated. An empty slot falls
  // through to the other branch and shows 0.
  const fee = plate?.instance.activatedOnce
    ? '已支付'
    : `${formatNumber(plate?.diagram.activateSpiritStones ?? 0)}灵石`;
  costStrip(parent, '启阵与维护', plate?.template.productId, [
    [`首次启阵 ${fee}`, palette.accent],
    [`每月维护 ${formatNumber(plate?.diagram.monthlyUpkeepSpiritStones ?? 0)}灵石`, palette.ink],
  ]);
}

function arrayButton({ plate, isActive }: SlotView): Build {
  const { underAttack, activeSlotId } = Nexus.getState();
  // The selected slot decides between closing and activating. When another slot is running,
  // activation counts as a switch, which changes only the success text.
  const operate = isActive
    ? withToast(Nexus.deactivate, '护宗大阵已关闭')
    : withToast(Nexus.activateSelected, activeSlotId ? '护宗大阵已切换' : '护宗大阵已开启');
  // An attack overrides every other caption. An empty slot reads as a switch while another array
  // runs and asks for a plate otherwise; the button is disabled in both cases, because there is no
  // plate.
  const getCaption = () => {
    if (underAttack) return '宗门受袭 · 大阵锁定';
    if (activeSlotId) return isActive ? '关闭护宗大阵' : '切换护宗大阵';
    return plate ? '开启护宗大阵' : '请选择阵盘';
  };
  return startButton(getCaption(), plate !== null && !underAttack, operate);
}

/** The array nexus: the plates in its slots, and the one that runs as the sect's guard array. */
export class MountainGuardArrayNexusPanelView extends SlotPlatformPanelView {
  protected readonly repository = Nexus;

  protected override build(): void {
    const { slots } = Nexus.getState();
    // The lookup compares by identity, so the repository must return the very object that is in
    // its slots array. A copy would give -1, and viewSlot would fail on the undefined slot.
    const selectedIndex = slots.indexOf(Nexus.getSelectedSlot());
    const view = viewSlot(slots[selectedIndex]);
    const level = BuildingRepository.getLevel(GUARD_ARRAY_NEXUS_ID);
    const { slotCount, gradeCap } = getPlatformLimits(GUARD_ARRAY_NEXUS_ID, level);
    const facts = [`阵枢  Lv.${level}`, `阵位  ${slotCount}/${slotCount}`, `阵阶  ${GRADE_NAMES[gradeCap]}`];
    // The items run from top to bottom, and the selected slot takes the spare height. The note
    // about the peaceful mode is left out only in challenge mode, so it also appears when there is
    // no save or setup.
    workshopPage(this.node, [
      slot => platformHeader(slot, this.node, facts, describeUpgrade(), '升级阵枢'),
      slot =>
        platformSlots(slot, {
          panel: this.node,
          buildingId: GUARD_ARRAY_NEXUS_ID,
          buildingName: '阵枢',
          slotName: '阵位',
          vacantArt: VACANT_ART,
          unlockedCount: slotCount,
          selectedIndex,
          // Every card derives its own view from its slot; the view above belongs to the selected
          // one alone.
          describeCard: index => describeCard(viewSlot(slots[index]), index === selectedIndex),
          select: index => Nexus.selectSlot(slots[index].id),
        }),
      grow(slot => this.buildSelectedSlot(slot, view, selectedIndex)),
      buildRunningArray,
      slot => buildCosts(slot, view.plate),
      getCurrentSave()?.setup?.mode !== 'challenge' &&
        (slot => text(slot, '养老模式下无人攻打山门，不必开启大阵', { style: 'caption' })),
      arrayButton(view),
    ]);
  }

  private buildSelectedSlot(parent: GameNode, view: SlotView, index: number): void {
    const { plate, isActive, isRepairing, isLocked } = view;
    const warCaption = Nexus.getState().underAttack && '战时锁定';
    // Running is tested before repairing, so a slot that was both would read as running.
    const status = (isActive && '启阵中') || (isRepairing && '修复中') || '空闲';
    // In peace an idle empty slot yields null, and no removal button is made. Under attack the war
    // caption comes first, so even an empty slot gets one, though disabled.
    const removeCaption = warCaption || (isActive && '启阵中') || (plate && '卸 下');
    const chooseCaption = warCaption || (isActive && '使用中') || (plate ? '更 换' : '选 择');
    const remove = withToast(Nexus.uninstallSelected, '阵盘已卸下');
    // The removal and selection buttons share the lock. The selection handler also tests it
    // itself, so a tap can't open the plate picker while the slot is locked.
    selectedSlotCard(parent, {
      title: `第${index + 1}阵位`,
      art: plate && getArt(plate.type),
      vacant: vacantStand(VACANT_ART, '尚未装配'),
      subtitle: plate
        ? `${GRADE_NAMES[plate.template.grade]} · ${SECT_FORMATION_TYPE_NAMES[plate.type]}`
        : '尚未安装护宗阵盘',
      subtitleColor: plate ? gradeColor(plate.template.grade) : palette.inkSoft,
      lines: [`当前状态：${status}`, `阵盘耐久：${plate ? formatDurability(plate) : '—'}`],
      controls: [removeCaption && lineButton('Uninstall', removeCaption, !isLocked, remove)],
      rows: [
        settingRow('护宗阵盘', [
          ...productLine(plate?.template.productId, '尚未安装阵盘'),
          lineButton('Select', chooseCaption, !isLocked, () => isLocked || openPlatePicker(this.node)),
        ]),
        repairRow(view),
      ],
    });
  }
}
