import { Component } from '../Component';
import { Change, noteChange } from './Renderer';

/** A visible component. It is plain data; the renderer repaints it when `revision` has increased. */
export abstract class Drawn extends Component {
  revision = 1;

  protected redraw(): void {
    this.revision++;
    noteChange(this.node, Change.Drawing);
  }
}
