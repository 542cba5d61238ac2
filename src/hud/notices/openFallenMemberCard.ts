import { GameNode } from '../../engine';
import type { FallenMemberNotice } from '../../tasks/TaskDeathNoticeCenter';
import {
  type Build,
  button,
  column,
  getPopupContentWidth,
  openColumnPopup,
  palette,
  scrollColumn,
  text,
} from '../../ui';

const NAMES_COLOR = 0x653025;
const TASK_COLOR = 0x683527;
const PLAIN_COLOR = 0x4e3929;
const LINES = { width: getPopupContentWidth(), gap: 20, padding: { x: 60, y: 8 } } as const;
const TEXT_WIDTH = LINES.width - 2 * LINES.padding.x;
/** The names of a large team make the lines scroll. */
const MAX_LINES_HEIGHT = 900;
const NAMES_SIZE = 59;

/** Breaks between names, never within one. */
function writeNames(names: readonly string[]): string {
  if (names.length === 1) return `弟子 ${names[0]}`;
  const pieces = [
    ...names.slice(0, -1).map(name => `${name}、`),
    names.at(-1)!,
    ` 等 ${names.length} 名弟子`,
  ];
  const lines = [''];
  for (const piece of pieces) {
    const longer = lines.at(-1) + piece;
    if (longer.length * NAMES_SIZE <= TEXT_WIDTH) lines[lines.length - 1] = longer;
    else lines.push(piece.trimStart());
  }
  return lines.join('\n');
}

function listLines(notice: FallenMemberNotice): Build[] {
  const { fallenNames, locationName, taskTitle, enemyName, battleReport } = notice;
  return [
    { value: writeNames(fallenNames), size: NAMES_SIZE, color: NAMES_COLOR, bold: true },
    { value: `于 ${locationName} 执行任务时`, size: 43, color: PLAIN_COLOR },
    { value: `「${taskTitle}」`, size: 54, color: TASK_COLOR, bold: true },
    { value: '不幸陨落', size: 46, color: PLAIN_COLOR },
    { value: `死于${enemyName}之手`, size: 43, color: palette.cinnabar },
    { value: `战报：${battleReport}`, size: 34, color: PLAIN_COLOR },
  ].map(
    ({ value, ...style }) =>
      slot =>
        text(slot, value, { ...style, wrap: true }),
  );
}

function measureLines(lines: readonly Build[]): number {
  const draft = new GameNode('Draft');
  const { height } = column(draft, LINES, lines);
  draft.destroy();
  return Math.min(height, MAX_LINES_HEIGHT);
}

/** The card that says who fell, where, by whose hand and how the fight ended. It stays until the player acknowledges it. */
export function openFallenMemberCard(notice: FallenMemberNotice, done: () => void): void {
  const lines = listLines(notice);
  const height = measureLines(lines);
  // A card that goes with its scene isn't acknowledged: it is shown again in the next one.
  const acknowledge = () => {
    popup.close();
    done();
  };
  const popup = openColumnPopup(
    { title: '弟 子 陨 落', gap: 28, opensUnasked: true, closesOutside: false, escape: acknowledge },
    [
      slot => scrollColumn(slot, { ...LINES, height }, lines),
      slot => button(slot, '知 晓', acknowledge, { width: 383, name: 'Close' }),
    ],
  );
}
