/*
 * Lists the two mode selection pages under their picture names.
 */
import type { Draw } from '../families';
import { modeSelectionPage, modeSelectionPageWide } from '../scenes/modeSelection';

export const draw: Record<string, Draw> = {
  mode_selection_editable_v2: modeSelectionPage,
  mode_selection_wide: modeSelectionPageWide,
};
