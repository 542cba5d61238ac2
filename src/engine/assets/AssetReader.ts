import type { PictureSource } from './Frame';
import type { Sound } from './Sound';

/** How files come into the program: over the network in a browser, from the disk under Node. */
export interface AssetReader {
  readJson(url: string): Promise<unknown>;
  /** Width and height are those of the manifest; a reader that decodes the file may know better. */
  readPicture(url: string, width: number, height: number): Promise<PictureSource>;
  readSound(url: string): Promise<Sound>;
  readFont(url: string, family: string): Promise<FontFace>;
}

/** A file that is not there: asking again is of no use. */
export class AssetMissingError extends Error {}
