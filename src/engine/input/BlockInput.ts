import { Component } from '../Component';

/** Swallows presses and wheel events on its node: they neither reach nodes behind it nor bubble to its ancestors. */
export class BlockInput extends Component {
  constructor() {
    super();
    this.node.blocker = this;
  }
}
