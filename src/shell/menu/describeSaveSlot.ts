import { DEFAULT_SECT_NAME } from '../../core/save/StartSetupData';
import type { SaveSlotEntry } from '../../core/save/slots/listSlots';
import type { CloudArchiveEntry } from '../services/cloud/CloudArchive';
import { TapTapCloudSaveService } from '../services/cloud/TapTapCloudSaveService';
import { formatSaveTime } from './formatSaveTime';

/** The menu's view of the player's cloud archives. */
export interface CloudState {
  isSupported: boolean;
  /** True while the archives are being listed. */
  isLoading: boolean;
  /** The last listing has succeeded. */
  isLoaded: boolean;
  archives: ReadonlyMap<string, CloudArchiveEntry>;
}

/** The texts and available actions of one row of the slot panel. */
export interface SaveSlotView {
  title: string;
  description: string;
  /** Decides the flag. Null without a readable local save. */
  pursuit: string | null;
  isFilled: boolean;
  hasLocal: boolean;
  canUpload: boolean;
  /** Whether the cloud archive can be downloaded and deleted. */
  canUseArchive: boolean;
}

export function getCloudSectName(archive: CloudArchiveEntry | undefined): string {
  const name = archive?.metadata.sectName;
  return typeof name === 'string' ? name.trim() : '';
}

function describeCloud(cloud: CloudState, archive: CloudArchiveEntry | undefined): string {
  if (!cloud.isSupported) return '仅安卓可用';
  if (cloud.isLoading) return '读取中…';
  if (!archive) return cloud.isLoaded ? '无' : '未读取';
  const time = TapTapCloudSaveService.getArchiveUpdatedAt(archive);
  return time > 0 ? formatSaveTime(time) : '有备份';
}

export function describeSaveSlot(
  { slotNumber, slotId, save, error }: SaveSlotEntry,
  cloud: CloudState,
): SaveSlotView {
  const archive = cloud.archives.get(slotId);
  const isUnreadable = error !== undefined;
  const localName = save && (save.setup.sectName || DEFAULT_SECT_NAME);
  const name = localName ?? (isUnreadable ? '读取失败' : getCloudSectName(archive) || '空存档位');
  const local = save ? formatSaveTime(save.updatedAt) : isUnreadable ? '读取失败，可重试' : '无';
  const isCloudReady = cloud.isSupported && cloud.isLoaded && !cloud.isLoading;
  return {
    title: `${slotNumber}. ${name}`,
    description: `本地：${local}\n云端：${describeCloud(cloud, archive)}`,
    pursuit: save?.setup.pursuit ?? null,
    isFilled: save !== null || isUnreadable || archive !== undefined,
    hasLocal: save !== null || isUnreadable,
    canUpload: isCloudReady && save !== null,
    canUseArchive: isCloudReady && archive !== undefined,
  };
}
