/*
 * Lets the player fill or empty one steward post from a list of members. Opening it hands the
 * candidates to a `MemberPicker`, which calls back for a row's text and button. The button goes
 * through `SectStewardService`, reports the result in a toast and closes the picker.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES, formatDiscipleIdentity, getRealmName } from '../../members/DiscipleTypes';
import { MemberPicker } from '../../members/screens/MemberPicker';
import type { MemberRowAction, MemberRowStyle } from '../../members/screens/memberRow';
import { palette, text } from '../../ui';
import type { SectStewardPost } from '../SectSection';
import { SectStewardService } from '../SectStewardService';
import { SECT_STEWARD_POSTS } from '../SectStewardTable';

function dismiss(post: SectStewardPost, picker: MemberPicker): void {
  const former = SectStewardService.dismiss(post);
  // With no former holder there is nobody to name, so the toast is skipped, but the picker closes
  // all the same.
  if (former) ToastCenter.show(`已撤任${former.name}`);
  picker.close();
}

function appoint(post: SectStewardPost, member: DiscipleRecord, picker: MemberPicker): void {
  // A refusal leaves before the success toast and the close, so the player can pick someone else
  // in the same dialog.
  if (!succeededOrToast(SectStewardService.appoint(post, member.id))) return;
  ToastCenter.show(`已任命${member.name}为${SECT_STEWARD_POSTS[post].title}`);
  picker.close();
}

function describeCandidate(
  post: SectStewardPost,
  member: DiscipleRecord,
  picker: MemberPicker,
): MemberRowStyle {
  const { skill } = SECT_STEWARD_POSTS[post];
  // Compared with `post`, this picks the button. In the dialog for lingtian, the holder of shanmen
  // gets 调 任, the holder of lingtian gets 撤 任, and a member without a post gets 任 命.
  const heldPost = SectStewardService.getPostOfMember(member.id);
  const office = heldPost ? `现任${SECT_STEWARD_POSTS[heldPost].title}` : formatDiscipleIdentity(member);
  const action: MemberRowAction =
    heldPost === post
      ? { label: '撤 任', kind: 'danger', run: () => dismiss(post, picker) }
      : { label: heldPost ? '调 任' : '任 命', kind: 'plain', run: () => appoint(post, member, picker) };
  return {
    tag: null,
    detail: `${office} · ${getRealmName(member.realm)}`,
    columns: skill ? [`${DISCIPLE_SKILL_NAMES[skill]} ${member.skills[skill]}`] : [],
    action,
  };
}

/** The dialog in which the steward of a post is appointed, moved from another post or dismissed. */
export function openStewardAppointment(owner: GameNode, post: SectStewardPost): MemberPicker {
  const { title, effect, skill } = SECT_STEWARD_POSTS[post];
  const holder = SectStewardService.getSteward(post);
  return MemberPicker.open({
    owner,
    name: 'StewardAppointment',
    title: `任免${title}`,
    // `holder` was read when the dialog opened, so this heading doesn't follow later changes; a
    // successful appointment or dismissal closes the dialog anyway.
    header: () => [
      slot => text(slot, `现任：${holder?.name ?? '暂无任命'}`, { style: 'heading' }),
      slot => text(slot, effect, { color: palette.jade }),
      `${skill ? `按${DISCIPLE_SKILL_NAMES[skill]}高低排列` : '无属性要求'} · 一人只能担任一处执事`,
    ],
    members: SectStewardService.listCandidates(post),
    describe: (member, picker) => describeCandidate(post, member, picker),
    emptyText: '当前没有可任命的普通弟子',
    closeLabel: '关 闭',
  });
}
