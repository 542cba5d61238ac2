import type { Draw } from '../families';
import { fitted } from '../ink/fitted';
import { weapons } from '../ink/weapons';

/** Every weapon points from the lower left to the upper right. */
export const draw: Record<string, Draw> = Object.fromEntries(
  Object.entries(weapons).map(([name, weapon]) => [
    `weapon_${name}`,
    fitted(pen => {
      pen.rotate(Math.PI / 4);
      weapon(pen);
    }, 0.95),
  ]),
);
