import { Assets, type Frame } from '../engine';
import { SceneTextureScope } from './SceneTextureScope';

/** The two plaques behind short texts, loaded once; after a failure the next one who asks tries again. */
export class UiPlaqueSpriteFrameCache {
  static loadToast(): Promise<Frame | null> {
    return UiPlaqueSpriteFrameCache.load('textures/common/toast_plaque');
  }

  static loadForceName(): Promise<Frame | null> {
    return UiPlaqueSpriteFrameCache.load('textures/common/force_name_plaque');
  }

  private static async load(path: string): Promise<Frame | null> {
    const frame = await Assets.loadFrame(path);
    SceneTextureScope.retainGlobal(frame);
    return frame;
  }
}
