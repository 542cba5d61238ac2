import { Texture } from 'pixi.js';
import { AtlasPage, type Place } from './AtlasPage';

interface Entry {
  readonly page: AtlasPage;
  readonly texture: Texture;
}

export const ATLAS_PAGE_SIZE = 1024;
/** Older pages are full but for gaps that aren't worth the search. */
const PAGES_WITH_ROOM = 2;

/** As many atlas pages as are needed, and not many more. */
export class AtlasPages {
  private entries: Entry[] = [];

  constructor(private readonly mostPages: number) {}

  /** Time to start again empty; who drew here draws anew what is still seen. */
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
