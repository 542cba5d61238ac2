import type { Draw } from '../families';
import { css, gold, goldLight } from '../ink/palette';
import { jadePlate, paperPlate, plate } from '../ink/plate';

const stages: Draw = (ctx, { width, height }) => {
  plate(ctx, { x: 0, y: 0, width, height }, { ...paperPlate, corner: 9, rimWidth: 2, lineGap: 3 });
  for (const x of [width / 3, (width * 2) / 3]) {
    ctx.strokeStyle = css(gold);
    ctx.lineWidth = 3;
    ctx.lineJoin = 'round';
    for (const shift of [-6, 4]) {
      ctx.beginPath();
      ctx.moveTo(x + shift - 4, height / 2 - 13);
      ctx.lineTo(x + shift + 6, height / 2);
      ctx.lineTo(x + shift - 4, height / 2 + 13);
      ctx.stroke();
    }
  }
};

export const draw: Record<string, Draw> = {
  kunlun_progress_base_v2: stages,
  kunlun_progress_highlight_v2: (ctx, { width, height }) =>
    plate(
      ctx,
      { x: 0, y: 0, width, height },
      { ...jadePlate, fill: [36, 74, 64], line: goldLight, corner: 9, rimWidth: 2, lineGap: 3 },
    ),
};
