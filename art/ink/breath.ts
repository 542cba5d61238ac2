import { createCanvas } from '@napi-rs/canvas';
import type { Point } from './brush';
import { blob, contour, type Form, fadeOut, line, type Pen, paint, strip, upon } from './gongbi';
import { smooth } from './noise';
import { css, mix, type Rgb } from './palette';

// Stylised fire, clouds and glow for magical items, drawn as closed forms with a fine outline.

/** Paints `draw` with a glow of `colour` around its outline. */
export function shining(pen: Pen, colour: Rgb, draw: (pen: Pen) => void, reach = 6): void {
  const { width, height } = pen.canvas;
  const own = createCanvas(width, height).getContext('2d');
  const place = pen.getTransform();
  own.setTransform(place);
  own.lineCap = own.lineJoin = 'round';
  draw(own);
  pen.save();
  pen.resetTransform();
  pen.shadowColor = css(colour, 0.75);
  pen.shadowBlur = reach * Math.hypot(place.a, place.b);
  pen.drawImage(own.canvas, 0, 0);
  pen.restore();
}

export interface FireStyle {
  root?: Rgb;
  body?: Rgb;
  tip?: Rgb;
  edge?: Rgb;
}

/** Flames that rise from (x, y), the longest in the middle, all leaning to one side. */
export function fire(pen: Pen, x: number, y: number, size: number, style: FireStyle = {}): void {
  const { root = [255, 232, 150], body = [244, 150, 52], tip = [206, 52, 32], edge = [128, 30, 20] } = style;
  const tongue = (dx: number, height: number, width: number, lean: number): Form => {
    const way: Point[] = [
      [x + dx * size, y],
      [x + (dx - lean * 0.4) * size, y - height * 0.36 * size],
      [x + (dx + lean * 0.5) * size, y - height * 0.7 * size],
      [x + (dx + lean * 0.1) * size, y - height * size],
    ];
    return strip(
      way,
      u => width * size * Math.sin(Math.PI * Math.min(1, 0.04 + u * 0.96)) ** 0.7 * (1 - u * 0.5),
    );
  };
  const tongues = [tongue(-0.24, 0.62, 0.12, -0.22), tongue(0.25, 0.7, 0.12, 0.26), tongue(0, 1, 0.19, 0.2)];
  for (const form of tongues) contour(pen, form, 2, { color: edge, alpha: 1 });
  for (const form of tongues)
    paint(
      pen,
      form,
      (u, v) => {
        const heat = u + 0.4 * v * v;
        return heat < 0.5 ? mix(root, body, smooth(0.1, 0.5, heat)) : mix(body, tip, smooth(0.5, 1, heat));
      },
      0.4,
    );
}

export interface CloudStyle {
  colour?: Rgb;
  /** Colour of the shading under each lobe. */
  shade?: Rgb;
  edge?: Rgb;
  line?: number;
}

/** An auspicious cloud: a row of coiled lobes on a flat base, centred on (x, y). */
export function cloud(pen: Pen, x: number, y: number, width: number, style: CloudStyle = {}): void {
  const {
    colour = [250, 250, 244],
    shade = [176, 204, 214],
    edge = [92, 116, 130],
    line: outline = 1.7,
  } = style;
  const s = width / 100;
  // Centre, radius and coil direction of each lobe; the middle one is in front.
  const lobes = [
    [-36, 3, 9, -1],
    [38, 4, 8, 1],
    [-20, -4, 13, -1],
    [22, -3, 12, 1],
    [1, -8, 16, 1],
  ];
  const tail = blob(
    (
      [
        [-56, 9],
        [-34, 3],
        [0, 0],
        [36, 3],
        [58, 8],
        [34, 12],
        [0, 13],
        [-30, 13],
      ] as Point[]
    ).map(([px, py]): Point => [x + px * s, y + py * s]),
  );
  const rounds = lobes.map(([px, py, r]) =>
    blob(
      Array.from({ length: 10 }, (_, i): Point => {
        const a = (i / 10) * Math.PI * 2;
        return [x + (px + Math.cos(a) * r) * s, y + (py + Math.sin(a) * r * 0.86) * s];
      }),
    ),
  );
  for (const form of [tail, ...rounds]) contour(pen, form, outline, { color: edge, alpha: 1 });
  for (const [i, form] of [tail, ...rounds].entries()) {
    paint(pen, form, (_, v, _px, py) => {
      const low = smooth(-8 * s, 12 * s, py - y - (lobes[i - 1]?.[1] ?? 0) * s);
      return mix(colour, shade, 0.75 * low * smooth(0.2, 1, v));
    });
  }
  lobes.forEach(([px, py, r, turn], i) => {
    const coil = Array.from({ length: 15 }, (_, k): Point => {
      const a = turn > 0 ? Math.PI - k * -0.44 : k * -0.44;
      const reach = r * (0.98 - k * 0.058);
      return [x + (px + Math.cos(a) * reach) * s, y + (py + Math.sin(a) * reach * 0.86) * s];
    });
    upon(pen, rounds[i].outline, () => line(pen, coil, outline * 0.6, { color: edge, press: fadeOut }));
  });
}
