import { AssetMissingError, type AssetReader } from '../assets/AssetReader';
import type { PictureSource } from '../assets/Frame';
import type { Sound } from '../assets/Sound';

/** Enough for strings and flutes, and uses a quarter less memory than 44.1 kHz. */
const SAMPLE_RATE = 32_000;

/** Area in pixels. Pictures up to this size are loaded in large numbers during scrolling and animation. */
const SMALL_PICTURE = 300 * 300;

async function fetchFile(url: string): Promise<Response> {
  const response = await fetch(url);
  if (response.status === 404) throw new AssetMissingError(url);
  if (!response.ok) throw new Error(`${url}: ${response.status}`);
  return response;
}

async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.decoding = 'async';
  image.src = url;
  try {
    await image.decode();
  } catch {
    throw new Error(`${url} is no picture or did not come through`);
  }
  return image;
}

async function loadBitmap(url: string): Promise<ImageBitmap> {
  const file = await (await fetchFile(url)).blob();
  return createImageBitmap(file, { premultiplyAlpha: 'premultiply' });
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

  /**
   * Small pictures are decoded up front, so the frame that first shows them doesn't stall. For large ones the browser
   * may discard the decoded pixels; otherwise memory would fill up with every picture ever shown.
   */
  async readPicture(
    url: string,
    width: number,
    height: number,
    keepsPixels: boolean,
  ): Promise<PictureSource> {
    const image = await (keepsPixels || width * height <= SMALL_PICTURE ? loadBitmap(url) : loadImage(url));
    return { url, width: image.width, height: image.height, image, isValid: true };
  }

  async readSound(url: string): Promise<Sound> {
    const bytes = await (await fetchFile(url)).arrayBuffer();
    this.decoder ??= new OfflineAudioContext(2, 1, SAMPLE_RATE);
    const samples = await this.decoder.decodeAudioData(bytes);
    return { path: url, duration: samples.duration, samples };
  }

  async readFont(url: string, family: string): Promise<FontFace> {
    const font = new FontFace(family, `url("${url}")`);
    // Add it before loading, so that `document.fonts` fires its event when the font arrives.
    document.fonts.add(font);
    try {
      return await font.load();
    } catch (error) {
      document.fonts.delete(font);
      throw error;
    }
  }
}
