/*
 * Lays out what a member carries as four labelled rows: the weapon, the active shentong, the
 * talismans and the pills. Item slots look up their content by kind and index through
 * MemberLoadoutService while they are being built, and a tap passes the same kind and index on to
 * the selection popup. The shentong goes its own way, through the scripture catalog and a separate
 * popup. For a child, a notice fills the same section instead and no slot is built.
 */
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getScriptureIconPath } from '../../../catalogs/screens/library/scripturePictures';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import type { Color, GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../../../members/DiscipleTypes';
import type { LoadoutSlotKind, SupplySlotKind } from '../../../members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import { type Build, fixed, gradeColor, grow, type Item, palette, row, section, text } from '../../../ui';
import { openShentongSelectionPopup } from '../../header/shentongPopup';
import type { MemberScreen } from '../../MemberScreen';
import { openLoadoutSelectionPopup } from './loadoutSelectionPopup';
import { loadoutSlot } from './loadoutSlot';

const TITLE = '随身配置';
/**
 * Shared by both variants, so the section has the same node name for a child as for a grown
 * member.
 */
const NAME = `Section_${TITLE}`;
const EMPTY = '空着';

function labelledRow(label: string, items: readonly Item[]): Build {
  return slot =>
    row(slot, { gap: 20, padding: { left: 14 } }, [
      fixed(84, slot => text(slot, label, { style: 'label' })),
      ...items,
    ]);
}

/**
 * Takes the width that the label and the slot leave over, and wraps there because a reason for
 * unavailability can be long.
 */
function caption(line: string, color: Color = palette.inkSoft): Item {
  return grow(slot => text(slot, line, { style: 'detail', color, wrap: true }));
}

function shentongItems(screen: MemberScreen, member: DiscipleRecord): Item[] {
  const shentong = MemberLoadoutService.getEquippedActiveShentong(member);
  const scripture = getScriptureDefinition(shentong?.id);
  // Stays empty when no scripture is found, and loadoutSlot then draws its empty look.
  const content = scripture && { grade: scripture.grade, iconPath: getScriptureIconPath(scripture) };
  const open = () => openShentongSelectionPopup(screen, member.id);
  const tile: Build = slot => loadoutSlot(slot, 'ActiveShentongSlot', content, open);
  // Leaves before the availability check, so a reason is asked for only when something is
  // equipped.
  if (!shentong) return [tile, caption(EMPTY)];
  const reason = MemberLoadoutService.getShentongUnavailableReason(member);
  return reason
    ? [tile, caption(`${shentong.name}　暂不可用：${reason}`, palette.cinnabar)]
    : [tile, caption(`${shentong.name}　可施展`, palette.jade)];
}

/** What the member carries into battle. A tap on a slot opens its choices. */
export function loadoutSection(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  // Serves both the slots and the weapon's caption, so the two agree on what is carried.
  const findItem = (kind: LoadoutSlotKind, index: number) =>
    getItemDefinition(MemberLoadoutService.getSlotProductId(member, kind, index));
  const itemSlot =
    (name: string, kind: LoadoutSlotKind, index: number): Build =>
    slot =>
      loadoutSlot(slot, name, findItem(kind, index), () =>
        openLoadoutSelectionPopup(screen, member, kind, index),
      );
  // Node names count from 1 while the service counts from 0: index 0 of the talismans becomes
  // TalismanSlot_1.
  const supplySlots = (prefix: string, kind: SupplySlotKind) =>
    Array.from({ length: MEMBER_LOADOUT_SLOT_COUNT }, (_, index) =>
      itemSlot(`${prefix}Slot_${index + 1}`, kind, index),
    );
  // Needed outside the slot as well, since the caption beside it shows the weapon's name in the
  // colour of its grade.
  const weapon = findItem('weapon', 0);

  section(parent, TITLE, { name: NAME, gap: 16 }, [
    labelledRow('法宝', [
      itemSlot('ArtifactSlot', 'weapon', 0),
      weapon ? caption(weapon.name, gradeColor(weapon.grade)) : caption(EMPTY),
    ]),
    labelledRow('神通', shentongItems(screen, member)),
    labelledRow('符箓', supplySlots('Talisman', 'talisman')),
    labelledRow('丹药', supplySlots('Pill', 'pill')),
  ]);
}

export function childLoadoutSection(parent: GameNode): void {
  const style = { color: palette.inkSoft, wrap: true, lineHeight: 52 };
  section(parent, TITLE, { name: NAME, align: 'center', padding: { x: 26, y: 80 } }, [
    slot => text(slot, '尚未启蒙\n年满八岁后开放法宝、神通、符箓与丹药配置', style),
  ]);
}
