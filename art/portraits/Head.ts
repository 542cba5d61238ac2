/*
 * Models a head as a surface that can be measured at any height and angle, then projects and
 * paints it in a given pose. The constructor tabulates the silhouette; `slice` turns it into a
 * skull, `relief` adds the features, and `view` applies the pose. `paintSkin` samples that surface
 * as a grid, lights it and fills its triangles through a depth buffer. Lines drawn with `at` and
 * `line` use the same surface, so they sit on the painted skin.
 */
import { createCanvas } from '@napi-rs/canvas';
import { clamp, curve, hill, lerp, type Pen, type Point, type Rgb, smooth, trace } from './brush';
import type { Features, Pose } from './Person';

export type Vector = readonly [number, number, number];

/**
 * Points from the face towards the light: left, up (y grows downwards) and towards the viewer.
 */
const LIGHT: Vector = unit([-0.58, -0.5, 0.64]);

export function unit([x, y, z]: Vector): Vector {
  // A zero vector stays zero instead of becoming NaN.
  const length = Math.hypot(x, y, z) || 1;
  return [x / length, y / length, z / length];
}

/** Returns the skin colour at a point, given its front-view position and its lighting. */
export type SkinTone = (x: number, y: number, light: number, edge: number) => Rgb;

/**
 * A head as a 3D surface: slices of the skull, displaced for nose, eye sockets, cheekbones and lips. In front view the
 * centre is (0, 0), the crown is at y -80, the chin at 80 and the nose points to +z.
 */
export class Head {
  private readonly halfWidths: Float64Array;

  constructor(
    readonly features: Features,
    readonly pose: Pose,
    /** Height of the eyes below the middle of the head. */
    readonly eyeY: number,
  ) {
    const f = features;
    // Control points are half width and height, from crown to chin. Heights must keep rising,
    // because the table below walks them in one pass.
    const side = curve(
      [
        [0, -80],
        [15, -77.8],
        [29, -71.5],
        [41 + f.skull * 0.8, -59],
        [48 + f.skull, -44],
        [51 + f.skull, -29],
        [50.5 + f.skull * 0.5 + f.bone * 0.3, -8],
        [51 + f.bone, 10],
        [48.5 + f.bone * 0.6 + f.cheek, 29],
        [43.5 + f.jaw + f.cheek * 0.7, 45],
        [33 + f.jaw * 0.8 + f.chin * 0.5 + f.cheek * 0.3, 61],
        [19 + f.chin, 74],
        [9.5 + f.chin * 0.6, 79.3],
        [0, 80.3],
      ],
      24,
    );
    // One sample per tenth of a unit from y -80 to 81, so y 10 is found at index 900.
    this.halfWidths = new Float64Array(1611);
    let next = 0;
    for (let i = 0; i < this.halfWidths.length; i++) {
      const y = -80 + i / 10;
      while (next < side.length - 2 && side[next + 1][1] < y) next++;
      const [a, b] = [side[next], side[next + 1]];
      // The minimum of 0.5 lets `at` divide by the width even at crown and chin.
      this.halfWidths[i] = Math.max(0.5, lerp(a[0], b[0], clamp((y - a[1]) / (b[1] - a[1] || 1))));
    }
  }

  halfWidth(y: number): number {
    return this.halfWidths[Math.round(clamp((y + 80) * 10, 0, 1603))];
  }

  get noseBase(): number {
    return this.eyeY + 27 + this.features.noseLength;
  }

  /**
   * Lies 38.5% of the way from nose base to chin: with a nose base of 32, the mouth is at 32 + 48
   * * 0.385 = 50.5.
   */
  get mouthY(): number {
    return lerp(this.noseBase, 80, 0.385);
  }

