/*
 * Tells of a beast tide as a single line or as a panel, with the tide's scale choosing the
 * notification setting that decides. From the panel the player can go to the lead group on the
 * world map, which also stops the clock.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import {
  getEventDisplayName,
  getLeadGroup,
  getStrongestLeaderRealm,
  TIDE_SCALES,
} from '../../../events/beast_tides/BeastTideRules';
import { openWorldBeastTideNoticePanel } from '../../../events/beast_tides/screens/WorldBeastTideNoticePanel';
import { WorldBeastTideService } from '../../../events/beast_tides/WorldBeastTideService';
import type { BeastTideEvent } from '../../../events/beast_tides/WorldBeastTideState';
import { getRealmName } from '../../../members/DiscipleTypes';
import { getCellPoint } from '../../../world/cells/cellLookup';
import type { HUDRootBottomNav } from '../../HUDRootBottomNav';
import type { WorldNoticeKind } from '../WorldNoticeKind';

/** Stops the clock until the player picks a speed again. */
export function showBeastTide(event: BeastTideEvent, hub: HUDRootBottomNav): void {
  GameTimeService.pause();
  const group = getLeadGroup(event);
  // The group's current cell is tried first, then the first cell of its route. With no group or no
  // point for either cell, a toast is shown instead, and the clock is stopped all the same.
  const point = group && (getCellPoint(group.currentCellId) ?? getCellPoint(group.routeCellIds[0]));
  if (point) void hub.showOnWorldMap({ ...point, beastTideGroupId: group.id });
  else ToastCenter.show('兽潮位置尚未载入');
}

function describe(event: BeastTideEvent): string {
  // Any status other than `omen` is told as a tide that has already arrived.
  const state = event.status === 'omen' ? '预警已到' : '已经来袭';
  // An event without groups is still told as one group; three groups are told as three.
  const count = Math.max(1, event.groups.length);
  const realm = getRealmName(getStrongestLeaderRealm(event));
  return `${getEventDisplayName(event)}${state}，共${count}路兽群，最强境界${realm}，详情见宗门事务`;
}

export const BEAST_TIDE_NOTICE: WorldNoticeKind<BeastTideEvent> = {
  name: 'BeastTideNotice',
  findPending: () => WorldBeastTideService.getPendingTideNotice(),
  route: event => ({
    item: TIDE_SCALES[event.scale].setting,
    toast: describe(event),
    isEmphasized: true,
  }),
  acknowledge: ({ id }) => void WorldBeastTideService.acknowledgeTideNotice(id),
  open: (event, hub) =>
    openWorldBeastTideNoticePanel(event, {
      // Goes through the notice's own `acknowledge`, so the panel and the toast end the notice in
      // the same way.
      onAcknowledge: () => BEAST_TIDE_NOTICE.acknowledge(event),
      onView: () => showBeastTide(event, hub),
    }),
};
