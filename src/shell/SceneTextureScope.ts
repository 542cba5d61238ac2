/*
 * Retains each valid picture's source through `Assets` once for the whole run. Lists may be nested
 * and hold gaps: null and undefined are skipped.
 */
import { Assets, type Frame } from '../engine';

type Pictures = Frame | null | undefined | readonly Pictures[];

/** Pictures that stay loaded for the whole run, whatever scene comes and goes. */
export class SceneTextureScope {
  private static readonly globalAssets = new Set<Frame['source']>();

  static retainGlobal(pictures: Pictures): void {
    if (!pictures) return;
    if (isList(pictures)) {
      for (const each of pictures) SceneTextureScope.retainGlobal(each);
      return;
    }
    // Frames that share a source count as one, so a second frame from it adds no retain.
    if (!pictures.isValid || SceneTextureScope.globalAssets.has(pictures.source)) return;
    SceneTextureScope.globalAssets.add(pictures.source);
    Assets.retain(pictures);
  }
}

function isList(pictures: NonNullable<Pictures>): pictures is readonly Pictures[] {
  return Array.isArray(pictures);
}
