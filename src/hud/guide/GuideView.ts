/** One thing that the guide overlay shows. It builds itself under the node it is given and ends with that node. */
export interface GuideView {
  /** Called on every frame, in real time. Views lay themselves out here, so a resize needs no handling. */
  update(deltaSeconds: number): void;
}
