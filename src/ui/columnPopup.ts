import { GameNode } from '../engine';
import { column, type Item } from './layout/stack';
import { getPopupContentWidth, getPopupSizeFor, Popup, type PopupStyle } from './popup';

/** Keeps the title band high enough for the title and the close button. */
const MIN_CONTENT_HEIGHT = 440;

export interface ColumnPopupStyle extends Omit<PopupStyle, 'height' | 'ground'> {
  /** The node name of the popup's body. */
  name?: string;
  gap?: number;
}

/** Opens a popup that is as high as its items come out, so none may `grow`. */
export function openColumnPopup(
  { name, gap = 18, ...style }: ColumnPopupStyle,
  items: readonly Item[],
  open = (sized: PopupStyle) => new Popup(sized).open(),
): Popup {
  const draft = new GameNode('Draft');
  const content = column(draft, { width: getPopupContentWidth(style.width), gap }, items);
  const popup = open({ ...style, ...getPopupSizeFor(Math.max(MIN_CONTENT_HEIGHT, content.height)) });
  if (name) popup.body.name = name;
  popup.content.addChild(content);
  draft.destroy();
  return popup;
}
