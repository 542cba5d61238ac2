import { type Item, openColumnPopup, type Popup, type PopupHost } from '../../ui';

const WIDTH = 920;

/** Opens a column of items in the screen's popup slot. The popup is as high as they come out, so none may `grow`. */
export function openFittedPopup(
  screen: PopupHost,
  name: string,
  title: string,
  items: readonly Item[],
  { width = WIDTH, gap = 18 } = {},
): Popup {
  return openColumnPopup({ width, gap, title }, items, style => screen.openPopup(name, style));
}
