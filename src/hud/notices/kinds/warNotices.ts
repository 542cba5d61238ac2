/*
 * Turns two sorts of war news, threats to the player and the fall of a force, into HUD notices.
 * Both take their pending notice from `WorldNpcWarfareService`, also forward those it raises while
 * the game runs, and acknowledge by id. Opening a panel doesn't acknowledge anything by itself:
 * that waits for the panel's callback.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { ForceFallNotice, PlayerThreatNotice } from '../../../diplomacy/NpcWarRecord';
import { openWorldForceFallNoticePanel } from '../../../diplomacy/screens/notices/WorldForceFallNoticePanel';
import { openWorldPlayerThreatNoticePanel } from '../../../diplomacy/screens/notices/WorldPlayerThreatNoticePanel';
import { WorldNpcWarfareService } from '../../../diplomacy/WorldNpcWarfareService';
import type { HUDRootBottomNav } from '../../HUDRootBottomNav';
import type { NoticeRouting, WorldNoticeKind } from '../WorldNoticeKind';

/**
 * A threat without a `targetCellName` is worded with the general '领地'. A `kind` other than the two
 * named cases is announced as a declaration of war.
 */
function routeThreat({ kind, attackerName, targetCellName = '领地' }: PlayerThreatNotice): NoticeRouting {
  switch (kind) {
    case 'invasion':
      return { item: 'invasion', toast: `${attackerName}军团正向本宗${targetCellName}进军` };
    case 'subjugation':
      return {
        item: 'subjugation',
        toast: `总驻地失守，本宗成为${attackerName}的附庸，每月上供三成；向宗主宣战即可独立停供`,
      };
    default:
      return { item: 'warDeclaration', toast: `${attackerName}已经向本宗宣战` };
  }
}

/** Stops the clock until the player picks a speed again. */
function showInvaders({ warId }: PlayerThreatNotice, hub: HUDRootBottomNav): void {
  GameTimeService.pause();
  // Without a `warId` the lookup is skipped, and the missing position leads to the toast below. A
  // position such as [12, 7] goes to the map as x 12, y 7.
  const position = warId && WorldNpcWarfareService.getAttackerMapPosition(warId);
  if (position) void hub.showOnWorldMap({ x: position[0], y: position[1], npcWarId: warId });
  else ToastCenter.show('该支来犯军团已经结束行动', true);
}

export const PLAYER_THREAT_NOTICE: WorldNoticeKind<PlayerThreatNotice> = {
  name: 'PlayerThreatNotice',
  findPending: () => WorldNpcWarfareService.getPendingPlayerThreatNotice(),
  // The `||` stops a notice that is already acknowledged when it is raised; the listener gets only
  // the others.
  onRaised: listener =>
    WorldNpcWarfareService.onPlayerThreat(notice => notice.acknowledged || listener(notice)),
  // Every kind of threat is emphasized, whereas the route of a fallen force leaves the flag out.
  route: notice => ({ ...routeThreat(notice), isEmphasized: true }),
  acknowledge: ({ id }) => WorldNpcWarfareService.acknowledgePlayerThreatNotice(id),
  open: (notice, hub) =>
    openWorldPlayerThreatNoticePanel(notice, {
      onAcknowledge: () => PLAYER_THREAT_NOTICE.acknowledge(notice),
      onView: () => showInvaders(notice, hub),
    }),
};

export const FORCE_FALL_NOTICE: WorldNoticeKind<ForceFallNotice> = {
  name: 'ForceFallNotice',
  findPending: () => WorldNpcWarfareService.getPendingForceFallNotice(),
  onRaised: listener => WorldNpcWarfareService.onForceFall(notice => notice.acknowledged || listener(notice)),
  route: ({ attackerName, defeatedName }) => ({
    item: 'forceFall',
    toast: `${attackerName}攻破${defeatedName}总驻地，${defeatedName}覆灭`,
  }),
  acknowledge: ({ id }) => WorldNpcWarfareService.acknowledgeForceFallNotice(id),
  open: notice => openWorldForceFallNoticePanel(notice, () => FORCE_FALL_NOTICE.acknowledge(notice)),
};