  /** The skull without its features, at an angle around the upright axis. */
  private slice(angle: number, y: number): Vector {
    const width = this.halfWidth(y);
    // Moves the sides of the jaw forward near the chin. At angle 0 it cancels out and z is exactly
    // `front`; at a right angle z is `middle`.
    const middle = 30 * smooth(38, 84, y);
    const front =
      y < -20 ? 62 * Math.sqrt(Math.max(0, 1 - ((y + 20) / 62) ** 2)) : 62 - 3 * smooth(-10, 30, y);
    const cosine = Math.cos(angle);
    // The power makes the front fuller than an ellipse: a cosine of 0.5 gives 0.57. The back needs
    // its own formula, since a fractional power of a negative number is NaN.
    const depth = cosine > 0 ? (front - middle) * cosine ** 0.82 : 62 * cosine * smooth(75, 20, y);
    return [width * Math.sin(angle), y, middle + depth];
  }

  /** How far nose, sockets, cheeks and lips stand out of the skull. */
  private relief(x: number, y: number, withNose: boolean): number {
    const f = this.features;
    // Using the distance from the centre line gives both halves of the face the same relief.
    const ax = Math.abs(x);
    const eyeX = f.eyeGap / 2 + f.eyeWidth / 2;
    let out = -5.5 * hill(ax - eyeX + 2, y - this.eyeY + 2, 12, 7.5);
    out += 2.6 * hill(ax - eyeX, y - this.eyeY, 9, 5);
    out += 2.2 * hill(ax - 24, y - (this.eyeY - 18), 15, 4.5);
    out += (2.4 + f.bone * 0.4) * hill(ax - 36, y - this.eyeY - 15, 12, 9);
    out += (2.8 + f.lips * 0.4) * hill(ax, y - this.mouthY - 0.5, 11, 5);
    out -= 2 * hill(ax, y - this.mouthY - 9, 9, 3);
    out += 3.2 * hill(ax, y - 72, 10, 5.5);
    if (withNose) {
      const top = this.eyeY - 8;
      const tip = this.noseBase - 4.5;
      // Runs from 0 between the eyes to 1 near the tip. Along it the ridge widens and its height
      // factor grows from 0.12 to 1.
      const t = clamp((y - top) / (tip - top));
      const below = smooth(tip + 6.5, tip + 0.5, y);
      const width = lerp(4.6, f.noseWidth * 0.72, t ** 1.6);
      out +=
        f.noseHeight *
        (0.12 + 0.88 * t ** 1.15) *
        below *
        smooth(top - 10, top + 6, y) *
        Math.exp(-((ax / width) ** 2) / 2);
      out += 4.5 * hill(ax - f.noseWidth * 0.86, y - this.noseBase + 4, 2.8, 3.4);
    }
    return out;
  }

  private spot(angle: number, y: number): Vector {
    const [x, , z] = this.slice(angle, y);
    // An angle in front and its mirror behind share the same x and y, so without the weight by
    // cosine the back of the head would get a face too.
    return [x, y, z + this.relief(x, y, true) * smooth(0.1, 0.6, Math.cos(angle))];
  }

  /** Projects a point on or near the head into the picture. */
  view([x, y, z]: Vector): Vector {
    const { yaw, pitch, roll } = this.pose;
    // Subtracting 26 * sin(yaw) places the turning axis at z 26 rather than 0; the 20 below does
    // the same for the nod. A nose at z 62 thus moves sideways by 36 * sin(yaw). The order is yaw,
    // pitch, roll, and a larger resulting z is nearer to the viewer.
    const turnedX = x * Math.cos(yaw) + z * Math.sin(yaw) - 26 * Math.sin(yaw);
    const turnedZ = z * Math.cos(yaw) - x * Math.sin(yaw);
    const nodY = y * Math.cos(pitch) + turnedZ * Math.sin(pitch) - 20 * Math.sin(pitch);
    const nodZ = turnedZ * Math.cos(pitch) - y * Math.sin(pitch);
    // The head tilts sideways around a point just above the chin, which therefore hardly moves.
    const pivot = 70;
    return [
      turnedX * Math.cos(roll) - (nodY - pivot) * Math.sin(roll),
      pivot + turnedX * Math.sin(roll) + (nodY - pivot) * Math.cos(roll),
      nodZ,
    ];
  }

  flat(place: Vector): Point {
    const [x, y] = this.view(place);
    return [x, y];
  }

