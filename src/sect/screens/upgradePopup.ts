import type { GameNode } from '../../engine';
import {
  type Build,
  button,
  column,
  costRow,
  divider,
  type Fact,
  factRow,
  factTable,
  fixed,
  grow,
  LING_SHI_ICON,
  Popup,
  type PopupStyle,
  palette,
  row,
  text,
} from '../../ui';
import { EconomyRepository } from '../economy/EconomyRepository';

const WIDTH = 900;
const BASE_HEIGHT = 550;
const HEIGHT_FOR_NOTE = 100;
const HEIGHT_FOR_WARNING = 52;
/** A row of the table, plus what the title band grows by. */
const HEIGHT_PER_FACT = 68;
const HEIGHT_FOR_PREVIEW = 250;

export const UPGRADE_PREVIEW_HEIGHT = 230;

export interface UpgradeOffer extends Pick<PopupStyle, 'closesOutside' | 'cross'> {
  /** The popup closes with this node. */
  readonly owner: GameNode;
  /** The node name of the popup's body. */
  readonly name?: string;
  readonly title: string;
  /** Above the headline: a picture of what will be built. */
  readonly preview?: Build;
  /** The line over the table, such as "炼丹房  Lv.1  →  Lv.2". */
  readonly headline: string;
  readonly facts: readonly Fact[];
  /** The price in spirit stones, or the row that replaces it once it is paid or there is nothing to buy. */
  readonly cost: number | Fact;
  /** In place of the usual name of a price. */
  readonly costName?: string;
  readonly note?: string;
  /** Over the note, in red: what stands in the way apart from the price. */
  readonly warning?: string | null;
  /** Defaults to "返 回". */
  readonly closeLabel?: string;
  /** The popup closes when `run` returns true. `run` gets the button, as the anchor for a tip. */
  readonly confirm: { label: string; enabled?: boolean; run(button: GameNode): boolean };
}

/** Shows what building or upgrading something changes and costs, and asks for confirmation. */
export function openUpgradePopup(offer: UpgradeOffer): Popup {
  const { owner, title, facts, cost, note = '', warning, closeLabel = '返 回', confirm, preview } = offer;
  const popup = new Popup({
    owner,
    title,
    width: WIDTH,
    height:
      BASE_HEIGHT +
      (note ? HEIGHT_FOR_NOTE : 0) +
      (warning ? HEIGHT_FOR_WARNING : 0) +
      facts.length * HEIGHT_PER_FACT +
      (preview ? HEIGHT_FOR_PREVIEW : 0),
    closesOutside: offer.closesOutside,
    cross: offer.cross,
  });
  popup.body.name = offer.name ?? 'UpgradePopup';
  const confirmButton = (slot: GameNode) => {
    const run = () => confirm.run(made.node) && popup.close();
    const made = button(slot, confirm.label, run, { name: 'Confirm', enabled: confirm.enabled });
  };
  column(popup.content, { gap: 16 }, [
    preview && fixed(UPGRADE_PREVIEW_HEIGHT, preview),
    slot => text(slot, offer.headline, { style: 'heading' }),
    slot => factTable(slot, facts),
    divider(),
    slot =>
      typeof cost === 'number'
        ? costRow(slot, {
            stock: EconomyRepository.getLingShi(),
            needed: cost,
            name: offer.costName,
            icon: LING_SHI_ICON,
          })
        : factRow(slot, cost),
    !!warning && (slot => text(slot, warning, { style: 'detail', color: palette.cinnabar })),
    grow(slot => text(slot, note, { style: 'caption', wrap: true, height: slot.height })),
    slot =>
      row(slot, { gap: 40, justify: 'center' }, [
        fixed(280, slot => button(slot, closeLabel, () => popup.close(), { name: 'Cancel', kind: 'plain' })),
        fixed(280, confirmButton),
      ]),
  ]);
  return popup.open();
}
