/*
 * Turns the record of a fallen force into the texts of a world notice card and opens it. Names and
 * counts come straight from the notice, and the caller's callback is handed on to the card
 * unchanged.
 */
import { openWorldNoticeCard } from '../../../core/log/screens/openWorldNoticeCard';
import type { Popup } from '../../../ui';
import type { ForceFallNotice } from '../../NpcWarRecord';

/** Announces that one force has destroyed another. */
export function openWorldForceFallNoticePanel(notice: ForceFallNotice, onAcknowledge: () => void): Popup {
  const { attackerName, defeatedName, territoryCellCount, annexedMemberCount } = notice;
  return openWorldNoticeCard({
    name: 'WorldForceFallNoticePanel',
    title: '势 力 覆 灭',
    summary: [`${attackerName}攻破${defeatedName}总驻地`, `${defeatedName}就此覆灭`],
    detail: `原有 ${territoryCellCount} 块领地归入胜者疆域，\n${annexedMemberCount} 名幸存成员被并入${attackerName}名册。`,
    hint: '世界格局已经发生真实变化',
    onAcknowledge,
  });
}
