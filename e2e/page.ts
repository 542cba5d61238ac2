/*
 * Boots the engine in the browser with one of two scenes, named by the `scene` parameter of the
 * address: `looks` draws samples to look at, `controls` offers buttons, a scrolling list and an
 * edit box. Both are put together with `add` and `label`, in coordinates that start at the centre
 * and grow upwards. What happens to the controls is collected in `window.record`, and
 * `window.engine` gives scripts access to the engine once it has booted.
 */
import {
  Assets,
  AudioSource,
  EditBox,
  Engine,
  Frame,
  GameNode,
  Graphics,
  Label,
  Mask,
  SceneDirector,
  ScrollView,
  Sprite,
  Time,
  View,
} from '../src/engine';

const paper = 0xf5efdc;
const ink = 0x2a221a;
const gold = 0xab895b;

/** A generated picture in four colours, so that flips and crops are visible. */
function testFrame(size: number, insets: [number, number, number, number] | null = null): Frame {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = size;
  const context = canvas.getContext('2d')!;
  const colours = ['#b5402c', '#3f7f62', '#ab895b', '#2f4d73'];
  // The quadrants are filled in reading order. With size 120, i = 2 gives x = 0 and y = 60, the
  // lower left.
  colours.forEach((colour, i) => {
    context.fillStyle = colour;
    context.fillRect(((i % 2) * size) / 2, (Math.floor(i / 2) * size) / 2, size / 2, size / 2);
  });
  context.strokeStyle = '#2a221a';
  context.lineWidth = size / 12;
  // A canvas stroke lies half on each side of its path, so the rectangle is inset by half the line
  // width to keep the border whole. At size 120 the line is 10 wide, and the rectangle starts at 5
  // and measures 110.
  context.strokeRect(size / 24, size / 24, size - size / 12, size - size / 12);
  const source = { url: `test-${size}`, width: size, height: size, image: canvas, isValid: true };
  return new Frame('test', source, 0, 0, size, size, insets);
}

function add(parent: GameNode, name: string, x: number, y: number, width = 0, height = 0): GameNode {
  return parent.addChild(new GameNode(name)).setPosition(x, y).setSize(width, height);
}

function label(
  parent: GameNode,
  text: string,
  x: number,
  y: number,
  size = 28,
  change?: (label: Label) => void,
): Label {
  const made = add(parent, `Text_${text.slice(0, 6)}`, x, y).addComponent(Label);
  made.fontSize = size;
  made.color = ink;
  // Runs before the text is set, so the style is already in place when the text arrives.
  change?.(made);
  made.text = text;
  return made;
}

