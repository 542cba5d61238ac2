/*
 * Answers requests to look at a hostile army or a beast tide group by highlighting its route on
 * the map. Each function first asks the service that runs the event whether its subject is still
 * active. If not, a toast says that it is over and the map's focus is left as it was.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { isInPlay } from '../../events/beast_tides/BeastTideRules';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { getBeastTideKey } from './sources/beastTides';
import { getNpcWarRouteId } from './sources/npcArmies';

export function focusNpcWarRoute(map: WorldMapTilePreview, warId: string): void {
  const isActive = WorldNpcWarfareService.listActiveWars().some(({ id }) => id === warId);
  if (isActive) map.focusTaskRoute(getNpcWarRouteId(warId));
  else ToastCenter.show('该支来犯军团已经结束行动', true);
}

export function focusBeastTideRoute(map: WorldMapTilePreview, groupId: string): void {
  const group = WorldBeastTideService.getGroup(groupId);
  // Finding the group is not enough: one that is on record but no longer in play gets the toast
  // too.
  if (group && isInPlay(group)) map.focusTaskRoute(getBeastTideKey(groupId));
  else ToastCenter.show('这支兽群已经结束行动', true);
}

/** Highlights the route that another screen's focus request names, if any. */
export function focusTargetRoute(map: WorldMapTilePreview, target: WorldMapFocusTarget): void {
  // The two ids are checked independently, so a target that names both runs both requests, the war
  // first.
  if (target.npcWarId) focusNpcWarRoute(map, target.npcWarId);
  if (target.beastTideGroupId) focusBeastTideRoute(map, target.beastTideGroupId);
}
