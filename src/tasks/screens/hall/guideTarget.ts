/*
 * Picks the node in the task hall that the main quest's guide points at, with the hint to show
 * beside it. The checks run from the latest stage of the aid request back to the earliest, and the
 * first that applies wins; the board tab is what remains when the accept button isn't found.
 */
import type { GameNode } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { isAidTeamOut } from '../../../hud/services/quest/aidRequest';
import { findGuideNode, findInPopups, type GuideTarget, waitWhile } from '../../../ui';
import { OPENING_AID_REQUEST_TASK_ID } from '../../board/openingAid';

function describeAcceptButton(): string {
  const step = OpeningMainQuestService.getStep();
  if (step === 'inspect_aid_request') return '点击“查看”，了解来客需要的援助';
  return step === 'deliver_aid_request' ? '点击“提交”，交付任务要求的成品' : '点击“接取”，选择下山援助的队伍';
}

/** The main quest's next tap on its aid request. */
export function getTaskHallGuideTarget(panel: GameNode): GuideTarget {
  if (isAidTeamOut())
    return waitWhile(isAidTeamOut, '队伍正在执行求援。让时间继续，完成并返回后领取主线奖励');
  // Must be looked for before the dispatch popup: the confirmation is opened from that one, so
  // both can be open together.
  const warning = findInPopups('ForcedDispatchConfirm');
  if (warning) return { node: warning, hint: '核对出征风险，确认后点击“确认出征”，也可以返回调整队伍' };
  const popup = findInPopups('DispatchPopup');
  if (popup) return { node: popup, hint: '选择有战力的空闲成员，查看风险后点击“出征”' };
  // Searches inside the aid request's own card, because every offer card calls its button
  // `AcceptButton`.
  const accept = findGuideNode(
    findGuideNode(panel, `TaskCard_${OPENING_AID_REQUEST_TASK_ID}`),
    'AcceptButton',
  );
  return accept
    ? { node: accept, hint: describeAcceptButton() }
    : { node: findGuideNode(panel, 'BoardTab'), hint: '点击“任务榜”，查看山下求援任务' };
}
