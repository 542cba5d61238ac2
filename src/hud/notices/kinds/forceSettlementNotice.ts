/*
 * Asks the player what becomes of a defeated force. A conquered cell or the poll brings up the
 * pending settlement, the panel is opened on its preview, and the choice made there goes through
 * `settle`, which resolves it and reports the outcome as a toast. The notice has no route, so it
 * cannot be reduced to a toast.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { PendingForceSettlement } from '../../../expansion/conquest/ForceRuntimeState';
import { ForceSettlementDecision } from '../../../expansion/conquest/ForceSettlementDecision';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import type { ForceSettlementChoice, ForceSettlementResult } from '../../../expansion/conquest/settleForce';
import { WorldConquestCenter } from '../../../expansion/conquest/WorldConquestCenter';
import { openWorldForceSettlementPanel } from '../../../expansion/screens/WorldForceSettlementPanel';
import { ResourceProductionService } from '../../../sect/economy/ResourceProductionService';
import { formatNumber } from '../../../ui';
import type { WorldNoticeKind } from '../WorldNoticeKind';

/** More wouldn't fit into the toast. */
const NAMED_RESOURCES = 2;

/**
 * The first half depends on the choice: a vassal's monthly tribute, or the loot of a destroyed
 * force. The second half tells the new cells' monthly income, with its own wording when there is
 * none.
 */
function describeOutcome(result: ForceSettlementResult): string {
  const { forceName, monthlyTribute, defeatLootLingShi, defeatLootScriptures, monthlyResources } = result;
  const outcome =
    result.choice === 'vassal'
      ? `${forceName}已成为本宗附庸，每月上供 ${formatNumber(monthlyTribute)} 灵石`
      : `已覆灭${forceName}，缴获 ${formatNumber(defeatLootLingShi)} 灵石、大批物资及典藏 ${defeatLootScriptures.length} 部`;
  const income =
    monthlyResources.length > 0
      ? `每月获得：${ResourceProductionService.formatMonthlyResourceIncome(monthlyResources, NAMED_RESOURCES)}`
      : '无草药或矿石月产';
  return `${outcome}；新增领地${income}`;
}

/**
 * Returns whether the choice was carried out, so the panel can tell success from failure. On
 * failure no outcome is described.
 */
function settle(choice: ForceSettlementChoice): boolean {
  const result = ForceSettlementDecision.resolvePending(choice);
  if (!succeededOrToast(result, { highlight: true })) return false;
  ToastCenter.show(describeOutcome(result.value), true);
  return true;
}

export const FORCE_SETTLEMENT_NOTICE: WorldNoticeKind<PendingForceSettlement> = {
  name: 'ForceSettlementNotice',
  findPending: () => ForceSettlementService.getPendingSettlement(),
  onRaised: listener =>
    WorldConquestCenter.onCellConquered(() => {
      // A conquered cell need not leave a settlement pending, so the service is asked before the
      // listener is called.
      const pending = ForceSettlementService.getPendingSettlement();
      if (pending) listener(pending);
    }),
  route: () => null,
  // Only the player's choice ends it.
  acknowledge: () => {},
  // Waits until there is a preview to show; `open` relies on this when it asserts that the preview
  // is not null.
  isHeldBack: () => ForceSettlementDecision.getPendingPreview() === null,
  open: () => openWorldForceSettlementPanel(ForceSettlementDecision.getPendingPreview()!, settle),
};
