/*
 * Picks the one node of the member screen that the main quest guide should point at, together with
 * its hint. Each call reads the quest step, the open popup and the selection afresh, so the target
 * moves on as the player acts. For the breakthrough step the checks run from the topmost window
 * down: a factor popup, then the breakthrough popup, then the avatar, and last the button on the
 * header card.
 */
import type { GameNode } from '../../engine';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import { findBreakthroughMember } from '../../hud/services/quest/questTarget';
import { findGuideNode, type GuideTarget, SILENCE } from '../../ui';
import type { MemberScreen } from '../MemberScreen';
import type { MemberSettingsDialog } from '../settings/MemberSettingsDialog';

interface GuidedScreen extends Pick<MemberScreen, 'node' | 'selectedId'> {
  readonly settings: MemberSettingsDialog;
  /** The body of the popup that is open in the slot. */
  readonly popup: GameNode | null;
  /** Brings the member's avatar into view and returns it. */
  revealMember(memberId: string): GameNode | null;
}

const NOBODY_READY = '当前没有可突破成员。关闭成员面板，让弟子继续修炼至可突破，再点击主线查看';

function getBreakthroughTarget(screen: GuidedScreen): GuideTarget {
  const sheet = findGuideNode(screen.popup, 'FactorPopup');
  // A factor popup with answers to choose from gets no pointer; one without them only has to be
  // closed.
  if (sheet) return findGuideNode(sheet, 'Answers') ? SILENCE : { node: sheet, hint: '看过之后，关闭此窗' };
  // This member may differ from the quest's own target, which `getMainQuestGuideTarget` merely
  // requires to exist.
  const member = findBreakthroughMember();
  if (!member) return { node: null, hint: NOBODY_READY, free: true };
  const popup = findGuideNode(screen.popup, 'BreakthroughPopup');
  if (popup) return { node: popup, hint: '选择需要的丹药，查看成功率后点击“确认突破”' };
  if (screen.selectedId !== member.id) {
    return { node: screen.revealMember(member.id), hint: `点击 ${member.name}，查看突破条件` };
  }
  // The button's name ends in the member's id, so the prefix is enough; the ready member is the
  // selected one by now.
  return {
    node: findGuideNode(screen.node, ({ name }) => name.startsWith('BreakthroughAction_')),
    hint: '点击“突破”，按境界逐步晋升至筑基初期',
  };
}

/** The control of the member screen that the current step of the main quest needs next. */
export function getMainQuestGuideTarget(screen: GuidedScreen): GuideTarget {
  const member = OpeningMainQuestService.getTargetMember();
  if (!member) return { node: null, hint: '目标弟子暂不可用，请跳过引导后检查成员名册', free: true };
  const step = OpeningMainQuestService.getStep();
  if (step === 'reach_foundation') return getBreakthroughTarget(screen);
  const isPillStep = step === 'enable_auto_cultivation_pills';
  if (isPillStep || step === 'enable_auto_breakthrough') {
    // The settings dialog answers first. When it returns nothing, the guide points at the button
    // for the settings instead.
    return (
      screen.settings.getMainQuestGuideTarget(member, isPillStep) ?? {
        node: findGuideNode(screen.node, 'SettingsButton'),
        hint: '点击“设置”，配置弟子的自动用丹规则',
      }
    );
  }
  return {
    node: screen.revealMember(member.id),
    hint: `点击 ${member.name} 的头像，查看强项和技艺`,
  };
}
