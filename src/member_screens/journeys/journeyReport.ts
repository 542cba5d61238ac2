/*
 * Shows one member's journey in a popup: what he gained, what he is doing, the log and the actions
 * open to him. The running journey goes before the last finished one, and whether the record is
 * still running decides the title, the colour of the activity line and the buttons. The contents
 * are drawn once, so a recall opens the report anew to show its effect. The report and the journey
 * dialog import each other; each uses the other only inside functions, not while the modules load.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { formatMonthOfYear, MONTHS_PER_YEAR } from '../../core/time/calendar';
import type { GameNode } from '../../engine';
import { TRAINING_DIRECTION_NAMES } from '../../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { findPerson } from '../../members/findPerson';
import { isFallen } from '../../members/membership';
import {
  buttonRow,
  column,
  divider,
  grow,
  palette,
  type RowButton,
  row,
  scrollColumn,
  shape,
  text,
} from '../../ui';
import type { MemberScreen } from '../MemberScreen';
import { memberHeading } from '../memberHeading';
import { openTrainingPanel } from './journeyDialog';
import { type NoteLine, noteBox } from './journeyPieces';
import { formatRareChance } from './journeyTexts';
import {
  describeActivity,
  describeBag,
  describeDuration,
  describeOrdinaryGains,
  formatGains,
  isRunning,
  type JourneyRecord,
  listLogEntries,
  type ShownLogEntry,
} from './reportTexts';

const DOT_RADIUS = 8;

function logEntry(parent: GameNode, { month, title, text: story }: ShownLogEntry, isNewest: boolean): void {
  // Years count from 0 and months from 1, so month 0 reads '0年1月'.
  const date = `${Math.floor(month / MONTHS_PER_YEAR)}年${formatMonthOfYear(month)}`;
  // The node gets the size of the circle, 16 by 16, so that the row can make room for it. The
  // story below is indented by 16 + 14 = 30, the dot plus the gap, and so lines up with the title.
  const dot = (slot: GameNode) =>
    shape(slot, drawing =>
      drawing.circle(0, 0, DOT_RADIUS).fill(isNewest ? palette.cinnabar : palette.gold),
    ).node.setSize(2 * DOT_RADIUS, 2 * DOT_RADIUS);
  column(parent, { name: 'LogEntry', gap: 4 }, [
    slot => row(slot, { gap: 14 }, [dot, grow(slot => text(slot, `${date} · ${title}`, { style: 'label' }))]),
    slot =>
      column(slot, { padding: { left: 2 * DOT_RADIUS + 14 }, align: 'start' }, [
        slot => text(slot, story, { style: 'detail', color: palette.inkSoft, wrap: true }),
      ]),
  ]);
}

function recall(screen: MemberScreen, memberId: string): void {
  // The result isn't tested: after a refusal the report opens again as well and shows the journey
  // as it now stands.
  succeededOrToast(DiscipleTrainingService.recall(memberId));
  screen.refresh();
  openTrainingReport(screen, memberId);
}

function showOnMap(screen: MemberScreen, memberId: string): void {
  const journey = DiscipleTrainingService.getJourney(memberId);
  // The journey may have ended since the report was drawn. The tap then does nothing and the
  // report stays open.
  if (!journey) return;
  // The popup is closed first so that it doesn't lie over the map.
  screen.closePopup();
  void screen.showOnWorldMap(DiscipleTrainingService.position(journey));
}

function listActions(screen: MemberScreen, member: DiscipleRecord, record: JourneyRecord): RowButton[] {
  const { id } = member;
  // The batch is offered in the direction of this record, but if members are already chosen, their
  // own plan takes precedence.
  const openBatch = () => openTrainingPanel(screen, id, { direction: record.direction, isBatch: true });
  const actions: RowButton[] = [
    { label: '关闭', kind: 'plain', run: () => screen.closePopup() },
    { label: '批量历练', kind: 'plain', run: openBatch },
  ];
  if (isRunning(record)) {
    actions.push({ label: '地图定位', kind: 'plain', run: () => showOnMap(screen, id) });
    // A running journey can't always be recalled; once he has been called back, for instance, the
    // button is gone. A fallen member has neither a recall nor a new journey, and keeps just the
    // first two buttons.
    if (DiscipleTrainingService.canRecall(record)) {
      actions.push({ label: '召回', run: () => recall(screen, id) });
    }
  } else if (!isFallen(member)) actions.push({ label: '再次历练', run: () => openTrainingPanel(screen, id) });
  return actions;
}

/** The member's running journey, or else the last finished one. */
export function openTrainingReport(screen: MemberScreen, memberId: string): void {
  const member = findPerson(memberId);
  if (!member) return;
  const record =
    DiscipleTrainingService.getJourney(memberId) ?? DiscipleTrainingService.getProgress(memberId).report;
  // A member who has never travelled gets a toast, and the popup from which the report was asked
  // for stays open.
  if (!record) {
    ToastCenter.show('尚无历练记录');
    return;
  }
  const gains: NoteLine[] = [
    [`普通：${describeOrdinaryGains(record, member)}`, { bold: true, color: palette.accent }],
    `奇遇额外：${formatGains(record.rareGains) || '无'}`,
    describeBag(record),
  ];
  // The test differs by record: a running journey is in trouble while it is suspended, a finished
  // one if the member is fallen.
  const hasGoneWrong = isRunning(record) ? record.suspended : isFallen(member);
  const title = isRunning(record) ? '历练行程' : '历练归录';
  const popup = screen.openPopup('TrainingPopup', { title, ground: 'page', height: 1500 });
  column(popup.content, { gap: 18 }, [
    slot => memberHeading(slot, member, TRAINING_DIRECTION_NAMES[record.direction]),
    slot =>
      column(slot, { gap: 6 }, [
        slot =>
          text(slot, describeActivity(record), {
            style: 'label',
            color: hasGoneWrong ? palette.cinnabar : palette.jade,
          }),
        slot => text(slot, describeDuration(record), { style: 'detail' }),
        slot => text(slot, `当前${formatRareChance(member)}（条件满足时）`, { style: 'caption' }),
      ]),
    slot => noteBox(slot, gains),
    grow(slot =>
      scrollColumn(
        slot,
        { gap: 22, padding: { x: 16, y: 8 } },
        listLogEntries(record).map((entry, index) => slot => logEntry(slot, entry, index === 0)),
      ),
    ),
    divider(),
    slot => buttonRow(slot, listActions(screen, member, record)),
  ]);
}