  /** Projects a point of the face, given in front-view coordinates, into the picture. */
  at(x: number, y: number, lift = 0, onNose = false): Point {
    // Inverts the x of `slice`: at a half width of 50, x 25 gives 30 degrees. The clamp keeps
    // points beyond the silhouette just inside its edge, where the arcsine is defined. Callers
    // choose whether the nose lifts the point; the skin includes it.
    const angle = Math.asin(clamp(x / this.halfWidth(y), -0.995, 0.995));
    const z = this.slice(angle, y)[2] + this.relief(x, y, onNose) + lift;
    return this.flat([x, y, z]);
  }

  /**
   * Smooths in front view before projecting, so the added points follow the surface too.
   */
  line(points: readonly Point[], steps = 8, onNose = false): Point[] {
    return curve(points, steps).map(([x, y]) => this.at(x, y, 0, onNose));
  }

  /** Paints the skin with soft shading and returns the outline of the face. */
  paintSkin(pen: Pen, tone: SkinTone): Point[] {
    const across = 150;
    const down = 170;
    const scale = 2;
    const size = 240;
    const pixels = size * scale;
    const vertices: { x: number; y: number; z: number; colour: Rgb }[] = [];
    for (let j = 0; j <= down; j++) {
      // The sine spaces the rows ever closer towards the chin, ending at y 80.
      const y = -79.6 + 159.6 * Math.sin((Math.PI / 2) * (j / down)) ** 0.9;
      for (let i = 0; i <= across; i++) {
        // Reaches past a right angle (1.57) on both sides, so that a turned head still has skin at
        // its edge.
        const angle = lerp(-2, 2, i / across);
        const here = this.spot(angle, y);
        const right = this.spot(angle + 0.012, y);
        // The limit lies beyond the last row at 80, so the step down never becomes zero and the
        // normal stays defined.
        const lower = this.spot(angle, Math.min(80.2, y + 0.5));
        const u = [right[0] - here[0], right[1] - here[1], right[2] - here[2]];
        const v = [lower[0] - here[0], lower[1] - here[1], lower[2] - here[2]];
        // The cross product of rightward and downward steps points outwards; swapping them would
        // light the head from inside.
        const normal = unit([
          u[1] * v[2] - u[2] * v[1],
          u[2] * v[0] - u[0] * v[2],
          u[0] * v[1] - u[1] * v[0],
        ]);
        const [x, py, z] = this.view(here);
        const { yaw } = this.pose;
        // Turns the normal by the yaw only, so nodding or tilting leaves the shading unchanged.
        // The resulting `nz`, passed as `edge`, is near 1 where the skin faces the viewer and
        // falls towards the sides.
        const nx = normal[0] * Math.cos(yaw) + normal[2] * Math.sin(yaw);
        const nz = normal[2] * Math.cos(yaw) - normal[0] * Math.sin(yaw);
        const light = nx * LIGHT[0] + normal[1] * LIGHT[1] + nz * LIGHT[2];
        vertices.push({ x, y: py, z, colour: tone(here[0], here[1], light, nz) });
      }
    }
    const canvas = createCanvas(pixels, pixels);
    const target = canvas.getContext('2d');
    const image = target.createImageData(pixels, pixels);
    // Starts behind every vertex, so the first triangle to cover a pixel wins, and after it only
    // nearer ones do. The drawing order doesn't matter.
    const depth = new Float32Array(pixels * pixels).fill(-1e9);
    const triangle = (a: (typeof vertices)[0], b: (typeof vertices)[0], c: (typeof vertices)[0]): void => {
      const toPixel = (value: number): number => (value + size / 2) * scale;
      const [ax, ay, bx, by, cx, cy] = [a.x, a.y, b.x, b.y, c.x, c.y].map(toPixel);
      const area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay);
      // A triangle seen edge-on covers nothing and would divide by zero below.
      if (area === 0) return;
      const top = Math.max(0, Math.floor(Math.min(ay, by, cy)));
      const bottom = Math.min(pixels - 1, Math.ceil(Math.max(ay, by, cy)));
      const left = Math.max(0, Math.floor(Math.min(ax, bx, cx)));
      const right = Math.min(pixels - 1, Math.ceil(Math.max(ax, bx, cx)));
      for (let py = top; py <= bottom; py++) {
        for (let px = left; px <= right; px++) {
          const x = px + 0.5;
          const y = py + 0.5;
          // Weights of the corners b and c at the pixel's centre. Dividing by the signed area
          // makes them positive inside for either winding.
          const wb = ((x - ax) * (cy - ay) - (cx - ax) * (y - ay)) / area;
          const wc = ((bx - ax) * (y - ay) - (x - ax) * (by - ay)) / area;
          const wa = 1 - wb - wc;
          // The small tolerance keeps rounding from opening gaps between neighbouring triangles.
          if (wa < -0.001 || wb < -0.001 || wc < -0.001) continue;
          const z = wa * a.z + wb * b.z + wc * c.z;
          const at = py * pixels + px;
          if (z <= depth[at]) continue;
          depth[at] = z;
          for (let k = 0; k < 3; k++)
            image.data[at * 4 + k] = wa * a.colour[k] + wb * b.colour[k] + wc * c.colour[k];
          // Full opacity marks the pixel as covered, which `outlineOf` reads.
          image.data[at * 4 + 3] = 255;
        }
      }
    };
    for (let j = 0; j < down; j++) {
      for (let i = 0; i < across; i++) {
        // A row holds `across + 1` vertices, so adding that number reaches the vertex directly
        // below. Each grid cell is split into two triangles.
        const at = j * (across + 1) + i;
        triangle(vertices[at], vertices[at + 1], vertices[at + across + 2]);
        triangle(vertices[at], vertices[at + across + 2], vertices[at + across + 1]);
      }
    }
    target.putImageData(image, 0, 0);
    const outline = outlineOf(image.data, pixels).map(
      ([x, y]): Point => [x / scale - size / 2, y / scale - size / 2],
    );
    // The smoothed outline clips the stepped pixel edge; restoring afterwards keeps the clip from
    // affecting what is drawn later.
    pen.save();
    trace(pen, outline, true);
    pen.clip();
    pen.drawImage(canvas, -size / 2, -size / 2, size, size);
    pen.restore();
    return outline;
  }
}

