/*
 * Presents the active tide as one urgent entry in the list of affairs. `watch` asks for a refresh
 * on any change of the tide, `listOpen` then gives the bare entry, and `describe` builds its texts
 * from the tide as it stands at that moment. The details follow the lead group, while the places
 * and the number of herds cover the groups still in play.
 */
import { formatNumber } from '../../base/formatNumber';
import { getMonthsUntil } from '../../core/time/timePoints';
import { getRealmName } from '../../members/DiscipleTypes';
import type { AffairSource } from '../affairs/AffairSource';
import { getEventDisplayName, getLeadGroup } from './BeastTideRules';
import { WorldBeastTideService as Tides } from './WorldBeastTideService';

/**
 * A route of six cells shows its first four and then an ellipsis; one of four is shown whole.
 */
const SHOWN_ROUTE_CELLS = 4;

export const BEAST_TIDE_AFFAIRS: AffairSource<'world_beast_tide'> = {
  kind: 'world_beast_tide',
  watch: requestRefresh => Tides.onChanged(requestRefresh),
  listOpen() {
    const event = Tides.getActiveEvent();
    if (!event) return [];
    const { id: sourceId, createdAtMonth, beginsAtMonth } = event;
    const affair = { sourceId, category: 'territory', priority: 'urgent', createdAtMonth } as const;
    // Only an omen carries an expiry, the month in which the herds appear. After that the entry
    // stays until the tide is over.
    return [
      event.status === 'omen'
        ? { ...affair, status: 'pending', expiresAtMonth: beginsAtMonth }
        : { ...affair, status: 'active' },
    ];
  },
  describe({ sourceId }) {
    const event = Tides.getActiveEvent();
    // An entry may outlast its tide, so the id is compared first, and null is returned for a tide
    // that has ended or been followed by another.
    const lead = event?.id === sourceId && getLeadGroup(event);
    if (!event || !lead) return null;
    const isOmen = event.status === 'omen';
    // Names where each herd first appears, not where it is now. The cell id steps in for a group
    // with an empty route.
    const places = Tides.listVisibleGroups().map(
      group => Tides.getRouteLocationNames(group)[0] ?? group.currentCellId,
    );
    const route = Tides.getRouteLocationNames(lead);
    const months = getMonthsUntil(isOmen ? event.beginsAtMonth : lead.nextMoveAtMonth);
    // Left out during a battle, when the group's next move is not being counted down.
    const march = lead.status === 'marching' ? `下一段行程约剩 ${months} 月` : undefined;
    return {
      event,
      categoryName: '疆域',
      title: getEventDisplayName(event) + (isOmen ? '预兆' : '来袭'),
      source: `发现地点：${places.join('、')} · 共${places.length}支兽群`,
      description: isOmen
        ? '斥候已经查明兽群出现位置与固定行进路线。可提前赶往沿途领地驻守、布阵，兽潮现身后也可主动阻击。'
        : '兽群正沿预警时标注的路线缓慢推进。每支兽群独立结算，击溃一支即可立即获得一次奖励。',
      details: [
        `${lead.speciesName}王：${getRealmName(lead.leaderRealm)} · 喽啰${lead.minionIds.length}只`,
        `预计路线：${route.slice(0, SHOWN_ROUTE_CELLS).join(' → ')}${route.length > SHOWN_ROUTE_CELLS ? '……' : ''}`,
        `聚合战力：${formatNumber(Math.round(lead.combatPower))}`,
      ],
      stageText: isOmen ? '等待兽潮现身' : Tides.getGroupStageText(lead),
      progressText: isOmen ? `约剩 ${months} 月出现` : march,
    };
  },
};
