import type { FallenMemberNotice } from '../../tasks/TaskDeathNoticeCenter';
import { button, Popup, scrollColumn, text } from '../../ui';

const WIDTH = 1020;
/** The title band and the button. */
const FRAME_HEIGHT = 400;
const NAMES_COLOR = 0x653025;
const TASK_COLOR = 0x683527;
const PLAIN_COLOR = 0x4e3929;
/** The paper between the title and the button. */
const LINES = { y: 20, width: 700, gap: 20, padding: { y: 16 }, justify: 'center' } as const;
/** Of the lines without the names, of each line of names, and of all; more names are scrolled. */
const LINES_HEIGHT = { others: 300, names: 80, most: 620 };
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

/** The card that names the fallen, the place and the task. It stays until the player acknowledges it. */
export function openFallenMemberCard(
  notice: FallenMemberNotice,
  largestScale: number,
  done: () => void,
): void {
  const { fallenNames, locationName, taskTitle } = notice;
  const names = writeNames(fallenNames);
  const linesHeight = Math.min(
    LINES_HEIGHT.others + names.split('\n').length * LINES_HEIGHT.names,
    LINES_HEIGHT.most,
  );
  const height = linesHeight + FRAME_HEIGHT;
  const popup = new Popup({
    width: WIDTH,
    height,
    title: '弟 子 陨 落',
    largestScale,
    closesOutside: false,
  });
  const lines = [
    { value: names, size: NAMES_SIZE, color: NAMES_COLOR, bold: true },
    { value: `于 ${locationName} 执行任务时`, size: 43, color: PLAIN_COLOR },
    { value: `「${taskTitle}」`, size: 54, color: TASK_COLOR, bold: true },
    { value: '不幸陨落', size: 46, color: PLAIN_COLOR },
  ];
  scrollColumn(
    popup.body,
    { ...LINES, height: linesHeight },
    lines.map(
      ({ value, ...style }) =>
        slot =>
          text(slot, value, { ...style, wrap: true }),
    ),
  );
  // Only the button acknowledges the notice: a card that goes with its scene is shown again in the next one.
  const acknowledge = () => {
    popup.close();
    done();
  };
  button(popup.body, '知 晓', acknowledge, {
    y: 144 - height / 2,
    width: 383,
    height: 89,
    name: 'Close',
  });
  popup.open();
}
