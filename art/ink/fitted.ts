import { type Canvas, createCanvas } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { type Pen, plate } from './gongbi';

const ROOM = 1.4;

/** Left, top, width and height of the painted object, ignoring its glow. */
function bodyOf(canvas: Canvas): [number, number, number, number] {
  const { width, height } = canvas;
  const { data } = canvas.getContext('2d').getImageData(0, 0, width, height);
  let [left, top, right, bottom] = [width, height, 0, 0];
  for (let y = 0, i = 3; y < height; y++) {
    for (let x = 0; x < width; x++, i += 4) {
      if (data[i] < 200) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  return [left, top, right - left + 1, bottom - top + 1];
}

/** Centres the object and scales it to `fill` of the longer side, wherever `draw` put it. */
export const fitted =
  (draw: (pen: Pen) => void, fill = 0.92): Draw =>
  (ctx, { width }) => {
    const size = Math.round(width * 2 * ROOM);
    const own = createCanvas(size, size).getContext('2d');
    own.translate(size / 2, size / 2);
    own.scale((width * 2) / 100, (width * 2) / 100);
    own.lineCap = own.lineJoin = 'round';
    draw(own);
    const [x, y, w, h] = bodyOf(own.canvas);
    const scale = (100 * fill) / Math.max(w, h);
    plate(
      ctx,
      width,
      pen =>
        pen.drawImage(own.canvas, -(x + w / 2) * scale, -(y + h / 2) * scale, size * scale, size * scale),
      1,
    );
  };
