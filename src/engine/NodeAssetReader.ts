import { AssetMissingError, type AssetReader } from './AssetReader';

/** Reads built assets from the disk; pictures, sounds and fonts are there by name and size only. */
export class NodeAssetReader implements AssetReader {
  /** The folder that a browser sees as the page's own. */
  constructor(private readonly folder = 'build') {}

  async readJson(url: string): Promise<unknown> {
    // A bundler must not see the import: the browser has its own reader.
    const { readFile } = process.getBuiltinModule('node:fs/promises');
    try {
      return JSON.parse(await readFile(`${this.folder}/${url}`, 'utf8'));
    } catch (error) {
      if ((error as { code?: string }).code === 'ENOENT') throw new AssetMissingError(url);
      throw error;
    }
  }

  async readPicture(url: string, width: number, height: number) {
    return { url, width, height, image: null, isValid: true };
  }

  async readSound(url: string) {
    return { path: url, duration: 0, samples: null };
  }

  async readFont(_url: string, family: string) {
    return { family } as FontFace;
  }
}
