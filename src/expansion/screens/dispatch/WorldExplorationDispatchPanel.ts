/*
 * Lets the player pick a single member to explore a cell, with each row forecasting what the trip
 * would take for that member. `show` keeps the pick in a local variable that the callbacks of the
 * dispatch frame share; a tap replaces it and redraws the panel. On confirmation the dispatch
 * service is asked, and its answer becomes the toast.
 */
import { succeed } from '../../../base/ActionResult';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { formatDiscipleIdentity, getRealmName } from '../../../members/DiscipleTypes';
import { getBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { palette } from '../../../ui';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldExplorationCenter } from '../../conquest/WorldExplorationCenter';
import {
  getDiscipleExploration,
  resolveWorldExplorationDuration,
  type WorldExplorationDuration,
} from '../../conquest/WorldExplorationRules';
import { findSite } from '../../territory/sites';
import { DispatchPanel, listMembersBy } from './DispatchPanel';

function describeTalisman({ talisman }: WorldExplorationDuration): string {
  const effect = talisman?.definition.effect;
  // Stays empty unless the member's talisman has an exploring effect. A time reduction of 20 gives
  // ` · 符-20%`, while one that finishes the work at once has its own wording.
  if (effect?.kind !== 'explore') return '';
  return effect.completesImmediately ? ' · 符立即' : ` · 符-${effect.timeReduction}%`;
}

function describeTrip(cellId: string, member: DiscipleRecord, duration: WorldExplorationDuration): string {
  const { exploration, workMonths } = duration;
  const trip = TaskDispatchService.estimateRoundTripMonths(cellId, [member]);
  if (!trip) return `探索${exploration} · 行程暂不可计算`;
  // Travel and work are shown apart and added up: 2 months out, 2 back and 3 of work read as 4, 3
  // and 7 in total.
  const travelMonths = trip.outboundMonths + trip.returnMonths;
  const months = `往返${travelMonths}月 · 勘${workMonths}月 · 共${travelMonths + workMonths}月`;
  return `探索${exploration}${describeTalisman(duration)} · ${months}`;
}

function sendExplorer(cellId: string, { id, name }: DiscipleRecord) {
  const result = TaskDispatchService.dispatchWorldExploration(cellId, id);
  // A refusal goes back unchanged, so the frame can show its reason as the toast.
  if (!result.ok) return result;
  const { locationName, durationMonths, explorationTalismanProductName: talismanName } = result.value;
  const talisman = talismanName ? `，勘探时将自动使用${talismanName}` : '';
  return succeed(`已派遣${name}探索${locationName}${talisman}，预计共需 ${durationMonths} 月`);
}

/** Sends one member to explore a scouted cell. */
export class WorldExplorationDispatchPanel extends DispatchPanel {
  show(cell: WorldCell): void {
    const site = findSite(cell.id);
    if (!site) return;
    const { danger } = site.cells.getResourcePreview(cell);
    const scope = WorldExplorationCenter.getSectHeadquartersExplorationScope(cell.id);
    // Undefined for a cell without a headquarters scope. Otherwise the number of unrevealed cells
    // goes into the duration worked out for each member, as well as into the situation text.
    const unrevealedCount = scope?.unrevealedTerritoryCellIds.length;
    // Starts empty at each showing. Being one variable and not a set, it lets a tap on another
    // member replace the pick; a second tap on the same member keeps it.
    let explorer: DiscipleRecord | null = null;
    this.open({
      name: 'WorldExplorationDispatchPanel',
      title: '派遣弟子探索',
      target: `${site.name}\u3000危险 ${danger}`,
      situation: {
        text: scope
          ? `总驻地调查 · 未明${unrevealedCount}格 · 完成后全境揭示`
          : '路程看境界移速 · 现场勘探看灵根探索',
      },
      hasChoice: () => explorer !== null,
      // Available members come first, and the best explorers lead within each group.
      listMembers: () => listMembersBy(getDiscipleExploration),
      shorten: refusal => `不可派遣 · ${getBusyMark(refusal)}`,
      describe: member => ({
        detail: describeTrip(
          cell.id,
          member,
          resolveWorldExplorationDuration(danger, member, unrevealedCount),
        ),
        detailColor: member === explorer ? palette.jade : undefined,
        tag: `${formatDiscipleIdentity(member)} · ${getRealmName(member.realm)}`,
        isChosen: member === explorer,
        onTap: () => {
          explorer = member;
          this.refresh();
        },
      }),
      confirm: () => ({ label: explorer ? '确认派遣' : '选择一名弟子', enabled: explorer !== null }),
      // There is an explorer by now: the frame calls `send` only when `confirm` reports enabled,
      // which requires that `explorer` isn't null.
      send: () => sendExplorer(cell.id, explorer!),
    });
  }
}
