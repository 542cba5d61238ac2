/*
 * Picks the guide's target afresh from the current state. While anyone trains it asks for
 * patience; otherwise it points to the arrange button, then to the open picker, and to the confirm
 * button once a member is chosen.
 */
import { type GameNode, Label } from '../../../engine';
import { findGuideNode, findInPopups, type GuideTarget, waitWhile } from '../../../ui';
import { TrainingGroundRepository } from '../../ground/TrainingGroundRepository';

const isTraining = () => TrainingGroundRepository.getActiveCount() > 0;

/** The main quest's next tap towards a first training. */
export function getTrainingGuideTarget(panel: GameNode): GuideTarget {
  if (isTraining()) return waitWhile(isTraining, '演武已开始。让时间流逝，累计演武十二个月后完成任务');
  const picker = findInPopups('TrainingMemberPickerPage');
  if (!picker)
    return { node: findGuideNode(panel, 'ArrangeMembers'), hint: '点击“安排成员”，挑选参加演武的弟子' };
  const confirm = findGuideNode(picker, 'Confirm');
  // The choice is read off the confirm button's caption: （2） matches, but （0） doesn't, as the
  // first digit must be 1 to 9. The picker's label must therefore keep its full-width brackets. A
  // missing button counts as nothing chosen.
  const hasChosen = confirm?.getComponentsInChildren(Label).some(({ text }) => /（[1-9]\d*）/.test(text));
  return hasChosen
    ? { node: confirm, hint: '点击“开始演武”，安排已选成员入场' }
    : { node: picker, hint: '选择山峰和可用成员，再点击“开始演武”' };
}
