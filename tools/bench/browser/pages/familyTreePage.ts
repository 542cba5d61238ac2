import { centerOf, Engine, Input, SceneDirector } from '../../../../src/engine';
import { PixiRenderer } from '../../../../src/engine/render/PixiRenderer';
import { openFamilyTree } from '../../../../src/member_screens/family_tree/openFamilyTree';
import { DiscipleRepository } from '../../../../src/members/DiscipleRepository';
import { arrangeLargeFamily } from '../../../../src/testing/family';
import { PanZoomView, Popup } from '../../../../src/ui';

const FRAME_SECONDS = 1 / 60;
/** In design units per frame: a quick drag, across a phone in half a second. */
const FINGER_SPEED = 36;
/** A second's look at the tree: the popup fades in, pictures load and the cards are rasterised at the new zoom. */
const SETTLE_FRAMES = 60;
const FALLEN_EVERY = 4;

let view: PanZoomView;

export const familyTreeBench = {
  /** Opens the tree of a large family, part of which has fallen. */
  open(): void {
    PixiRenderer.drawsNothing = false;
    const members = DiscipleRepository.listLiving();
    for (let index = 1; index < members.length; index += FALLEN_EVERY) members[index].status = 'fallen';
    openFamilyTree(
      { openPopup: (_name, style) => new Popup(style).open(), showMember() {} },
      arrangeLargeFamily(members).id,
    );
    [view] = SceneDirector.root.getComponentsInChildren(PanZoomView);
  },

  /** Puts a finger on the left end of the tree. Returns the number of frames that it takes to reach the right end. */
  async begin(zoom: number): Promise<number> {
    Input.cancel();
    const { left, right, top, bottom } = view.bounds;
    view.lookAt({ x: left, y: (top + bottom) / 2 }, zoom);
    for (let frame = 0; frame < SETTLE_FRAMES; frame++) {
      Engine.step(FRAME_SECONDS);
      await new Promise(resolve => setTimeout(resolve, FRAME_SECONDS * 1000));
    }
    const { x, y } = centerOf(view.node);
    Input.press(x, y);
    return Math.floor((view.content.toWorld(right, 0).x - x) / FINGER_SPEED);
  },

  pan(frame: number): void {
    const { x, y } = centerOf(view.node);
    Input.move(x - frame * FINGER_SPEED, y);
    Engine.step(FRAME_SECONDS);
  },
};

export type FamilyTreeBench = typeof familyTreeBench;
