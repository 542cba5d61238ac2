import { Component, type GameNode, Time } from '../../../../../engine';

const CYCLE_MS = 3200;
/** How much taller a breath makes the figure. */
const DEPTH = 0.012;

/** Keeps a figure alive between its moves: it breathes, and its shadow follows it along the ground. */
export class Breathing extends Component {
  shadow: GameNode | null = null;

  protected override update(): void {
    const { node, shadow } = this;
    // The sides breathe out of step.
    node.scaleY = 1 + DEPTH * Math.sin((Time.now() / CYCLE_MS) * 2 * Math.PI + Math.sign(node.x));
    if (!shadow) return;
    shadow.x = node.x;
    shadow.opacity = node.opacity;
  }
}
