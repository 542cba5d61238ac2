import { rollBetween } from '../../src/base/random';
import { centerOf, EditBox, type GameNode, Input, type Point, View } from '../../src/engine';
import { isOnScreen, pathOf, shownNodes, texts } from '../../src/shell/debug/screenReader';

/** A blocker with this share of the screen is a panel, a popup or its backdrop; smaller ones are bars. */
const MIN_WINDOW_SHARE = 0.25;
const POINT_ATTEMPTS = 6;
const CAPTION_LENGTH = 16;
/** The map picks its markers itself, so each square of this size on it counts as a control of its own. */
const SURFACE_SQUARE = 600;

export interface Target {
  node: GameNode;
  /** Identifies the control across rebuilds. */
  key: string;
  /** Shared by similar controls, such as the rows of a list. */
  group: string;
  /** A place where a press reaches the node. */
  point: Point;
  editBox: EditBox | null;
}

function findPoint(node: GameNode, random: () => number): Point | null {
  const reaches = (point: Point) => isOnScreen(point) && Input.nodeAt(point.x, point.y) === node;
  const bounds = node.worldBounds();
  const [halfWidth, halfHeight] = [View.visibleWidth / 2, View.visibleHeight / 2];
  const [left, right] = [Math.max(bounds.x, -halfWidth), Math.min(bounds.x + bounds.width, halfWidth)];
  const [bottom, top] = [Math.max(bounds.y, -halfHeight), Math.min(bounds.y + bounds.height, halfHeight)];
  if (left > right || bottom > top) return null;
  for (let attempt = 0; attempt < POINT_ATTEMPTS; attempt++) {
    const point = { x: rollBetween(random, left, right), y: rollBetween(random, bottom, top) };
    if (reaches(point)) return point;
  }
  const center = centerOf(node);
  return reaches(center) ? center : null;
}

function isLarge(node: GameNode): boolean {
  const { width, height } = node.worldBounds();
  return width * height >= View.visibleWidth * View.visibleHeight * MIN_WINDOW_SHARE;
}

function listInputNodes(): GameNode[] {
  return shownNodes().filter(node => node.takesInput);
}

/** The nodes that a press can reach now. */
export function listTargets(random: () => number): Target[] {
  const isSceneFree = listOpenWindows().length === 0;
  return listInputNodes().flatMap(node => {
    const point = findPoint(node, random);
    if (!point) return [];
    const path = pathOf(node).replace(/^[^/]*\/HUDRoot\//, '');
    const [text] = isLarge(node) ? [] : texts(node);
    const caption = text ? ` ${JSON.stringify(text.slice(0, CAPTION_LENGTH))}` : '';
    const [column, row] = [point.x, point.y].map(value => Math.floor(value / SURFACE_SQUARE));
    const square = isSceneFree && isLarge(node) ? ` at ${column},${row}` : '';
    const group = path.replace(/\d+/g, '#');
    return { node, key: path + caption + square, group, point, editBox: node.getComponent(EditBox) };
  });
}

/** The large input blockers, from back to front. Empty when the player is on the plain scene. */
export function listOpenWindows(): GameNode[] {
  return listInputNodes().filter(node => node.blocker?.isRunning && isLarge(node));
}
