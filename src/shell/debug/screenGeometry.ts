/*
 * Works out where texts and painted shapes lie, so that lookOver can compare them as plain
 * rectangles. Lines of text become world boxes, while a point to be tested goes the other way,
 * into the local space of the node that may cover it. All boxes are upright with y pointing up, so
 * turned or curved shapes count as larger than they are.
 */
import {
  Draw,
  type GameNode,
  Graphics,
  type Label,
  type Point,
  type Rect,
  Sprite,
  TextLayout,
} from '../../engine';

/** A fill at least this opaque hides the text behind it. */
const MIN_COVER_ALPHA = 0.5;

export function boundingBox(points: readonly Point[]): Rect {
  // Starts inside out so that the first point sets all four sides; with no points the box stays
  // infinite and inverted.
  let [left, bottom, right, top] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y } of points) {
    left = Math.min(left, x);
    right = Math.max(right, x);
    bottom = Math.min(bottom, y);
    top = Math.max(top, y);
  }
  return { x: left, y: bottom, width: right - left, height: top - bottom };
}

export function cornersOf({ x, y, width, height }: Rect): Point[] {
  return [
    { x, y },
    { x: x + width, y },
    { x, y: y + height },
    { x: x + width, y: y + height },
  ];
}

/** How far `inner` sticks out of `outer` on its worst side; 0 or less when it is inside. */
export function overhang(inner: Rect, outer: Rect): number {
  return Math.max(
    outer.x - inner.x,
    outer.y - inner.y,
    inner.x + inner.width - outer.x - outer.width,
    inner.y + inner.height - outer.y - outer.height,
  );
}

/** The world box around the glyphs of each line. A label's node is often much larger than its text. */
export function lineBoxes(label: Label): Rect[] {
  const { node, layout } = label;
  const fromLeft = { left: 0, center: 0.5, right: 1 }[label.align];
  const fromTop = { top: 0, center: 0.5, bottom: 1 }[label.verticalAlign];
  // The top of the text block in local units. A centred block 40 high in a node 200 high, anchored
  // in its middle, starts at 100 - 80 = 20.
  const top = node.height * (1 - node.anchorY) - (node.height - layout.height) * fromTop;
  return layout.lines.flatMap((line, index) => {
    // A blank line gives no box, but its index still counts, so the lines below keep their places.
    if (!line.trim()) return [];
    const lineWidth = TextLayout.measure(line.trimEnd(), layout.fontSize);
    const width = TextLayout.measure(line.trim(), layout.fontSize);
    // Leading spaces count towards the alignment but not the box, so the box is measured back from
    // the right edge of the line.
    const right = -node.width * node.anchorX + (node.width - lineWidth) * fromLeft + lineWidth;
    const y = top - (index + 0.5) * layout.lineHeight - layout.fontSize / 2;
    const corners = cornersOf({ x: right - width, y, width, height: layout.fontSize });
    return boundingBox(corners.map(corner => node.toWorld(corner.x, corner.y)));
  });
}

/** The local bounding box of every path that is filled opaquely. */
function filledBoxes({ commands }: Graphics): Rect[] {
  const boxes: Rect[] = [];
  let path: Point[] = [];
  let isPainted = false;
  let at = 0;
  const next = () => commands[at++]!;
  const addPoints = (count: number) => {
    for (let i = 0; i < count; i++) path.push({ x: next(), y: next() });
  };
  while (at < commands.length) {
    const command = next();
    if (command === Draw.Fill || command === Draw.Stroke) {
      at += command === Draw.Fill ? 1 : 2;
      // The opacity must be read first, even for a stroke, or the next command would be read from
      // the wrong place.
      if (next() >= MIN_COVER_ALPHA && command === Draw.Fill) boxes.push(boundingBox(path));
      isPainted = true;
      continue;
    }
    // A path outlives its fill or stroke until the next shape begins, so one path can have both.
    if (isPainted) path = [];
    isPainted = false;
    // Control points of curves go in too, so the box may exceed the curve but never cuts it.
    if (command === Draw.MoveTo || command === Draw.LineTo) addPoints(1);
    else if (command === Draw.QuadTo) addPoints(2);
    else if (command === Draw.CurveTo) addPoints(3);
    else if (command === Draw.Polygon) addPoints(next() / 2);
    else if (command === Draw.Rect || command === Draw.RoundRect) {
      path.push(...cornersOf({ x: next(), y: next(), width: next(), height: next() }));
      if (command === Draw.RoundRect) at++;
    } else if (command === Draw.Ellipse || command === Draw.Arc) {
      const [x, y, radiusX] = [next(), next(), next()];
      const radiusY = command === Draw.Ellipse ? next() : radiusX;
      path.push({ x: x - radiusX, y: y - radiusY }, { x: x + radiusX, y: y + radiusY });
      // Skips the last two arguments; an arc counts as its full circle.
      if (command === Draw.Arc) at += 2;
    }
  }
  return boxes;
}

/** Whether the node's picture or filled shape lies on a world point. Pictures count as opaque rectangles. */
export function paintsOver(node: GameNode, point: Point): boolean {
  const hasPicture = Boolean(node.getComponent(Sprite)?.frame);
  const shape = node.getComponent(Graphics);
  if (!hasPicture && !shape) return false;
  const { x, y } = node.toLocal(point.x, point.y);
  if (hasPicture && node.contains(x, y)) return true;
  return shape !== null && filledBoxes(shape).some(box => overhang({ x, y, width: 0, height: 0 }, box) <= 0);
}
