import { type ColumnPopupStyle, type Item, openColumnPopup, type Popup, type PopupHost } from '../../ui';

const WIDTH = 920;

/** Opens a column of items in the screen's popup slot. The popup is as high as they come out, so none may `grow`. */
export function openFittedPopup(
  screen: PopupHost,
  name: string,
  title: string,
  items: readonly Item[],
  { width = WIDTH, ...style }: Partial<ColumnPopupStyle> = {},
): Popup {
  return openColumnPopup({ ...style, width, title }, items, sized => screen.openPopup(name, sized));
}
