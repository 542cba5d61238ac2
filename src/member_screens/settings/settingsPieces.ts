import type { GameNode } from '../../engine';
import { SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { getRuleRows, MEMBER_RULE_RANK_LABELS } from '../../members/settings/MemberSettingsTable';
import {
  type Build,
  buttonRow,
  grow,
  type Item,
  onTap,
  type Painter,
  palette,
  type RowButton,
  row,
  type StackStyle,
  sinkWhilePressed,
  text,
  wash,
} from '../../ui';
import type { SettingsSession } from './SettingsSession';

export const ROW_HEIGHT = 88;

const SWITCH_HEIGHT = 64;

export function getPeakTitle({ peak }: SettingsSession, subject: string): string {
  return `${SECT_PEAK_NAMES[peak]}·${subject}`;
}

/** The rule groups of the selected peak in the draft, with their labels. */
export function listGroups({ draft, peak }: SettingsSession) {
  return getRuleRows(peak).map((rank, index) => ({
    index,
    label: MEMBER_RULE_RANK_LABELS[rank],
    rules: draft.peakGroups[peak][index],
  }));
}

export function note(...lines: string[]): Build {
  return slot =>
    text(slot, lines.join('\n'), { style: 'detail', color: palette.inkSoft, wrap: true, lineHeight: 42 });
}

/** A line of a table. Every other one is shaded, so that the eye can follow it. */
export function tableBand(
  parent: GameNode,
  place: number | 'head',
  style: StackStyle,
  items: readonly Item[],
): void {
  const shade = place === 'head' ? 0.24 : place % 2 === 0 ? 0.04 : 0.13;
  row(parent, { height: ROW_HEIGHT, background: wash(palette.gold, shade, 0), ...style }, items);
}

export function tableLabel(value: string): Build {
  return slot => text(slot, value, { style: 'label', align: 'center' });
}

/** One rule of one group: jade while it is on. */
export function ruleSwitch(
  parent: GameNode,
  { name, caption, isOn }: { name: string; caption: string; isOn: boolean },
  action: () => void,
): void {
  const background: Painter = (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(isOn ? palette.jade : palette.white, isOn ? 1 : 0.45)
      .stroke(isOn ? palette.jadeDeep : palette.gold, 2, 0.7);
  const color = isOn ? palette.paper : palette.inkSoft;
  const node = row(parent, { name, height: SWITCH_HEIGHT, background }, [
    grow(slot => text(slot, caption, { style: 'detail', align: 'center', bold: isOn, color })),
  ]);
  onTap(node, action);
  sinkWhilePressed(node);
}

type FooterButton = Partial<RowButton> & Pick<RowButton, 'run'>;

/** The button that leads back, and the one that saves. The main quest's guide finds both by their node names. */
export function footer(back: FooterButton, save?: FooterButton): Item {
  return slot =>
    buttonRow(slot, [
      { label: '返回', name: 'Back', kind: 'plain', ...back },
      !!save && { label: '保存设置', name: 'Save', ...save },
    ]);
}

/** The footer of the pages behind the peak chooser. */
export function peakPageFooter(session: SettingsSession): Item {
  return footer({ run: () => session.goBack() }, { run: () => void session.save(session.topic) });
}
