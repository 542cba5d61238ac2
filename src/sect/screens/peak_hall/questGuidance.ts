/*
 * Tells the main quest's guide what to point at in a peak's hall. Nodes are found by name, so the
 * names must match those set in automationSwitches and enlistSection.
 */
import type { GameNode } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { findGuideNode, findInPopups, type GuideTarget } from '../../../ui';
import type { PeakHall } from './PeakHall';

/** Whether the main quest stands at this step, and in this hall. */
export function isQuestAt(
  step: 'assign_first_disciple' | 'enable_peak_steward',
  { peak }: PeakHall,
): boolean {
  return OpeningMainQuestService.getStep() === step && OpeningMainQuestService.getTargetPeak() === peak;
}

/**
 * For the steward step, a Confirm node in a popup goes before the switch in the panel.
 */
export function getPeakHallGuideTarget(panel: GameNode, isEnlisting: boolean): GuideTarget {
  if (OpeningMainQuestService.getStep() === 'enable_peak_steward') {
    const confirm = findInPopups('Confirm');
    return confirm
      ? { node: confirm, hint: '点击“确认开启”，让峰主按弟子强项自动分配' }
      : { node: findGuideNode(panel, 'AutoSwitch'), hint: '点击“峰主托管”，开启本峰自动管理' };
  }
  if (!isEnlisting)
    return { node: findGuideNode(panel, 'Enlist'), hint: '点击“挑选入峰弟子”，打开待编入名册' };
  // The row is found first, as each row has its own 'Assign'. Without a target member no node is
  // given.
  const member = OpeningMainQuestService.getTargetMember();
  return {
    node: member && findGuideNode(findGuideNode(panel, `MemberEditor_${member.id}`), 'Assign'),
    hint: `点击 ${member?.name ?? '目标弟子'} 右侧的“编入”`,
  };
}
