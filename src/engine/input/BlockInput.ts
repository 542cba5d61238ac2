import { Component } from '../Component';

/** Swallows every press and the wheel on its node: nothing behind it and nothing above it in the tree is told. */
export class BlockInput extends Component {
  constructor() {
    super();
    this.node.blocker = this;
  }
}
