import type { Picture } from './pictures';

const SIDE = 2048;
const AIR = 2;
/** Larger pictures gain nothing from a shared texture. */
const LARGEST_MEMBER = 200;

export interface AtlasPlan {
  name: string;
  width: number;
  height: number;
  members: { path: string; file: string; x: number; y: number; w: number; h: number }[];
}

export function belongsInAtlas({ width, height }: Picture): boolean {
  return width > 0 && width <= LARGEST_MEMBER && height <= LARGEST_MEMBER;
}

/** Pictures that are seen together share textures: all icons, all effects, all thumbnails, and the plates and bars. */
export function atlasGroup({ bundle, family }: Picture): string {
  const kind = family.split('-')[0];
  return `${bundle}/atlases/${['icon', 'fx', 'thumb', 'portrait'].includes(kind) ? kind : 'ui'}`;
}

/** Packs in rows, highest first; opens another atlas when one is full. */
export function planAtlases(group: string, members: { picture: Picture; file: string }[]): AtlasPlan[] {
  const sorted = [...members].sort(
    (a, b) => b.picture.height - a.picture.height || (a.picture.path < b.picture.path ? -1 : 1),
  );
  const plans: AtlasPlan[] = [];
  let plan: AtlasPlan | undefined;
  let x = 0;
  let y = 0;
  let rowHeight = 0;
  for (const { picture, file } of sorted) {
    const w = picture.width;
    const h = picture.height;
    if (plan && x + w + 2 * AIR > SIDE) {
      x = 0;
      y += rowHeight;
      rowHeight = 0;
    }
    if (!plan || y + h + 2 * AIR > SIDE) {
      plan = { name: `${group}${plans.length || ''}`, width: 0, height: 0, members: [] };
      plans.push(plan);
      x = y = rowHeight = 0;
    }
    plan.members.push({ path: picture.path, file, x: x + AIR, y: y + AIR, w, h });
    x += w + 2 * AIR;
    rowHeight = Math.max(rowHeight, h + 2 * AIR);
    plan.width = Math.max(plan.width, x);
    plan.height = Math.max(plan.height, y + rowHeight);
  }
  return plans;
}
