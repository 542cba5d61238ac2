/*
 * Handles the two popups around sending a batch of members on journeys: the confirmation before it
 * and the progress view after it. Confirming drops members who no longer qualify, warns about the
 * rest and then passes their ids to the training service, which holds the queue. While a queue
 * exists, a new batch is turned away to the progress view. Both popups lead back to the journey
 * form, which carries the choices along.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { TRAINING_DIRECTION_NAMES } from '../../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { buttonRow, type Item, palette, text } from '../../ui';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import { getBatchSelection, hasNoGrowthLeft } from './BatchSelection';
import type { JourneyForm } from './JourneyForm';
import { openJourneyForm } from './journeyDialog';
import { dispatchLine, type NoteLine, noteBox } from './journeyPieces';

const MAX_REASON_LINES = 4;
const BATCH_TERMS = [
  '普通成长受个人当前境界剩余额度限制。',
  '奇遇不计入普通额度，各属性独立累计。',
  '两类额度均为炼气10点，逐境加5，封顶50。',
  '所有相关属性仍受500点总上限限制。',
  '弟子自行处理事件，战斗可能受伤、陨落。',
  '分批安排出发，历练年限从实际出发起算。',
  '出发前状态变化者会跳过，可查看派遣安排。',
];

/**
 * Six reasons become the first four and one closing line for the rest, under the heading.
 * Undefined reasons fall back to an empty record and give the line for no skips.
 */
function describeSkips(reasons: Readonly<Record<string, number>> = {}): string[] {
  const lines = Object.entries(reasons).map(([reason, count]) => `${reason}：${count}人`);
  if (lines.length === 0) return ['暂无跳过记录。'];
  if (lines.length > MAX_REASON_LINES) lines.splice(MAX_REASON_LINES, Infinity, '另有其他跳过原因。');
  return ['跳过原因（打开时记录）：', ...lines];
}

/** The progress of the running batch, or the report of the last one. */
export function openTrainingBatchQueue(form: JourneyForm): void {
  const queue = DiscipleTrainingService.getDispatchQueue();
  // A running queue takes precedence over the last report; with neither, the reasons are
  // undefined.
  const { reasons } = queue ?? DiscipleTrainingService.getLastDispatchReport() ?? {};
  const state = queue
    ? [`${TRAINING_DIRECTION_NAMES[queue.direction]} · ${queue.years}年`, '正在依次规划路线、安排出发。']
    : ['当前没有待派遣弟子。'];
  // Opens the view again in both cases, because its texts are a snapshot and would otherwise still
  // show the old state.
  const cancel = () => {
    if (DiscipleTrainingService.cancelQueuedDispatches() === 0) ToastCenter.show('当前没有待派遣安排');
    openTrainingBatchQueue(form);
  };
  const terms = ['实际出发前会再次判断弟子能否历练。', '取消剩余安排不影响已经出发的弟子。'];
  // Sets the batch flag whatever the form held, so the way back leads to the batch version.
  const back = () => openJourneyForm({ ...form, isBatch: true });
  const items: Item[] = [
    dispatchLine,
    slot => noteBox(slot, [...state, ...terms]),
    slot => noteBox(slot, describeSkips(reasons), { color: palette.inkFaint }),
    slot =>
      buttonRow(slot, [
        { label: '返回', kind: 'plain', run: back },
        { label: '取消剩余安排', kind: 'danger', run: cancel },
      ]),
  ];
  openFittedPopup(form.screen, 'TrainingQueuePopup', '派遣安排', items, { escape: back });
}

export function confirmTrainingBatch(form: JourneyForm): void {
  const { screen, direction, years } = form;
  if (DiscipleTrainingService.getDispatchQueue()) {
    ToastCenter.show('已有待派遣安排，请等待完成或取消剩余安排');
    openTrainingBatchQueue(form);
    return;
  }
  const selection = getBatchSelection(screen);
  // Has to be counted before the next line, which deletes unfit members from this very set. With 8
  // chosen and 5 still fit, 3 are reported as removed.
  const chosenCount = selection.chosenIds.size;
  const members = selection.dropUnfit(direction);
  const back = () => openJourneyForm(form);
  // If members had been chosen, they have all just been dropped, so the form is opened anew. If
  // none had been, the selection is as before and the form can stay.
  if (members.length === 0) {
    ToastCenter.show('请先选择符合条件的弟子');
    if (chosenCount > 0) back();
    return;
  }
  const removed = chosenCount - members.length;
  // These members are still sent. The count is 0 when the quota filter is on, since they have then
  // been dropped already.
  const full = members.filter(member => hasNoGrowthLeft(member, direction)).length;
  const warnings: NoteLine[] = [];
  if (removed > 0) warnings.push([`已移除${removed}名当前不符合条件的弟子。`, { color: palette.cinnabar }]);
  if (full > 0) warnings.push([`${full}人普通成长已无额度，仍可寻找奇遇。`, { color: palette.cinnabar }]);
  // Sends the members listed when the popup opened. The selection is cleared after success alone,
  // so a refused batch can be adjusted and tried again.
  const dispatch = () => {
    const ids = members.map(({ id }) => id);
    if (!succeededOrToast(DiscipleTrainingService.enqueueDispatch(ids, direction, years))) return;
    selection.chosenIds.clear();
    back();
  };
  const summary = `共${members.length}人 · ${TRAINING_DIRECTION_NAMES[direction]} · ${years}年`;
  const items: Item[] = [
    slot => text(slot, summary, { style: 'heading', color: palette.accent }),
    slot => noteBox(slot, [...warnings, ...BATCH_TERMS]),
    slot =>
      buttonRow(slot, [
        { label: '返回调整', kind: 'plain', run: back },
        { label: '确认派遣', run: dispatch },
      ]),
  ];
  openFittedPopup(screen, 'TrainingBatchConfirmation', '确认批量历练', items, { escape: back });
}
