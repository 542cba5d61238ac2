import { LAUNCH_STAGE, stageOf } from './needs';
import type { Picture } from './pictures';

const SIDE = 2048;
/** Pixels between members, so that neighbours don't bleed into each other when scaled down. */
const PADDING = 8;
/** Larger pictures gain nothing from a shared texture. */
const MAX_MEMBER_SIZE = 200;

export interface AtlasPlan {
  /** Starts with the bundle name. */
  name: string;
  width: number;
  height: number;
  members: { picture: Picture; x: number; y: number }[];
}

export function belongsInAtlas({ width, height }: Pick<Picture, 'width' | 'height'>): boolean {
  return width > 0 && width <= MAX_MEMBER_SIZE && height <= MAX_MEMBER_SIZE;
}

/** Pictures that are seen together share textures: all icons, all effects, all beasts, and the plates and bars. */
function groupOf({ bundle, family }: Picture): string {
  const kind = family.split('-')[0]!;
  return `${bundle}/atlases/${['icon', 'fx', 'portrait'].includes(kind) ? kind : 'ui'}`;
}

/** Places every small picture in an atlas. The plan depends only on the list, not on what has been drawn. */
export function planAtlases(pictures: readonly Picture[]): AtlasPlan[] {
  const groups = new Map<string, Picture[]>();
  for (const picture of pictures.filter(belongsInAtlas)) {
    // The menu must not fetch a whole atlas for one icon.
    if (stageOf(picture) === LAUNCH_STAGE) continue;
    const group = groupOf(picture);
    groups.set(group, [...(groups.get(group) ?? []), picture]);
  }
  return [...groups].flatMap(([group, members]) => pack(group, members));
}

/** Packs in rows, tallest first, and starts another atlas when one is full. */
function pack(group: string, pictures: Picture[]): AtlasPlan[] {
  const sorted = pictures.sort((a, b) => b.height - a.height || (a.path < b.path ? -1 : 1));
  const plans: AtlasPlan[] = [];
  let plan: AtlasPlan | undefined;
  let x = PADDING;
  let y = PADDING;
  let rowHeight = 0;
  for (const picture of sorted) {
    const { width, height } = picture;
    if (plan && x + width + PADDING > SIDE) {
      x = PADDING;
      y += rowHeight + PADDING;
      rowHeight = 0;
    }
    if (!plan || y + height + PADDING > SIDE) {
      plan = { name: `${group}${plans.length || ''}`, width: 0, height: 0, members: [] };
      plans.push(plan);
      x = y = PADDING;
      rowHeight = 0;
    }
    plan.members.push({ picture, x, y });
    x += width + PADDING;
    rowHeight = Math.max(rowHeight, height);
    plan.width = Math.max(plan.width, x);
    plan.height = Math.max(plan.height, y + rowHeight + PADDING);
  }
  return plans;
}
