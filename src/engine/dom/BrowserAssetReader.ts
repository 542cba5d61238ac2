import { AssetMissingError, type AssetReader } from '../AssetReader';
import type { PictureSource } from '../Frame';
import type { Sound } from '../Sound';

/** Enough for strings and flutes, and a quarter less memory than a compact disc's. */
const SAMPLE_RATE = 32_000;

async function fetchFile(url: string): Promise<Response> {
  const response = await fetch(url);
  if (response.status === 404) throw new AssetMissingError(url);
  if (!response.ok) throw new Error(`${url}: ${response.status}`);
  return response;
}

/** Reads built assets from the folder that the page came from. */
export class BrowserAssetReader implements AssetReader {
  private decoder: OfflineAudioContext | null = null;

  async readJson(url: string): Promise<unknown> {
    const response = await fetchFile(url);
    // Some servers answer a missing file with their start page.
    if (response.headers.get('content-type')?.includes('text/html')) throw new AssetMissingError(url);
    return response.json();
  }

  async readPicture(url: string): Promise<PictureSource> {
    const image = new Image();
    image.decoding = 'async';
    image.src = url;
    try {
      await image.decode();
    } catch {
      throw new Error(`${url} is no picture or did not come through`);
    }
    return { url, width: image.naturalWidth, height: image.naturalHeight, image, isValid: true };
  }

  async readSound(url: string): Promise<Sound> {
    const bytes = await (await fetchFile(url)).arrayBuffer();
    this.decoder ??= new OfflineAudioContext(2, 1, SAMPLE_RATE);
    const samples = await this.decoder.decodeAudioData(bytes);
    return { path: url, duration: samples.duration, samples };
  }

  async readFont(url: string, family: string): Promise<FontFace> {
    const font = new FontFace(family, `url("${url}")`);
    // Added first, so that the page tells everybody when it has arrived.
    document.fonts.add(font);
    try {
      return await font.load();
    } catch (error) {
      document.fonts.delete(font);
      throw error;
    }
  }
}
