/*
 * Draws one row of the slot panel from a finished view: flag on the left, title and description in
 * the middle, buttons on the right. It keeps no state; a change shows only when the caller builds
 * the row again. The view says what the slot allows, and the busy flag switches all the actions
 * off on top of that.
 */
import type { GameNode } from '../../engine';
import { getSectFlagPath } from '../../sect/screens/getSectFlagPath';
import {
  type Build,
  button,
  column,
  fixed,
  grow,
  onTap,
  palette,
  picture,
  row,
  sinkWhilePressed,
  text,
  wash,
} from '../../ui';
import type { SaveSlotView } from './describeSaveSlot';

export interface SaveSlotActions {
  upload(): void;
  download(): void;
  load(): void;
  deleteLocal(): void;
  deleteArchive(): void;
}

const FLAG = { width: 107, height: 140 };
const NO_FLAG_OPACITY = 50;
/**
 * Three lesser actions take 3 × 104 = 312 of this, which leaves 9 in each of the two gaps. Wider
 * captions or a fourth action need more room.
 */
const CONTROLS_WIDTH = 330;
const LESSER_ACTION = { width: 104, height: 56 };

/** A word without a plate, so that it doesn't compete with the button that loads. A dimmed one still takes taps. */
function lesserAction(name: string, caption: string, enabled: boolean, action: () => void): Build {
  const background = enabled ? wash(palette.gold, 0.18) : undefined;
  const color = enabled ? palette.accent : palette.inkFaint;
  return slot => {
    const node = row(slot, { name, ...LESSER_ACTION, justify: 'center', background }, [
      slot => text(slot, caption, { style: 'detail', color }),
    ]);
    // Wired up even when dimmed, so the action itself must refuse what isn't possible, as
    // deleteSlot does for an empty slot or a busy menu.
    onTap(node, action);
    sinkWhilePressed(node);
  };
}

function controls(parent: GameNode, view: SaveSlotView, isBusy: boolean, actions: SaveSlotActions): void {
  // An unreadable save counts as local: it can be tried again or deleted, though not uploaded.
  const canUseLocal = view.hasLocal && !isBusy;
  const canUseArchive = view.canUseArchive && !isBusy;
  const load = { name: 'LoadSlotButton', width: 200, enabled: canUseLocal };
  column(parent, { height: 0, gap: 14 }, [
    slot =>
      row(slot, { justify: 'between' }, [
        lesserAction('DeleteSlotButton', '删本地', canUseLocal, actions.deleteLocal),
        slot => button(slot, '载入', actions.load, load),
      ]),
    slot =>
      row(slot, { justify: 'between' }, [
        lesserAction('DeleteCloudSaveButton', '删云端', canUseArchive, actions.deleteArchive),
        lesserAction('UploadCloudSaveButton', '上传', view.canUpload && !isBusy, actions.upload),
        lesserAction('DownloadCloudSaveButton', '下载', canUseArchive, actions.download),
      ]),
  ]);
}

/** One row of the slot panel: the local save, the cloud archive and their actions. */
export function saveSlotRow(
  parent: GameNode,
  name: string,
  view: SaveSlotView,
  isBusy: boolean,
  actions: SaveSlotActions,
): void {
  const { title, description, pursuit, isFilled } = view;
  // Without a pursuit the flag is grey and faint. That covers an empty slot, an unreadable save
  // and a slot that has only a cloud archive.
  const flag = pursuit === null ? { ...FLAG, greyscale: true, opacity: NO_FLAG_OPACITY } : FLAG;
  const color = isFilled ? palette.ink : palette.inkSoft;
  // A slot with only a cloud archive counts as filled, so it gets the card and the dark title in
  // spite of its grey flag.
  const background = isFilled ? 'card' : wash(palette.gold, 0.09, 14);
  row(parent, { name, padding: { x: 26 }, gap: 18, background }, [
    slot => picture(slot, getSectFlagPath(pursuit), flag),
    grow(slot =>
      column(slot, { height: 0, gap: 8, align: 'start' }, [
        slot => text(slot, title, { name: 'SlotTitle', style: 'heading', color }),
        slot =>
          text(slot, description, { name: 'SlotDesc', style: 'detail', color: palette.inkSoft, wrap: true }),
      ]),
    ),
    fixed(CONTROLS_WIDTH, slot => controls(slot, view, isBusy, actions)),
  ]);
}
