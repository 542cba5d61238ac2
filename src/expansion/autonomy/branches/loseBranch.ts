import { ToastCenter } from '../../../core/log/ToastCenter';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { BranchSectRecord } from '../../territory/TerritoryBuildingRecord';

/** Destroys a branch sect that has fallen with its cell, and tells what became of its members. */
export function loseBranch({ id, branchName }: BranchSectRecord, conquerorName: string): void {
  const result = TaskDispatchService.destroyBranch(id);
  const count = result.ok ? result.value.returningMemberCount : 0;
  const survivors = count > 0 ? `，${count}名成员已启程返回总驻地` : '';
  ToastCenter.show(
    result.ok
      ? `${branchName}已被${conquerorName}覆灭${survivors}`
      : `${branchName}覆灭后的成员撤离处理失败：${result.reason}`,
    true,
  );
}
