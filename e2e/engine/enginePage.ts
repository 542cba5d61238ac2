/*
 * Builds the small scene that the engine tests operate and boots the engine with it. Handlers on
 * the controls push short texts into one array on window, which the tests read and empty. The
 * engine classes are put on window last, as the sign that everything is ready.
 */
import {
  AudioSource,
  EditBox,
  Engine,
  GameNode,
  Graphics,
  Label,
  Mask,
  SceneDirector,
  ScrollView,
  Time,
  View,
} from '../../src/engine';

const paper = 0xf5efdc;
const gold = 0xab895b;

function add(parent: GameNode, name: string, x: number, y: number, width = 0, height = 0): GameNode {
  return parent.addChild(new GameNode(name)).setPosition(x, y).setSize(width, height);
}

function addLabel(parent: GameNode, text: string): void {
  const label = add(parent, 'Label', 0, 0).addComponent(Label);
  label.fontSize = 40;
  label.color = paper;
  label.text = text;
}

/** A button, a list of buttons and an edit box, which note in `window.record` what happens to them. */
function buildControls(scene: GameNode): void {
  add(scene, 'Ground', 0, 0).addComponent(Graphics).rect(-3000, -3000, 6000, 6000).fill(paper);
  const record: string[] = [];
  // The handlers keep this very array, so it may be emptied but not replaced.
  Object.assign(window, { record });
  const button = (parent: GameNode, name: string, x: number, y: number) => {
    const node = add(parent, name, x, y, 400, 120);
    node.addComponent(Graphics).roundRect(-200, -60, 400, 120, 20).fill(0x3f7f62);
    addLabel(node, name);
    node.on('pressEnd', () => record.push(`tap ${name}`));
    node.on('pressCancel', () => record.push(`cancel ${name}`));
  };
  button(scene, 'Button', 0, 900);
  const list = add(scene, 'List', 0, 0, 900, 1000);
  list.addComponent(Mask);
  // Anchored at its top edge, which meets the top of the 1000 high list at y = 500. Twenty rows of
  // 150 fill its 3000 exactly.
  const content = add(list, 'Content', 0, 500, 900, 3000).setAnchor(0.5, 1);
  for (let i = 0; i < 20; i++) button(content, `Row${i}`, 0, -75 - i * 150);
  const view = list.addComponent(ScrollView);
  view.content = content;
  view.horizontal = false;
  view.vertical = true;
  const box = add(scene, 'Edit', 0, -900, 700, 100).addComponent(EditBox);
  add(scene, 'EditFrame', 0, -900).addComponent(Graphics).rect(-360, -50, 720, 100).stroke(gold, 4);
  box.placeholder = '请输入宗门名称';
  box.maxLength = 4;
  box.fontSize = 44;
  box.node.on('textChanged', () => record.push(`text ${box.text}`));
}

// Has to come before boot, which names this scene as its first.
SceneDirector.register('controls', buildControls);
// 540 / 1200 = 0.45 is fitted by width, 768 / 1024 = 0.75 by height.
View.setDesignSize(1080, 2400, aspect => (aspect > 0.53 ? 'height' : 'width'));
await Engine.boot({ host: document.getElementById('game')!, startScene: 'controls' });
Object.assign(window, {
  engine: { AudioSource, Engine, GameNode, SceneDirector, ScrollView, Time, View },
});
