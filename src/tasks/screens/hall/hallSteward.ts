/*
 * Shows the task hall's steward on a card with two settings: automatic dispatch, and whether it
 * may use members of preset teams. A tap flips the stored setting and reports it in a toast; the
 * card keeps no state and is drawn from the repository's values each time it is built. Automatic
 * dispatch counts as running only while the post of steward is filled, so the captions combine
 * both facts.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { getRealmName } from '../../../members/DiscipleTypes';
import { HOME_LOCATION } from '../../../members/whereabouts';
import { SectStewardService } from '../../../sect/SectStewardService';
import { stewardCard } from '../../../sect/screens/stewardCard';
import { divider, grow, onTap, palette, row, type SizedItem, text, toggle } from '../../../ui';
import { TaskAutoDispatchService } from '../../TaskAutoDispatchService';
import { TaskRepository } from '../../TaskRepository';
import { WorldTaskTeamStatusPanel } from '../team/WorldTaskTeamStatusPanel';

const SWITCH_SIZE = { width: 92, height: 48 };

function switchAutoDispatch(): void {
  // Read from the repository at the time of the tap, not from the value that the card was built
  // with.
  const isOn = !TaskRepository.isAutoDispatchEnabled();
  // A refused change ends here, so the toast of success appears only for a setting that was really
  // changed.
  if (!succeededOrToast(TaskAutoDispatchService.setEnabled(isOn))) return;
  ToastCenter.show(isOn ? '已开启任务榜自动派遣' : '已关闭任务榜自动派遣');
}

function switchPresetMembers(): void {
  const isOn = !TaskRepository.doesAutoDispatchIncludeDianjiangMembers();
  TaskAutoDispatchService.setIncludeDianjiangMembers(isOn);
  ToastCenter.show(isOn ? '自动派遣可动用未授权自主行动的点将台编队成员' : '自动派遣将跳过点将台编队成员');
}

/** A tap may be refused, so the switch moves only when the changed setting rebuilds the panel. */
function setting(name: string, caption: string, isOn: boolean, change: () => void): SizedItem {
  // The toggle moves itself when tapped, so `request` first puts it back to the value it was built
  // with and then asks for the change. `control` is assigned by the time a tap can run the
  // callback.
  const buildSwitch = (parent: GameNode) => {
    const request = () => {
      control.set(isOn);
      change();
    };
    const control = toggle(parent, isOn, request, SWITCH_SIZE);
  };
  return grow(slot => {
    const node = row(slot, { name, gap: 16, justify: 'center' }, [
      slot =>
        text(slot, caption, { style: 'detail', bold: true, color: isOn ? palette.jade : palette.inkSoft }),
      buildSwitch,
    ]);
    // A tap beside the switch calls `change` directly, as the switch hasn't moved and needs no
    // putting back.
    onTap(node, change);
  });
}

/** The hall's steward with the two settings of automatic dispatch. */
export function hallStewardCard(parent: GameNode, panel: GameNode): void {
  const hasSteward = SectStewardService.getSteward('task_hall') !== null;
  const isAutomatic = TaskRepository.isAutoDispatchEnabled();
  const usesPresets = TaskRepository.doesAutoDispatchIncludeDianjiangMembers();
  const presetWord = usesPresets ? '可派' : '留守';
  const vacancy = isAutomatic ? '堂主空缺，自动派遣已暂停' : '任命堂主后可开启自动派遣';
  const detail = hasSteward ? `自动派遣${isAutomatic ? '已开启' : '已关闭'} · 编队${presetWord}` : vacancy;
  // A setting that is on while the post is vacant reads as paused, and its switch is drawn as off.
  // With a steward the same setting reads as on.
  const onCaption = hasSteward ? '自动：开' : '自动：暂停';
  const autoCaption = isAutomatic ? onCaption : '自动：关';
  stewardCard(parent, panel, 'task_hall', detail, {
    onHolderTap: () => openStewardProfile(panel),
    settings: slot =>
      row(slot, {}, [
        setting('AutoDispatchToggle', autoCaption, isAutomatic && hasSteward, switchAutoDispatch),
        divider(),
        setting('DianjiangDispatchToggle', `编队：${presetWord}`, usesPresets, switchPresetMembers),
      ]),
  });
}

/** The profile closes, and releases its pause, when `panel` is hidden. */
function openStewardProfile(panel: GameNode): void {
  // Asked for again at the tap, since the steward may have changed after the card was built.
  const steward = SectStewardService.getSteward('task_hall');
  if (!steward) {
    ToastCenter.show('当前尚未任命任务堂主');
    return;
  }
  // A steward with an empty location is shown as being at home.
  new WorldTaskTeamStatusPanel(panel).showWorldMember(steward, {
    title: '任务堂主人物资料',
    subtitle: `${steward.name} · ${getRealmName(steward.realm)}`,
    status: steward.location || HOME_LOCATION,
    summary: '现任任务堂主；岗位只负责管理自动派遣，不提供属性加成。',
  });
}
