/*
 * Shows the part of a member's page from which they can be expelled, and carries the expulsion
 * out. The block reason is looked up when the section is drawn and again when the button is
 * tapped, and a reason found then becomes a toast in place of the confirmation. For a fallen
 * member the texts speak of removal from the roll of the fallen instead of departure from the
 * sect.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { formatDiscipleIdentity } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { SectMemberManagementService } from '../../members/SectMemberManagementService';
import { button, palette, section, text } from '../../ui';
import { openFactorPopup } from '../breakdowns/factorPopup';
import type { MemberScreen } from '../MemberScreen';
import { formatMemberStatus } from '../memberTexts';

function expel(screen: MemberScreen, memberId: string): void {
  screen.closePopup();
  // The name for the toast comes from the result, as the member may no longer be found in the
  // repository after this call.
  const result = SectMemberManagementService.expelDisciple(memberId);
  if (succeededOrToast(result)) ToastCenter.show(`${result.value.name}已被逐出宗门`);
}

function openExpelDiscipleConfirmation(screen: MemberScreen, memberId: string): void {
  const member = DiscipleRepository.getById(memberId);
  // Without a member the service isn't asked and `reason` stays empty, so the toast below falls
  // back to saying that the member is no longer listed.
  const reason = member && SectMemberManagementService.getExpelBlockReason(memberId);
  // Needed although a blocked member gets no button: the section may have been drawn before the
  // member's situation changed.
  if (!member || reason) {
    ToastCenter.show(reason ?? '该成员已不在宗门名册中');
    return;
  }
  openFactorPopup(screen, {
    title: '确认逐出宗门',
    rows: [
      { name: '成员', value: member.name },
      { name: '当前身份', value: formatDiscipleIdentity(member) },
      { name: '当前状态', value: formatMemberStatus(member) },
    ],
    total: {
      name: '处置结果',
      value: isFallen(member) ? '移出陨落名册' : '永久离宗',
      color: palette.cinnabar,
    },
    note: '随身法宝、符箓和丹药将自动归还库房；此操作不可撤销',
    cancel: { label: '取 消' },
    action: { label: '确认逐出', kind: 'danger', run: () => expel(screen, memberId) },
  });
}

/** Offers to expel the member, or says why that isn't possible. */
export function disciplineSection(slot: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  const reason = SectMemberManagementService.getExpelBlockReason(member.id);
  const hint = isFallen(member)
    ? '逐出后该成员将移出陨落名册，随身物品会自动归还库房。'
    : '逐出后该成员将永久离开宗门，随身物品会自动归还库房。';
  const name = reason ? 'DisciplineBlocked' : 'DisciplineHint';
  const ask = () => openExpelDiscipleConfirmation(screen, member.id);
  // With a reason, the second entry is false instead of a builder, which leaves the text alone in
  // the section.
  section(slot, '宗门处置', { name: 'Section_宗门处置', align: 'center', gap: 18 }, [
    slot => text(slot, reason ?? hint, { name, style: 'detail', color: palette.inkSoft, wrap: true }),
    !reason &&
      (slot =>
        button(slot, '逐出宗门', ask, {
          name: 'ExpelDiscipleButton',
          kind: 'danger',
          width: 260,
        })),
  ]);
}
