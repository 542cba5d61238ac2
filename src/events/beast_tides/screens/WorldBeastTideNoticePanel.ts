/*
 * Builds the warning card for a tide, with the leaders' portraits in a row above the text. The
 * wording depends on whether the herds are still an omen or have already appeared. Acknowledging
 * and viewing the route are left to the caller's two functions, so opening the card changes
 * nothing in the tide.
 */
import { openWorldNoticeCard } from '../../../core/log/screens/openWorldNoticeCard';
import { getMonthsUntil } from '../../../core/time/timePoints';
import { getRealmName } from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { column, fixed, type Item, type Popup, palette, row, text } from '../../../ui';
import { getEventDisplayName, getStrongestLeaderRealm } from '../BeastTideRules';
import { WorldBeastTideService } from '../WorldBeastTideService';
import type { BeastTideEvent, BeastTideGroup } from '../WorldBeastTideState';

const PORTRAIT_SIZE = 180;

function leaderPortrait(group: BeastTideGroup): Item {
  // The fixed size gives the columns equal widths, so a long species name doesn't push the
  // portraits apart.
  return fixed(PORTRAIT_SIZE, slot =>
    column(slot, { gap: 8 }, [
      slot => memberPortrait(slot, WorldBeastTideService.getLeader(group), PORTRAIT_SIZE),
      slot => text(slot, `${group.speciesName}王`, { style: 'detail', color: palette.inkSoft }),
    ]),
  );
}

export function openWorldBeastTideNoticePanel(
  event: BeastTideEvent,
  { onAcknowledge, onView }: { onAcknowledge(): void; onView(): void },
): Popup {
  const name = getEventDisplayName(event);
  // An empty group list is still announced as one herd, never as none.
  const count = Math.max(1, event.groups.length);
  // Three herds are written with the Chinese numeral, other counts with digits, so a single herd
  // reads 1路兽群.
  const herds = `${count === 3 ? '三' : count}路兽群`;
  const isOmen = event.status === 'omen';
  // The title is set with a space between its characters, so 大兽潮 becomes 大 兽 潮 警 报. Spreading the
  // name splits it into whole characters.
  return openWorldNoticeCard({
    name: 'WorldBeastTideNoticePanel',
    title: `${[...name].join(' ')} 警 报`,
    illustration: slot => row(slot, { justify: 'center', gap: 56 }, event.groups.map(leaderPortrait)),
    summary: isOmen
      ? [`${name}将至`, `${herds}将在${getMonthsUntil(event.beginsAtMonth)}个月后现身`]
      : [`${name}已经现身`, `本次共有${herds}`],
    detail: `最强妖兽境界：${getRealmName(getStrongestLeaderRealm(event))}`,
    hint: isOmen
      ? '预警期仅有十个月，请尽快查看路线并调度队伍'
      : '兽潮已经开始推进，请立即查看路线并组织阻击',
    onAcknowledge,
    view: { label: '查看路线', run: onView },
  });
}
