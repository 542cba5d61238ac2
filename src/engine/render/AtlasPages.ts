import { Texture } from 'pixi.js';
import { AtlasPage, type Place } from './AtlasPage';

interface Entry {
  readonly page: AtlasPage;
  readonly texture: Texture;
}

export const ATLAS_PAGE_SIZE = 1024;
/** Only the newest pages are searched for room; the gaps in older ones aren't worth it. */
const PAGES_WITH_ROOM = 2;

/** A set of atlas pages that grows on demand, up to a limit. */
export class AtlasPages {
  private entries: Entry[] = [];

  constructor(private readonly mostPages: number) {}

  /** When true, the owner should clear the atlas and redraw what is still visible. */
  get isFull(): boolean {
    return this.entries.length > this.mostPages;
  }

  place(width: number, height: number): Entry & Place {
    for (const entry of this.entries.slice(-PAGES_WITH_ROOM).reverse()) {
      const place = entry.page.place(width, height);
      if (place) return { ...entry, ...place };
    }
    const page = new AtlasPage(ATLAS_PAGE_SIZE);
    const entry = { page, texture: new Texture({ source: page.source }) };
    this.entries.push(entry);
    return { ...entry, ...page.place(width, height)! };
  }

  flush(): void {
    for (const { page } of this.entries) page.flush();
  }

  clear(): void {
    for (const { page, texture } of this.entries) {
      texture.destroy();
      page.destroy();
    }
    this.entries = [];
  }
}
