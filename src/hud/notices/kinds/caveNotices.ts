/*
 * A cave gives two notices: its appearance, which may be a toast or a card, and a later decision,
 * which needs its panel. Each has its own pending state in the service and its own way to end it,
 * so acknowledging the appearance goes through a different call from dismissing the decision.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { openWorldNoticeCard } from '../../../core/log/screens/openWorldNoticeCard';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { CAVE_NAME_SUFFIX, type CaveIncident } from '../../../events/caves/CaveIncident';
import { findPlaceName } from '../../../events/caves/caveRecords';
import { cavePainting } from '../../../events/caves/screens/caveSheets';
import { WorldCaveIncidentPanel } from '../../../events/caves/screens/WorldCaveIncidentPanel';
import { WorldCaveIncidentService as Caves } from '../../../events/caves/WorldCaveIncidentService';
import { getCellPoint } from '../../../world/cells/cellLookup';
import type { HUDRootBottomNav } from '../../HUDRootBottomNav';
import type { WorldNoticeKind } from '../WorldNoticeKind';

/** Stops the clock until the player picks a speed again. */
export function showCave({ id, cellId }: CaveIncident, hub: HUDRootBottomNav): void {
  GameTimeService.pause();
  // Done before the point is looked up, so the notice ends even when the cave's position is not
  // loaded and only a toast appears.
  Caves.acknowledgeAppearance(id);
  const point = getCellPoint(cellId);
  if (point) void hub.showOnWorldMap(point);
  else ToastCenter.show('洞府位置尚未载入');
}

export const CAVE_APPEARANCE_NOTICE: WorldNoticeKind<CaveIncident> = {
  name: 'CaveAppearanceNotice',
  findPending: () => Caves.getPendingAppearanceNotice(),
  onRaised: listener => Caves.onAppearance(listener),
  route: ({ name }) => ({ item: 'cave', toast: `${name}现世，详情已转入宗门事务` }),
  acknowledge: ({ id }) => Caves.acknowledgeAppearance(id),
  open(cave, hub) {
    // Without a known place, the cave's name minus its suffix is used. The `||` matters here: a
    // name that is nothing but the suffix leaves an empty string, which `??` would keep.
    const place = findPlaceName(cave) ?? (cave.name.replace(CAVE_NAME_SUFFIX, '') || '某地');
    return openWorldNoticeCard({
      name: 'WorldCaveAppearanceNoticePanel',
      title: '机 缘 现 世',
      illustration: slot => cavePainting(slot),
      summary: [`据门下传讯，${place}灵光冲霄`, `一座${GRADE_NAMES[cave.grade]}古修洞府已然现世`],
      hint: '护阵消散前，各方势力均可赶赴争夺',
      acknowledgeLabel: '取消',
      // Both buttons end the notice: this one directly, the view button through `showCave`.
      onAcknowledge: () => Caves.acknowledgeAppearance(cave.id),
      view: { label: '查看', run: () => showCave(cave, hub) },
    });
  },
};

/** Serves the world map too, so that the contest never opens together with another notice. */
export const CAVE_DECISION_NOTICE: WorldNoticeKind<CaveIncident> = {
  name: 'CaveDecisionNotice',
  findPending: () => Caves.getPendingDecisionNotice(),
  onRaised: listener => Caves.onDecisionRequired(listener),
  route: () => null,
  acknowledge: ({ id }) => Caves.dismissDecisionNotice(id),
  // The returned panel's `isOpen` is what `WorldNotices` watches to know when the next notice may
  // open.
  open: (cave, hub) => new WorldCaveIncidentPanel(hub.node).show(cave),
};