/** One of everything the renderer can draw, for visual inspection. */
function buildRenderSamples(scene: GameNode): void {
  const ground = add(scene, 'Ground', 0, 0).addComponent(Graphics);
  ground.rect(-2000, -2000, 4000, 4000).fill(paper);
  let y = 1130;
  for (const size of [12, 16, 20, 24, 28, 32, 40, 56]) {
    label(scene, `${size} 青云宗 Disciple 0123 灵石 ，。：（元婴）`, 0, y, size);
    // Moves down by one and a half times the font size plus 8, which is 26 after size 12 and 92
    // after size 56.
    y -= size * 1.5 + 8;
  }
  label(scene, '描边文字 Outline', -260, y - 20, 48, text => {
    text.color = paper;
    text.outline = { color: 0x7a2a1c, width: 4 };
  });
  label(scene, '阴影文字 Shadow', 260, y - 20, 48, text => {
    text.shadow = { color: 0x000000, x: 3, y: -3, blur: 4 };
    text.bold = true;
  });
  y -= 130;
  // Created empty and filled afterwards, when wrapping and shrinking are already set for an area
  // of 700 by 150. The box drawn around it has the same measures and shows whether the text stays
  // inside.
  const wrapped = label(scene, '', 0, y - 30, 30, text => {
    text.node.setSize(700, 150);
    text.overflow = 'shrink';
    text.wrap = true;
    text.align = 'left';
  });
  wrapped.text =
    '山门初立，弟子三人。东有灵泉一眼，可养灵田；西临瘴谷，妖兽时出。掌门须择人守山，以待来年开府。';
  const box = add(scene, 'Box', 0, y - 30).addComponent(Graphics);
  box.rect(-350, -75, 700, 150).stroke(gold, 2);

  y -= 260;
  const frame = testFrame(120, [20, 20, 20, 20]);
  // Variations of one picture. The first changes nothing and serves as the comparison for the
  // others.
  const kinds: ((sprite: Sprite) => void)[] = [
    () => {},
    sprite => {
      sprite.flipX = true;
    },
    sprite => {
      sprite.tint = 0xffc080;
    },
    sprite => {
      sprite.greyscale = true;
    },
    sprite => {
      sprite.frame = frame.cut(0, 0, 60, 60);
    },
    sprite => {
      sprite.mode = 'sliced';
      sprite.node.setSize(200, 90);
    },
  ];
  kinds.forEach((change, i) => {
    const sprite = add(scene, `Sprite_${i}`, -440 + i * 165, y, 120, 120).addComponent(Sprite);
    sprite.frame = frame;
    // Has to follow the assignment of the shared frame, because the entry that crops replaces it
    // on its own sprite.
    change(sprite);
  });

  y -= 180;
  // Sizes run from 40 to 138 in steps of 14, so the edge of the mask can be judged both small and
  // large.
  for (let i = 0; i < 8; i++) {
    const size = 40 + i * 14;
    const round = add(scene, 'Round', -460 + i * 130, y, size, size);
    round.addComponent(Mask).shape = i === 7 ? 'roundRect' : 'ellipse';
    round.getComponent(Mask)!.radius = 30;
    add(round, 'Face', 0, 0, size, size).addComponent(Sprite).frame = frame;
    // A sibling of the mask and not its child, so the ring is not clipped and traces where the
    // round edge belongs. The last sample, i = 7, is a rounded rectangle and gets no circle.
    const ring = add(scene, 'Ring', -460 + i * 130, y).addComponent(Graphics);
    if (i < 7) ring.circle(0, 0, size / 2).stroke(gold, 3);
  }

  y -= 190;
  // One Graphics draws the whole row, so a path that leaked from one shape into the next would be
  // visible.
  const shapes = add(scene, 'Shapes', 0, y).addComponent(Graphics);
  shapes
    .roundRect(-500, -50, 200, 100, 24)
    .fill(0x3f7f62)
    .stroke(gold, 6)
    .polygon([-250, -50, -150, -50, -200, 60])
    .fill(0xb5402c, 0.6)
    .moveTo(-120, -50)
    .curveTo(-60, 100, 0, -150, 60, 50)
    .stroke(ink, 5)
    .arc(150, 0, 50, 0, Math.PI)
    .close()
    .fill(gold)
    .ellipse(300, 0, 80, 40)
    .stroke(ink, 0.4)
    .circle(440, 0, 50)
    .fill(0x2f4d73)
    .stroke(paper, 10);

  y -= 230;
  // Three masks nested in each other, the inner two shifted against their parents, so that the
  // clips have to intersect. Each ground is 600 by 600 and larger than its node, which means that
  // anything outside the masks shows at once.
  const outer = add(scene, 'Outer', -250, y, 400, 260);
  outer.addComponent(Mask);
  const outerGround = add(outer, 'G', 0, 0).addComponent(Graphics);
  outerGround.rect(-300, -300, 600, 600).fill(0xd8ccb0);
  const middle = add(outer, 'Middle', 60, -40, 340, 220);
  middle.addComponent(Mask);
  add(middle, 'G', 0, 0).addComponent(Graphics).rect(-300, -300, 600, 600).fill(0xb8d0c0);
  const inner = add(middle, 'Inner', 60, 40, 200, 200);
  inner.addComponent(Mask).shape = 'ellipse';
  add(inner, 'G', 0, 0).addComponent(Graphics).rect(-300, -300, 600, 600).fill(0xd07050);
  label(inner, '三层遮罩三层遮罩', 0, 0, 40);
  const turned = add(scene, 'Turned', 250, y, 200, 100);
  turned.angle = 20;
  turned.addComponent(Sprite).frame = frame;
  label(turned, '转二十度', 0, 0, 36);
  const faint = add(scene, 'Faint', 430, y);
  // Set on the parent, so it has to reach the label below it.
  faint.opacity = 100;
  label(faint, '半透', 0, 0, 50);

  y -= 230;
  const map = add(scene, 'Map', 0, y);
  map.setScale(0.03);
  const cells = add(map, 'Cells', 0, 0).addComponent(Graphics);
  // Ten rows of 60 cells. For i = 61, x is (1 - 30) * 560 = -16240 and cellY is (1 - 5) * 500 =
  // -2000. The full width of 33600 shrinks to about 1008 at the scale of 0.03, which fits the
  // design width of 1080.
  for (let i = 0; i < 600; i++) {
    const x = ((i % 60) - 30) * 560;
    const cellY = (Math.floor(i / 60) - 5) * 500;
    cells
      .polygon([x, cellY, x + 500, cellY + 60, x + 540, cellY + 420, x + 40, cellY + 470])
      .fill([0xc9d8b6, 0xe0cfa5, 0xb7c9c9][i % 3]!, 0.9)
      .stroke(ink, 12, 0.8);
  }
}

function buildControls(scene: GameNode): void {
  add(scene, 'Ground', 0, 0).addComponent(Graphics).rect(-3000, -3000, 6000, 6000).fill(paper);
  // One list for all controls, so that a test sees the order of events too, such as a press that
  // was cancelled because the list began to scroll.
  const record: string[] = [];
  Object.assign(window, { record });
  const button = (parent: GameNode, name: string, x: number, y: number) => {
    const node = add(parent, name, x, y, 400, 120);
    node.addComponent(Graphics).roundRect(-200, -60, 400, 120, 20).fill(0x3f7f62);
    label(node, name, 0, 0, 40).color = paper;
    node.on('pressEnd', () => record.push(`tap ${name}`));
    node.on('pressCancel', () => record.push(`cancel ${name}`));
    return node;
  };
  button(scene, 'Button', 0, 900);
  const list = add(scene, 'List', 0, 0, 900, 1000);
  list.addComponent(Mask);
  // Anchored at its top edge, which sits at 500, the upper edge of the list. The 20 rows of 150
  // fill the height of 3000 exactly: the first is centred at -75 and the last at -2925.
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

// Registered before the boot, which starts one of the scenes by its name.
SceneDirector.register('looks', buildRenderSamples);
SceneDirector.register('controls', buildControls);

const wanted = new URLSearchParams(location.search).get('scene') ?? 'looks';
View.setDesignSize(1080, 2400, aspect => (aspect > 0.53 ? 'height' : 'width'));
await Engine.boot({ host: document.getElementById('game')!, startScene: wanted });
// Assigned after the boot has finished, so a script that waits for `engine` on the window finds a
// running one.
Object.assign(window, {
  engine: { Assets, AudioSource, Engine, GameNode, SceneDirector, ScrollView, Time, View },
});
