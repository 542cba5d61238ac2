import type { FallenMemberNotice } from '../../tasks/TaskDeathNoticeCenter';
import { button, Popup, scroller, scrollRail, text } from '../../ui';

const SIZE = 1020;
const NAMES_COLOR = 0x653025;
const TASK_COLOR = 0x683527;
const PLAIN_COLOR = 0x4e3929;
/** The paper between the title and the button; more names than it holds are scrolled. */
const LINES = { y: 20, width: 700, height: 620, gap: 20, margin: 16 };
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
    if (longer.length * NAMES_SIZE <= LINES.width) lines[lines.length - 1] = longer;
    else lines.push(piece.trimStart());
  }
  return lines.join('\n');
}

/** The card that tells who fell, where and for what; it stays until the player has taken note. */
export function openFallenMemberCard(
  notice: FallenMemberNotice,
  largestScale: number,
  done: () => void,
): Popup {
  const { fallenNames, locationName, taskTitle } = notice;
  const popup = new Popup({
    width: SIZE,
    height: SIZE,
    title: '弟 子 陨 落',
    largestScale,
    closesOutside: false,
    onClosed: done,
  });
  const list = scroller(popup.body, LINES);
  const lines = [
    { value: writeNames(fallenNames), size: NAMES_SIZE, color: NAMES_COLOR, bold: true },
    { value: `于 ${locationName} 执行任务时`, size: 43, color: PLAIN_COLOR },
    { value: `「${taskTitle}」`, size: 54, color: TASK_COLOR, bold: true },
    { value: '不幸陨落', size: 46, color: PLAIN_COLOR },
  ].map(
    ({ value, ...style }) => text(list.content, value, { ...style, width: LINES.width, wrap: true }).node,
  );
  const height = lines.reduce((sum, line) => sum + line.height + LINES.gap, 2 * LINES.margin - LINES.gap);
  list.setContentHeight(height);
  if (height > LINES.height) scrollRail(popup.body, list, { ...LINES, x: LINES.width / 2 + 40 });
  // A short text stands in the middle of the paper.
  let top = -LINES.margin - Math.max(0, LINES.height - height) / 2;
  for (const line of lines) {
    line.y = top - line.height / 2;
    top -= line.height + LINES.gap;
  }
  button(popup.body, '知 晓', () => popup.close(), {
    y: -366,
    width: 383,
    height: 89,
    kind: 'plaque',
    name: 'Close',
  });
  return popup.open();
}
