import { type GameNode, intersect, Label, type Rect, SceneDirector, ScrollView, View } from '../../engine';
import { PanZoomView } from '../../ui';
import { DESIGN_WIDTH } from '../../ui/ScreenAdapter';
import { boundingBox, cornersOf, lineBoxes, overhang, paintsOver } from './screenGeometry';
import { pathOf } from './screenReader';

/** In design units. */
const MIN_FONT_SIZE = 22;
/** Short windows scale whole pages down a little. Down to this scale a text counts at its designed size. */
const MIN_PAGE_SCALE = 0.85;
/** In design units on screen: 10 and 36 pixels on a phone that is 390 wide. */
const ON_PHONE = { fontSize: 27.69, buttonHeight: 99.69 };
/** Fainter nodes are fading or decorative: they are neither checked nor taken to hide anything. */
const MIN_OPACITY = 0.5;
/** Glyphs don't fill their boxes, so boxes may cross an edge or each other by this share of the font size. */
const SLACK = 0.15;
/** The date in battles hangs below the top bar on purpose, and the scene scrolls beneath it. */
const HANGING_NODE = 'BattleDayDate';
const BROKEN_VALUE = /undefined|NaN|Infinity|\bnull\b|\[object|\{[^{}]*\}|%[sd]\b/;

export interface Finding {
  kind: 'cut' | 'small' | 'outside' | 'overlap' | 'placeholder';
  /** The label's node. */
  node: GameNode;
  message: string;
}

interface VisibleNode {
  node: GameNode;
  /** The part of the screen that the masks above the node leave; null when they leave nothing. */
  clip: Rect | null;
  /** Design units on screen per unit of the node. */
  scale: number;
}

interface VisibleText extends VisibleNode {
  label: Label;
  /** Index in the drawing order. */
  order: number;
  lines: Rect[];
  /** The parts of the lines that masks and the screen's edges leave. */
  clippedLines: Rect[];
  slack: number;
}

/** In drawing order. */
function collectNodes(root: GameNode): VisibleNode[] {
  const nodes: VisibleNode[] = [];
  const visit = (node: GameNode, outerClip: Rect | null, outerScale: number, outerOpacity: number) => {
    const opacity = (outerOpacity * node.opacity) / 255;
    const scale = outerScale * Math.abs(node.scaleY);
    if (!node.active || opacity < MIN_OPACITY || scale === 0) return;
    nodes.push({ node, clip: outerClip, scale });
    const clip = outerClip && clipsChildren(node) ? intersect(outerClip, node.worldBounds()) : outerClip;
    for (const child of node.children) visit(child, clip, scale, opacity);
  };
  const { visibleWidth: width, visibleHeight: height } = View;
  visit(root, { x: -width / 2, y: -height / 2, width, height }, 1, 1);
  return nodes;
}

function clipsChildren({ mask }: GameNode): boolean {
  return mask?.isRunning === true && !mask.inverted;
}

function collectTexts(nodes: readonly VisibleNode[]): VisibleText[] {
  return nodes.flatMap((visible, order) => {
    const { node, clip, scale } = visible;
    const label = node.getComponent(Label);
    if (!label?.isRunning || !label.text.trim()) return [];
    const lines = lineBoxes(label);
    const clippedLines = clip ? lines.flatMap(line => intersect(line, clip) ?? []) : [];
    return { ...visible, label, order, lines, clippedLines, slack: label.layout.fontSize * scale * SLACK };
  });
}

function report(kind: Finding['kind'], { node, label }: VisibleText, problem: string): Finding {
  return { kind, node, message: `${JSON.stringify(label.text)} ${problem} (${pathOf(node)})` };
}

function checkValue(text: VisibleText): Finding | null {
  const broken = BROKEN_VALUE.exec(text.label.text);
  return broken && report('placeholder', text, `contains ${broken[0]}`);
}

/** The player chooses the zoom of a `PanZoomView`, so its texts count at zoom 1. */
function getPlayerZoom(node: GameNode | null): number {
  return node ? (node.getComponent(PanZoomView)?.zoom ?? getPlayerZoom(node.parent)) : 1;
}

const isPhone = () => View.visibleWidth <= DESIGN_WIDTH;

function checkButtons(nodes: readonly VisibleNode[]): Finding[] {
  if (!isPhone()) return [];
  return nodes.flatMap(({ node, scale }) => {
    const label = node.children.find(child => child.getComponent(Label))?.getComponent(Label);
    const isButton =
      label && node.minTapHeight > 0 && node.children.some(({ name }) => name.endsWith('Plate'));
    const height = node.height * (scale / getPlayerZoom(node));
    if (!isButton || height >= ON_PHONE.buttonHeight) return [];
    return {
      kind: 'small',
      node,
      message: `Button ${JSON.stringify(label.text)} is ${Math.round(height)} high on a phone (${pathOf(node)})`,
    };
  });
}

function checkSize(text: VisibleText): Finding | null {
  const shownScale = text.scale / getPlayerZoom(text.node);
  if (isPhone()) {
    const size = text.label.layout.fontSize * shownScale;
    return size < ON_PHONE.fontSize ? report('small', text, `has size ${size.toFixed(1)} on a phone`) : null;
  }
  const scale = shownScale < MIN_PAGE_SCALE ? shownScale : Math.max(1, shownScale);
  const size = Math.round(text.label.layout.fontSize * scale);
  return size < MIN_FONT_SIZE ? report('small', text, `has size ${size}, less than ${MIN_FONT_SIZE}`) : null;
}

function checkEllipsis(text: VisibleText): Finding | null {
  const { label } = text;
  if (label.overflow !== 'clamp') return null;
  const shown = label.layout.lines.join('');
  return shown === label.drawnText.replace(/\r?\n/g, '') ? null : report('cut', text, `is cut to "${shown}"`);
}

/** The area that scrolling can bring into a viewport. */
function scrollableArea(view: ScrollView, viewport: Rect): Rect {
  const both = boundingBox([...cornersOf(viewport), ...cornersOf(view.content.worldBounds())]);
  const { x, width } = view.horizontal ? both : viewport;
  const { y, height } = view.vertical ? both : viewport;
  return { x, y, width, height };
}

/** A text belongs to the nearest scroll view, mask or input blocker above it; panels and popups are blockers. */
function checkContainer(text: VisibleText): Finding | null {
  const check = (kind: Finding['kind'], area: Rect, problem: string) => {
    const units = Math.max(...text.lines.map(line => overhang(line, area)));
    return units > text.slack ? report(kind, text, `${problem} by ${Math.round(units)} units`) : null;
  };
  for (let above = text.node.parent; above; above = above.parent) {
    const view = above.getComponent(ScrollView) ?? above.parent?.getComponent(ScrollView);
    if (view?.content?.parent === above && text.node.isDescendantOf(view.content)) {
      return check('cut', scrollableArea(view, above.worldBounds()), 'leaves its scroll view');
    }
    if (above.getComponent(PanZoomView) || above.name === HANGING_NODE) return null;
    if (clipsChildren(above)) return check('cut', above.worldBounds(), `is clipped by ${above.name}`);
    if (above.blocker) return check('outside', above.worldBounds(), `leaves ${above.name}`);
  }
  return null;
}

/** Whether something drawn after `back` hides it in this area. A blocker counts even when it only dims. */
function isCovered(back: VisibleText, area: Rect, nodes: readonly VisibleNode[], until: number): boolean {
  const point = { x: area.x + area.width / 2, y: area.y + area.height / 2, width: 0, height: 0 };
  return nodes.slice(back.order + 1).some(({ node, clip }, index) => {
    if (!clip || overhang(point, clip) > 0) return false;
    if (node.blocker?.isRunning && overhang(point, node.worldBounds()) <= 0) return true;
    return back.order + 1 + index < until && paintsOver(node, point);
  });
}

function overlaps(back: VisibleText, front: VisibleText, nodes: readonly VisibleNode[]): boolean {
  if (front.node.parent?.name === HANGING_NODE && !pathOf(back.node).includes('/HUDRoot/')) return false;
  const slack = back.slack + front.slack;
  return back.clippedLines.some(backLine =>
    front.clippedLines.some(frontLine => {
      const shared = intersect(backLine, frontLine);
      if (!shared || Math.min(shared.width, shared.height) <= slack) return false;
      return !isCovered(back, shared, nodes, front.order);
    }),
  );
}

function findOverlaps(texts: readonly VisibleText[], nodes: readonly VisibleNode[]): Finding[] {
  const onScreen = texts.filter(text => text.clippedLines.length > 0);
  return onScreen.flatMap((front, index) =>
    onScreen
      .slice(0, index)
      .filter(back => overlaps(back, front, nodes))
      .map(back => report('overlap', front, `lies over ${JSON.stringify(back.label.text)}`)),
  );
}

/**
 * Checks every visible text. Call it when animations have ended, since texts may cross each other on their way.
 * Layout uses the font's own advances and no canvas, so Node and the browser give the same findings.
 */
export function lookOver(): Finding[] {
  const nodes = collectNodes(SceneDirector.root);
  const texts = collectTexts(nodes);
  const checks = [checkValue, checkSize, checkEllipsis, checkContainer];
  return [
    ...texts.flatMap(text => checks.flatMap(check => check(text) ?? [])),
    ...findOverlaps(texts, nodes),
    ...checkButtons(nodes),
  ];
}
