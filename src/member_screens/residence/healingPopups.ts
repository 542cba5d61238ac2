/*
 * Leads an injured member from a list of healing pills to a confirmation and on to the use of one
 * pill. The steps pass on the member's id, not the record, and each looks the member up again,
 * because the game may have changed while a popup was open. Going back closes the confirmation and
 * opens a newly built list.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { MemberPillDefinition } from '../../growth/pills/MemberPillCatalog';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { formatNumber, type PopupHost, palette } from '../../ui';
import { openFactorPopup } from '../breakdowns/factorPopup';
import { openMedicineList } from '../medicine/medicineList';
import { getAvailableMemberMedicineOptions } from '../medicine/medicineOptions';
import { getRestCourse } from './restCourse';

/**
 * A healing pill without months, or with zero, counts as a full cure and gets the second text.
 */
function describeOutcome({ effect }: MemberPillDefinition): string {
  return effect.kind === 'healing' && effect.months
    ? `静养缩短 ${effect.months} 个月`
    : '立即清除当前肉身伤势';
}

/**
 * The popup closes whatever the outcome. The toast names the member and the pill only after a
 * successful use.
 */
function useHealingMedicine(host: PopupHost, memberId: string, pill: MemberPillDefinition): void {
  host.closePopup();
  const member = DiscipleRepository.getById(memberId);
  if (member && succeededOrToast(MemberPillService.use(member, pill))) {
    ToastCenter.show(`${member.name}服用了${pill.name}`);
  }
}

function openHealingMedicineConfirm(host: PopupHost, memberId: string, pill: MemberPillDefinition): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member) return;
  // Closes before it opens, since the list comes up in the same host.
  const back = () => {
    host.closePopup();
    openHealingMedicinePopup(host, memberId);
  };
  // The stock may have run out since the list was drawn. The reason is then shown as a toast, and
  // the list is built again from what is there now.
  const reason = MemberPillService.getUseBlockReason(member, pill);
  if (reason) {
    ToastCenter.show(reason);
    back();
    return;
  }
  openFactorPopup(host, {
    title: `确认服用${pill.name}`,
    rows: [
      { name: '库存', value: `${formatNumber(InventoryRepository.getQuantity(pill.productId))} 粒` },
      { name: '药效说明', value: pill.summary },
      { name: '当前静养', value: `还需 ${getRestCourse(member).monthsLeft} 个月` },
      { name: '服用结果', value: describeOutcome(pill), color: palette.jade },
    ],
    total: { name: '本次消耗', value: '1 粒' },
    note: '确认后立即消耗一粒丹药并生效。',
    cancel: { label: '返 回', run: back },
    action: { label: '确认服用', run: () => useHealingMedicine(host, memberId, pill) },
  });
}

/** Offers an injured member the healing pills in the warehouse. */
export function openHealingMedicinePopup(host: PopupHost, memberId: string): void {
  const member = DiscipleRepository.getById(memberId);
  if (member?.status !== 'injured') return;
  // Keeps only member pills with a healing effect. The first filter comes first because the second
  // reads the pill's effect, and it also settles the type that choose receives.
  openMedicineList(host, member, {
    options: getAvailableMemberMedicineOptions(member)
      .filter(option => option.kind === 'member')
      .filter(({ pill }) => pill.effect.kind === 'healing'),
    emptyHint: '当前没有可服用的疗伤丹药',
    emptyText: '库房中没有当前成员可服用的疗伤丹药。',
    choose: ({ pill }) => openHealingMedicineConfirm(host, memberId, pill),
  });
}
