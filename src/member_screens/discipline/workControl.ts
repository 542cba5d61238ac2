/*
 * Handles the tap on a member's work button. Resuming takes effect at once, while stopping goes
 * through a confirmation and an awaited call to MemberWorkService. Each handled path ends in a
 * refresh or a popup, so the button follows the member's state.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { AwaitedAction } from '../AwaitedAction';
import { openFactorPopup } from '../breakdowns/factorPopup';
import type { MemberScreen } from '../MemberScreen';
import { formatMemberStatus } from '../memberTexts';
import { MemberWorkService } from '../services/MemberWorkService';

/**
 * One guard for all members: until a running stop has ended, further taps on the work button do
 * nothing.
 */
const workStop = new AwaitedAction();

async function stopWork(screen: MemberScreen, memberId: string): Promise<void> {
  screen.closePopup();
  try {
    ToastCenter.show(await MemberWorkService.stopWork(memberId));
  } catch (error) {
    console.error('[MemberPanelView] 停止成员工作未完成', error);
    ToastCenter.show('自主工作已暂停，停止当前行动未完成，请在对应工作界面重试');
  } finally {
    // Also needed after a failure, since autonomy may be paused by then even though the current
    // activity wasn't stopped.
    screen.refresh();
  }
}

/** The tap on the work button: resumes at once, but asks before it stops. */
export function openMemberWorkControl(screen: MemberScreen, memberId: string): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member || workStop.isRunning) return;
  const action = MemberWorkService.getControlAction(member);
  // An action that is neither stop nor resume just redraws the screen, which updates a button that
  // no longer fits the member.
  if (action !== 'stop') {
    if (action === 'resume') ToastCenter.show(MemberWorkService.resumeAutonomy(memberId));
    screen.refresh();
    return;
  }
  openFactorPopup(screen, {
    title: '停止成员工作',
    rows: [
      { name: '成员', value: member.name },
      { name: '当前状态', value: formatMemberStatus(member) },
    ],
    total: { name: '停止后', value: '留宗修炼，暂停自主工作' },
    note:
      '未完成的生产按失败作废，不返还已消耗材料，不获得产物或熟练度。外出成员按原行程召回返宗，有伤先静养。' +
      '只有点击“恢复自主”后，才会再次接受自动生产、演武或任务安排。',
    cancel: { label: '取 消' },
    action: {
      label: '确认停止',
      kind: 'danger',
      run: () => void workStop.run(() => stopWork(screen, memberId)),
    },
  });
}
