import type { PictureSource } from './Frame';
import type { Sound } from './Sound';

/** Reads asset files: over the network in a browser, from disk under Node. */
export interface AssetReader {
  readJson(url: string): Promise<unknown>;
  /** Width and height come from the manifest; a reader that decodes the file may return the actual size. */
  readPicture(url: string, width: number, height: number, keepsPixels: boolean): Promise<PictureSource>;
  readSound(url: string): Promise<Sound>;
  readFont(url: string, family: string): Promise<FontFace>;
}

/** The file does not exist, so the load is not retried. */
export class AssetMissingError extends Error {}
