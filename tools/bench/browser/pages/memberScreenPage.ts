import { Assets, Engine, type GameNode, Input, SceneDirector, ScrollView } from '../../../../src/engine';
import { findGuideNode } from '../../../../src/ui';

const FRAME_SECONDS = 1 / 60;

function find(name: string): GameNode {
  return findGuideNode(SceneDirector.overlay, name)!;
}

/** The actions of the benchmark on the member screen, which `panelsBench` has opened. */
export const memberScreenBench = {
  tap(name: string): void {
    Input.tap(find(name));
  },

  draw(): void {
    Engine.step(FRAME_SECONDS);
  },

  /** One frame of a drag along the strip. */
  scrollStrip(share: number): void {
    const view = find('MemberStrip').getComponent(ScrollView)!;
    view.scrollTo({ x: view.getMaxOffset().x * share });
    Engine.step(FRAME_SECONDS);
  },

  /** The name of the entry that is nearest to the middle of the strip. */
  findMiddleEntry(): string {
    const { content } = find('MemberStrip').getComponent(ScrollView)!;
    const distance = ({ x }: GameNode) => Math.abs(x + content!.x);
    return content!.children.toSorted((a, b) => distance(a) - distance(b))[0].name;
  },

  async loadPictures(): Promise<void> {
    while (Assets.pending > 0) await new Promise(resolve => setTimeout(resolve, 20));
    Engine.step(FRAME_SECONDS);
  },
};

export type MemberScreenBench = typeof memberScreenBench;