/** The smoothed outline of the painted pixels, from the top down the left side and up the right one. */
function outlineOf(data: Uint8ClampedArray, pixels: number): Point[] {
  const left: Point[] = [];
  const right: Point[] = [];
  for (let y = 0; y < pixels; y++) {
    let from = -1;
    let to = -1;
    for (let x = 0; x < pixels; x++) {
      if (data[(y * pixels + x) * 4 + 3] === 0) continue;
      if (from < 0) from = x;
      // Takes the far edge of the last covered pixel, so gaps within a row are ignored and the
      // outline encloses whole pixels.
      to = x + 1;
    }
    if (from >= 0) {
      left.push([from, y + 0.5]);
      right.push([to, y + 0.5]);
    }
  }
  const ring = left.concat(right.reverse());
  const even: Point[] = [];
  let carried = 0;
  for (let i = 0; i < ring.length; i++) {
    const a = ring[i];
    const b = ring[(i + 1) % ring.length];
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    // Places points 3 pixels apart along the ring and carries the remainder over corners. On a
    // length of 5 they fall at 0 and 3, and the next comes 1 into the following piece. Even
    // spacing lets the average below smooth all places alike.
    for (; carried < length; carried += 3)
      even.push([lerp(a[0], b[0], carried / length), lerp(a[1], b[1], carried / length)]);
    carried -= length;
  }
  const reach = 4;
  return even.map((_, i) => {
    let [x, y, weight] = [0, 0, 0];
    for (let k = -reach; k <= reach; k++) {
      // Weights fall from 5 at the point itself to 1 at four steps away, 25 in total. The index
      // wraps around, so the closed ring has no seam.
      const share = reach + 1 - Math.abs(k);
      const near = even[(i + k + even.length) % even.length];
      x += near[0] * share;
      y += near[1] * share;
      weight += share;
    }
    return [x / weight, y / weight];
  });
}
