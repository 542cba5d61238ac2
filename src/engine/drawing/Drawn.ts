import { Component } from '../Component';
import { Change, noteChange } from './Renderer';

/** A component that is seen. It is plain data; a renderer repaints it when `revision` has grown. */
export abstract class Drawn extends Component {
  revision = 1;

  protected redraw(): void {
    this.revision++;
    noteChange(this.node, Change.Drawing);
  }
}
