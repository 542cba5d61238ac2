import type { Draw } from '../families';
import { css, gold, goldLight, mix } from '../ink/palette';
import { jadePlate, paperPlate, plate } from '../ink/plate';

/** A flat colour, because the game stretches and rotates it freely. */
const divider: Draw = (ctx, { width, height }) => {
  ctx.fillStyle = 'rgb(205,176,130)';
  ctx.fillRect(0, 0, width, height);
};

const track: Draw = (ctx, { width, height }) => {
  ctx.beginPath();
  ctx.roundRect(0, 0, width, height, 5);
  ctx.fillStyle = css([84, 68, 54]);
  ctx.fill();
  ctx.beginPath();
  ctx.roundRect(1.5, 1.5, width - 3, height - 3, 4);
  ctx.fillStyle = css([196, 180, 150]);
  ctx.fill();
  ctx.fillStyle = css([160, 142, 112]);
  ctx.fillRect(3, 1.5, width - 6, 2.5);
};

const fill: Draw = (ctx, { width, height }) => {
  ctx.beginPath();
  ctx.roundRect(1, 1, width - 2, height - 2, 4);
  ctx.clip();
  for (let y = 0; y < height; y++) {
    ctx.fillStyle = css(mix([88, 152, 122], [196, 164, 92], (y / height) ** 1.3));
    ctx.fillRect(0, y, width, 1);
  }
  ctx.fillStyle = css([214, 232, 200], 0.65);
  ctx.fillRect(0, 2, width, 2);
};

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
  member_header_divider: divider,
  member_progress_fill: fill,
  member_progress_track: track,
};
