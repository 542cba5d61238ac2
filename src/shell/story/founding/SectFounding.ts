import { GameSaveService } from '../../../core/save/GameSaveService';
import { StartSetupData, type StartSetupRecord } from '../../../core/save/StartSetupData';
import { WORLD_SCENE } from '../../../hud/PeakTable';
import { listForces } from '../../../world/forces/ForceCatalog';
import { TransitionManager } from '../../transition/TransitionManager';

const SAVE_FAILED = '开局存档未能完成保存，请重试。若仍失败，请检查存储空间并反馈问题。';
const SCENE_FAILED = '宗门已经立好，存档也写下了，只是还没能走进世界。\n请再试一次。';

/** The progress text while the rosters of the other forces are generated. */
function describeProgress(share: number): string {
  const all = listForces().length;
  const count = Math.floor(share * all);
  const rumour = count < all ? `已有 ${count} 家在打听你是谁。` : '都在打听你是谁。';
  return `碑上的字还没干。\n远近一百二十家，${rumour}`;
}

/** Saves the new game and enters it. The game is saved only once; a retry repeats only the scene change. */
export class SectFounding {
  private isWritten = false;

  /** Once true, the founding choices are fixed. */
  get isFounded(): boolean {
    return this.isWritten;
  }

  /** Resolves with the reason for a failure, if any; `tell` receives progress texts. */
  async enterWorld(record: StartSetupRecord, tell: (news: string) => void): Promise<string | null> {
    tell(describeProgress(this.isWritten ? 1 : 0));
    try {
      if (!this.isWritten) await this.writeGame(record, share => tell(describeProgress(share)));
      tell(describeProgress(1));
    } catch (error) {
      console.error('[StartSetupController] 写入开局存档失败，已阻止进入世界地图。', error);
      return GameSaveService.getLoadErrorMessage(error, SAVE_FAILED);
    }
    try {
      if (await TransitionManager.closeThenLoadScene(WORLD_SCENE)) return null;
      console.error('[StartSetupController] 切换到世界地图失败。');
    } catch (error) {
      console.error('[StartSetupController] 切换到世界地图失败。', error);
    }
    return SCENE_FAILED;
  }

  private async writeGame(record: StartSetupRecord, onProgress: (share: number) => void): Promise<void> {
    const slotId = StartSetupData.pendingSaveSlotId ?? undefined;
    await GameSaveService.createNewSaveFromStartSetup(record, slotId, onProgress);
    this.isWritten = true;
    StartSetupData.result = record;
    StartSetupData.pendingSaveSlotId = null;
  }
}
