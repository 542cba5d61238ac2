/*
 * Wires one name field to the sect name in StartStory. Typed and drawn names take the same path:
 * store the text, then tell the owner through changed. A first name is drawn on construction, so
 * changed is called before the constructor returns.
 */
import { GameNode, Time } from '../../../engine';
import { createRandomSectName, drawOtherName } from '../founding/StartNames';
import type { StartStory } from '../StartStory';
import { NameField } from './NameField';

interface Handlers {
  accept(control: GameNode): boolean;
  changed(): void;
}

/** The name of the sect; its top edge is at its origin. */
export class SectNameArea {
  readonly node: GameNode;

  constructor(parent: GameNode, story: StartStory, handlers: Handlers) {
    this.node = parent.addChild(new GameNode('SectNameArea'));
    const field = new NameField(this.node, '宗门名', -400, {
      changed: value => {
        story.sectNameText = value;
        handlers.changed();
      },
      drawRandomly: control => {
        if (handlers.accept(control)) putRandomName();
      },
    });
    // Needs the field, and the field's button needs this; that works because the button reads it
    // only when pressed.
    const putRandomName = () => {
      story.sectNameText = drawOtherName(story.sectNameText, () => createRandomSectName(Time.random));
      field.setText(story.sectNameText);
      handlers.changed();
    };
    putRandomName();
  }
}
