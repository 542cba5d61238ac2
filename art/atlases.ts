import type { Picture } from './pictures';

const SIDE = 2048;
/** Seen from afar, a picture mixes with what lies within so many pixels of it. */
const AIR = 8;
/** Larger pictures gain nothing from a shared texture. */
const LARGEST_MEMBER = 200;

export interface AtlasPlan {
  /** Begins with the bundle. */
  name: string;
  width: number;
  height: number;
  members: { picture: Picture; x: number; y: number }[];
}

export function belongsInAtlas({ width, height }: Pick<Picture, 'width' | 'height'>): boolean {
  return width > 0 && width <= LARGEST_MEMBER && height <= LARGEST_MEMBER;
}

/** Pictures that are seen together share textures: all icons, all effects, all thumbnails, and the plates and bars. */
function groupOf({ bundle, family }: Picture): string {
  const kind = family.split('-')[0]!;
  return `${bundle}/atlases/${['icon', 'fx', 'thumb', 'portrait'].includes(kind) ? kind : 'ui'}`;
}

/** Where every small picture lies: the same list always gives the same plan, whatever has been drawn. */
export function planAtlases(pictures: readonly Picture[]): AtlasPlan[] {
  const groups = new Map<string, Picture[]>();
  for (const picture of pictures.filter(belongsInAtlas)) {
    const group = groupOf(picture);
    groups.set(group, [...(groups.get(group) ?? []), picture]);
  }
  return [...groups].flatMap(([group, members]) => pack(group, members));
}

/** In rows, highest first; opens another atlas when one is full. */
function pack(group: string, pictures: Picture[]): AtlasPlan[] {
  const sorted = pictures.sort((a, b) => b.height - a.height || (a.path < b.path ? -1 : 1));
  const plans: AtlasPlan[] = [];
  let plan: AtlasPlan | undefined;
  let x = AIR;
  let y = AIR;
  let rowHeight = 0;
  for (const picture of sorted) {
    const { width, height } = picture;
    if (plan && x + width + AIR > SIDE) {
      x = AIR;
      y += rowHeight + AIR;
      rowHeight = 0;
    }
    if (!plan || y + height + AIR > SIDE) {
      plan = { name: `${group}${plans.length || ''}`, width: 0, height: 0, members: [] };
      plans.push(plan);
      x = y = AIR;
      rowHeight = 0;
    }
    plan.members.push({ picture, x, y });
    x += width + AIR;
    rowHeight = Math.max(rowHeight, height);
    plan.width = Math.max(plan.width, x);
    plan.height = Math.max(plan.height, y + rowHeight + AIR);
  }
  return plans;
}
