import type { ActionResult, Success } from '../../../base/ActionResult';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { Color } from '../../../engine';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import {
  type Build,
  card,
  column,
  grow,
  type Item,
  palette,
  picture,
  type RowButton,
  row,
  type TextStyleName,
  text,
  wash,
} from '../../../ui';

export const BRANCH_DISMANTLE_WARNING = '确认后将终止分舵行动，\n全体成员返回总驻地，并返还一半建造矿材。';

export const goodOrBad = (isGood: boolean): Color => (isGood ? palette.jade : palette.cinnabar);

/** One line of a column. */
export function line(value: string, style: TextStyleName = 'body', color?: Color): Build {
  return slot => text(slot, value, { style, color });
}

/** A wrapped text, left-aligned in any column. */
export function paragraph(value: string, style: TextStyleName = 'detail', color?: Color): Build {
  return slot => text(slot, value, { style, color, wrap: true, align: 'left' });
}

/** A centred text that breaks where it has a line break. */
export function centredLines(value: string, style: TextStyleName = 'detail', color?: Color): Build {
  return slot => text(slot, value, { style, color, wrap: true });
}

/** A card that fills the page with a picture and a few words, where a list has nothing to show. */
export function messageCard(items: readonly Item[]): Item {
  return grow(slot => card(slot, { align: 'center', justify: 'center', padding: 60, gap: 30 }, items));
}

/** A sentence on a wash of its colour: whether an action is possible, or what it will do. */
export function notice(value: string, color: Color): Build {
  return slot =>
    column(slot, { name: 'Notice', height: 0, padding: { x: 14, y: 16 }, background: wash(color, 0.1) }, [
      slot => text(slot, value, { style: 'detail', color, wrap: true }),
    ]);
}

/** The reason in red, or else the text in green. */
export function verdict(reason: string | null, whenPossible: string): Build {
  return notice(reason ?? whenPossible, goodOrBad(!reason));
}

/** The line under a panel's title: the place on the left and a count on the right. */
export function placeHeader(placeName: string, figure: string): Build {
  return slot =>
    row(slot, { gap: 20 }, [
      grow(line(`${placeName} · 本宗领地`, 'label')),
      line(figure, 'body', palette.accent),
    ]);
}

/** The picture that stands for a site on the map. */
export function sitePicture(path: string, height: number): Build {
  return slot => picture(slot, path, { bundle: 'world_map', width: 1.5 * height, height });
}

export function backButton(label: string, run: () => void): RowButton {
  return { label, kind: 'plain', run };
}

/** Toasts the refusal, or what the action achieved. */
export function report<Value>(
  result: ActionResult<Value>,
  success: string | ((value: Value) => string),
): result is Success<Value> {
  if (!succeededOrToast(result, { highlight: true })) return false;
  ToastCenter.show(typeof success === 'string' ? success : success(result.value));
  return true;
}

/** Returns whether the branch is gone. */
export function dismantleBranch(branchId: string): boolean {
  return report(TaskDispatchService.dismantleBranch(branchId), ({ returningMemberCount: count }) => {
    const members = count > 0 ? `，${count}名成员已返回或正在返回总驻地` : '';
    return `分舵已拆除，返还一半建造矿材${members}`;
  });
}
