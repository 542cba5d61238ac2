import { GameNode } from '../../engine';
import { button, palette, plate, text } from '../../ui';
import type { SaveSlotView } from './describeSaveSlot';

export interface SaveSlotActions {
  upload(): void;
  download(): void;
  load(): void;
  deleteLocal(): void;
  deleteArchive(): void;
}

export interface SaveSlotRow {
  show(view: SaveSlotView, isBusy: boolean): void;
}

const WIDTH = 760;
const HEIGHT = 140;
const EMPTY_TINT = 0xc6baa8;

/** One row of the slot panel: the local save, the cloud archive and their actions. */
export function saveSlotRow(
  parent: GameNode,
  name: string,
  y: number,
  actions: SaveSlotActions,
): SaveSlotRow {
  const node = parent.addChild(new GameNode(name)).setPosition(0, y).setSize(WIDTH, HEIGHT);
  const ground = plate(node, 'section', WIDTH, HEIGHT);
  const words = { x: -350, width: 240, align: 'left', bold: true } as const;
  const title = text(node, '', { ...words, name: 'SlotTitle', y: 34, height: 52, style: 'body' });
  const description = text(node, '', {
    ...words,
    name: 'SlotDesc',
    y: -27,
    height: 62,
    style: 'caption',
    lineHeight: 28,
    wrap: true,
    color: palette.inkSoft,
  });
  const small = { width: 104, height: 58, size: 27, kind: 'plaque' } as const;
  const smaller = { ...small, height: 52, x: 295 };
  const upload = button(node, '上传', actions.upload, { ...small, x: -50, name: 'UploadCloudSaveButton' });
  const download = button(node, '下载', actions.download, {
    ...small,
    x: 65,
    name: 'DownloadCloudSaveButton',
  });
  const load = button(node, '载入', actions.load, { ...small, x: 180, name: 'LoadSlotButton' });
  const deleteLocal = button(node, '删本地', actions.deleteLocal, {
    ...smaller,
    y: 32,
    name: 'DeleteSlotButton',
  });
  const deleteArchive = button(node, '删云端', actions.deleteArchive, {
    ...smaller,
    y: -32,
    name: 'DeleteCloudSaveButton',
  });
  return {
    show(view, isBusy) {
      title.text = view.title;
      description.text = view.description;
      ground.tint = view.isFilled ? palette.white : EMPTY_TINT;
      upload.setEnabled(view.canUpload && !isBusy);
      download.setEnabled(view.canUseArchive && !isBusy);
      deleteArchive.setEnabled(view.canUseArchive && !isBusy);
      load.setEnabled(view.hasLocal && !isBusy);
      deleteLocal.setEnabled(view.hasLocal && !isBusy);
    },
  };
}
