import { AssetMissingError, type AssetReader } from './AssetReader';

/** Reads assets from disk. Pictures, sounds and fonts are stubs with only a name and a size. */
export class NodeAssetReader implements AssetReader {
  /** The folders that make up the page's root, searched in order: checked-in files, then build output. */
  constructor(private readonly folders: readonly string[] = ['.', 'build']) {}

  async readJson(url: string): Promise<unknown> {
    // A bundler must not see the import: the browser has its own reader.
    const { readFile } = process.getBuiltinModule('node:fs/promises');
    for (const folder of this.folders) {
      try {
        return JSON.parse(await readFile(`${folder}/${url}`, 'utf8'));
      } catch (error) {
        if ((error as { code?: string }).code !== 'ENOENT') throw error;
      }
    }
    throw new AssetMissingError(url);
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
