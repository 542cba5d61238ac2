/*
 * Paints one picture from back to front: a beam of light, a glow, a solid hall, and clouds that
 * cover the hall's foot. The exported table maps the picture's name to its painter.
 */
import type { Draw } from '../families';
import { cloudSea } from '../ink/clouds';
import { smooth } from '../ink/noise';
import { eachPixel, glow, lightColumn } from '../ink/texture';
import { raiseHall } from '../solid/hall';
import { stand } from '../solid/paintSolid';

/** The hall of the ascended sect on a beam of light. */
const risen: Draw = (ctx, { width }) => {
  const m = width / 2;
  lightColumn(ctx, m, width - 34, 96, [255, 232, 166], 0.75);
  glow(ctx, m, 120, 118, [255, 226, 150], 0.7);
  stand(ctx, { x: m, y: 164, size: 214, turn: 0.3, shadow: 0, line: 1.4 }, solid =>
    raiseHall(solid, {
      width: 58,
      depth: 32,
      height: 15,
      storeys: 2,
      columns: 6,
      terrace: 7,
      roof: [78, 122, 110],
    }),
  );
  // Clouds under the hall.
  const clouds = cloudSea(
    width,
    [178, width],
    74,
    { light: [255, 253, 244], shade: [206, 216, 212], line: [140, 150, 146] },
    'risen',
  );
  const sea = eachPixel(width, width, (x, y, out) => {
    clouds(x, y, out);
    const away = Math.hypot((x - m) / 112, (y - 206) / 36);
    // Fades the clouds out in an ellipse around (m, 206): opaque up to 0.62 of its radii, 112 by
    // 36, and gone at its edge.
    out[3] = 255 * smooth(1, 0.62, away);
  });
  ctx.drawImage(sea, 0, 0);
};

export const places: Record<string, Draw> = {
  sect_upgrade_3: risen,
};
