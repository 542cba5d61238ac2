/*
 * Compares the game's engine with plain PixiJS by building the same scenes on both and timing the
 * build, the issuing of draw calls and the finished frame. Each scene describes its contents
 * twice, and both versions take positions, words and colours from the same helpers. The setup at
 * the end wraps each version in a Side with its own canvas, and the comparison then clears, builds
 * and moves the two in turn. Both renderers live through all scenes, so each comparison ends by
 * emptying them.
 */
import {
  BitmapText,
  Container,
  ImageSource,
  Graphics as PixiGraphics,
  Sprite as PixiSprite,
  Rectangle,
  Text,
  Texture,
  WebGLRenderer,
} from 'pixi.js';
import { Frame, GameNode, Graphics, Label, Mask, renderChanges, Sprite } from '../../../../src/engine';
import { PixiRenderer } from '../../../../src/engine/render/PixiRenderer';

/** Small, so that software rasterisation doesn't dominate the measurement. */
const WIDTH = 216;
const HEIGHT = 480;
const WARM_UP_ROUNDS = 15;
const WARM_UP_MS = 2500;
const ROUNDS = 9;
const FRAMES = 11;
const DRAWS_AT_ONCE = 5;
const CHARACTERS =
  '青云玄天宗门弟子灵石丹药炼气筑基金丹元婴化神山海日月风雷火水木土剑符阵器法术道心长老掌门外务堂任务出战修行突破';

export interface BenchRow {
  scene: string;
  /** Milliseconds. */
  engineBuild: number;
  bareBuild: number;
  /** Time until all draw calls are issued. */
  engineDraw: number;
  bareDraw: number;
  /** Time until the frame is fully rendered. */
  engineFrame: number;
  bareFrame: number;
}

/**
 * Both functions have to put the same contents under the given root, at positions counted from the
 * centre of the canvas.
 */
interface BenchScene {
  name: string;
  engine(root: GameNode): void;
  bare(root: Container): void;
}

/**
 * Spreads count items over a grid with twice as many rows as columns, as offsets from the centre.
 * For 200 items there are 10 columns and 20 rows, so item 0 lies at x = -4.5 * 21.6 = -97.2 and y
 * = -9.5 * 24 = -228.
 */
const place = (i: number, count: number) => {
  const columns = Math.ceil(Math.sqrt(count / 2));
  return {
    x: ((i % columns) + 0.5 - columns / 2) * (WIDTH / columns),
    y: (Math.floor(i / columns) + 0.5 - columns) * (HEIGHT / 2 / columns),
  };
};
/**
 * Depends on i alone, so both sides and all rounds lay out the same six characters.
 */
const words = (i: number) =>
  Array.from({ length: 6 }, (_, j) => CHARACTERS[(i * 7 + j * 13 + i * j) % CHARACTERS.length]).join('');

function makePicture(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 256;
  const context = canvas.getContext('2d')!;
  for (let i = 0; i < 16; i++) {
    context.fillStyle = `hsl(${i * 22} 60% 60%)`;
    context.fillRect((i % 4) * 64, Math.floor(i / 4) * 64, 64, 64);
  }
  return canvas;
}

const image = makePicture();
const source = { url: 'bench', width: 256, height: 256, image, isValid: true };
/**
 * Cuts the picture into its 16 squares of 64 pixels, four to a row: number 6 starts at x = 128, y
 * = 64.
 */
const frames = Array.from(
  { length: 16 },
  (_, i) => new Frame('bench', source, (i % 4) * 64, Math.floor(i / 4) * 64, 64, 64),
);
const bareSource = new ImageSource({ resource: image, autoGenerateMipmaps: true });
/**
 * Takes the corners from the engine's frames, so both sides show the same square for the same
 * index. All 16 textures share one source.
 */
const textures = frames.map(
  ({ x, y }) => new Texture({ source: bareSource, frame: new Rectangle(x, y, 64, 64) }),
);

/**
 * A flat list of x and y for six corners around the item's place, which both polygon methods
 * accept.
 */
const corners = (i: number) => {
  const { x, y } = place(i, 4500);
  return [x - 2, y - 2, x + 1, y - 3, x + 3, y, x + 1, y + 2, x - 1, y + 2, x - 3, y + 1];
};
const cellColours = [0xc9d8b6, 0xe0cfa5, 0xb7c9c9, 0xd8b8a0];

/**
 * Takes the text class as a factory, so the bitmap and canvas scenes differ in nothing else.
 */
const labelsOf = (make: (text: string) => Container) => (root: Container) => {
  for (let i = 0; i < 1000; i++) {
    const text = make(words(i));
    const { x, y } = place(i, 1000);
    text.position.set(x, y);
    root.addChild(text);
  }
};
const engineLabels = (root: GameNode) => {
  for (let i = 0; i < 1000; i++) {
    const { x, y } = place(i, 1000);
    const label = root.addChild(new GameNode('Label')).setPosition(x, y).addComponent(Label);
    label.fontSize = 12;
    label.text = words(i);
  }
};
const style = { fontFamily: 'serif', fontSize: 12, fill: 0x000000 };

const scenes: BenchScene[] = [
  {
    name: '1000 labels, beside bitmap text',
    engine: engineLabels,
    bare: labelsOf(text => new BitmapText({ text, style, anchor: 0.5 })),
  },
  {
    name: '1000 labels, beside canvas text',
    engine: engineLabels,
    bare: labelsOf(text => new Text({ text, style, anchor: 0.5 })),
  },
  {
    name: '2000 pictures',
    engine(root) {
      for (let i = 0; i < 2000; i++) {
        const { x, y } = place(i, 2000);
        const node = root.addChild(new GameNode('Picture')).setPosition(x, y).setSize(6, 6);
        node.addComponent(Sprite).frame = frames[i % 16]!;
      }
    },
    bare(root) {
      for (let i = 0; i < 2000; i++) {
        const { x, y } = place(i, 2000);
        const sprite = new PixiSprite({ texture: textures[i % 16]!, anchor: 0.5, width: 6, height: 6 });
        sprite.position.set(x, y);
        root.addChild(sprite);
      }
    },
  },
  {
    name: '4500 polygons',
    engine(root) {
      // All 4500 polygons go into one Graphics, as on the bare side, so this measures shapes and
      // not nodes.
      const cells = root.addChild(new GameNode('Cells')).addComponent(Graphics);
      for (let i = 0; i < 4500; i++) cells.polygon(corners(i)).fill(cellColours[i % 4]!, 0.8);
    },
    bare(root) {
      const cells = new PixiGraphics();
      for (let i = 0; i < 4500; i++) cells.poly(corners(i)).fill({ color: cellColours[i % 4]!, alpha: 0.8 });
      root.addChild(cells);
    },
  },
  {
    name: '200 round portraits, three masks deep',
    engine(root) {
      let parent = root;
      // Two nested windows of 216 by 480 and 206 by 470, each with a mask; the ellipse on each
      // portrait is the third level.
      for (let depth = 0; depth < 2; depth++) {
        parent = parent.addChild(new GameNode('Window')).setSize(WIDTH - depth * 10, HEIGHT - depth * 10);
        parent.addComponent(Mask);
      }
      for (let i = 0; i < 200; i++) {
        const { x, y } = place(i, 200);
        const round = parent.addChild(new GameNode('Round')).setPosition(x, y).setSize(20, 20);
        round.addComponent(Mask).shape = 'ellipse';
        round.addChild(new GameNode('Face')).setSize(20, 20).addComponent(Sprite).frame = frames[i % 16]!;
      }
    },
    bare(root) {
      let parent = root;
      for (let depth = 0; depth < 2; depth++) {
        const window = parent.addChild(new Container());
        const [width, height] = [WIDTH - depth * 10, HEIGHT - depth * 10];
        // The mask is also a child of what it masks, so it moves along with it when the whole
        // scene is shifted. The rectangle starts at minus half its size because the container's
        // origin is its centre.
        window.mask = window.addChild(
          new PixiGraphics().rect(-width / 2, -height / 2, width, height).fill(0xffffff),
        );
        parent = window;
      }
      for (let i = 0; i < 200; i++) {
        const { x, y } = place(i, 200);
        const round = parent.addChild(new Container({ x, y }));
        round.addChild(new PixiSprite({ texture: textures[i % 16]!, anchor: 0.5, width: 20, height: 20 }));
        round.mask = round.addChild(new PixiGraphics().circle(0, 0, 10).fill(0xffffff));
      }
    },
  },
];

/** The lower quartile, which is little affected by other processes. */
const typical = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 2]!;

/**
 * One competitor in a comparison. A build expects an emptied canvas, and a move needs a build
 * before it, since it shifts the top node that the build made.
 */
interface Side {
  canvas: HTMLCanvasElement;
  build(): void;
  /** Moves everything a little and draws it. */
  move(by: number): void;
  clear(): void;
}

function newCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  document.body.append(canvas);
  return canvas;
}

/** Waits until the GPU or the software renderer has finished. */
function finish(canvas: HTMLCanvasElement): void {
  // The renderer has already made this canvas's context, and asking again for the same type
  // returns that one.
  const gl = canvas.getContext('webgl2')!;
  // Reading a pixel back makes the call wait for the drawing issued before it; one pixel is
  // enough.
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
}

/**
 * Clearing and waiting come before the clock starts, so the removal of the previous scene isn't
 * counted. The last wait comes after the time is taken: the result covers building and issuing the
 * first draw, and the GPU's remainder doesn't leak into the other side's turn.
 */
function timeBuild({ canvas, build, clear }: Side): number {
  clear();
  finish(canvas);
  const start = performance.now();
  build();
  const time = performance.now() - start;
  finish(canvas);
  return time;
}

/**
 * Times one complete frame first and then the issuing of several without waiting. The remainder by
 * 7 keeps the shift small yet different from one draw to the next: frame 10 moves to 3, then to 4,
 * 5, 6, 0 and 1.
 */
function timeDraw({ canvas, move }: Side, frame: number): [draw: number, frame: number] {
  const start = performance.now();
  move(frame % 7);
  finish(canvas);
  const whole = performance.now() - start;
  // Browser timers have a resolution of 0.1 ms, so several frames are measured together.
  const before = performance.now();
  for (let i = 1; i <= DRAWS_AT_ONCE; i++) move((frame + i) % 7);
  const draw = (performance.now() - before) / DRAWS_AT_ONCE;
  finish(canvas);
  return [draw, whole];
}

/** The two sides alternate, so that load on the machine affects both equally. */
function compare(scene: string, engine: Side, bare: Side): BenchRow {
  const times: Record<Exclude<keyof BenchRow, 'scene'>, number[]> = {
    engineBuild: [],
    bareBuild: [],
    engineDraw: [],
    bareDraw: [],
    engineFrame: [],
    bareFrame: [],
  };
  // The first rounds warm up caches and the JIT compiler, as in a running game.
  const start = performance.now();
  // Ends after 15 rounds or once 2.5 seconds have passed, whichever comes first. A round that has
  // begun is finished on both sides.
  for (let round = 0; round < WARM_UP_ROUNDS && performance.now() - start < WARM_UP_MS; round++) {
    timeBuild(engine);
    timeBuild(bare);
  }
  for (let round = 0; round < ROUNDS; round++) {
    times.engineBuild.push(timeBuild(engine));
    times.bareBuild.push(timeBuild(bare));
  }
  // Draws what the last build round left in place, so the builds have to come first.
  for (let frame = 0; frame < FRAMES; frame++) {
    const [engineDraw, engineFrame] = timeDraw(engine, frame);
    const [bareDraw, bareFrame] = timeDraw(bare, frame);
    times.engineDraw.push(engineDraw);
    times.engineFrame.push(engineFrame);
    times.bareDraw.push(bareDraw);
    times.bareFrame.push(bareFrame);
  }
  // Both renderers are reused, so without this the next scene's warm-up would start with removing
  // this one.
  engine.clear();
  bare.clear();
  // Replaces each list by its typical value under the same key. Nine builds and eleven frames both
  // give index 2, the third smallest.
  const row = Object.entries(times).map(([name, values]) => [name, typical(values)]);
  return { scene, ...Object.fromEntries(row) } as BenchRow;
}

async function run(): Promise<BenchRow[]> {
  const engineCanvas = newCanvas();
  const renderer = await PixiRenderer.create({ canvas: engineCanvas, background: '#f5efdc' });
  renderer.resize(WIDTH, HEIGHT, 1, 1);
  const root = GameNode.makeRoot('Root');
  const bareCanvas = newCanvas();
  const bare = new WebGLRenderer();
  await bare.init({
    canvas: bareCanvas,
    width: WIDTH,
    height: HEIGHT,
    antialias: true,
    background: '#f5efdc',
    skipExtensionImports: true,
  });
  const stage = new Container();
  let engineTop: GameNode;
  let bareTop: Container;
  // Nothing is awaited inside the map, so the scenes are measured one after another in a single
  // task.
  return scenes.map(scene =>
    compare(
      scene.name,
      {
        canvas: engineCanvas,
        build() {
          // Kept outside the closure because move shifts the node of the latest build. Shifting
          // this one node moves the whole scene.
          engineTop = root.addChild(new GameNode('Top'));
          scene.engine(engineTop);
          renderChanges(renderer, root);
        },
        move(by) {
          engineTop.x = by;
          renderChanges(renderer, root);
        },
        clear() {
          root.destroyChildren();
          renderChanges(renderer, root);
        },
      },
      {
        canvas: bareCanvas,
        build() {
          // The bare stage has its origin in the top left corner, while the scenes count from the
          // centre. Hence the offset of half the canvas, which move has to add again.
          bareTop = stage.addChild(new Container({ x: WIDTH / 2, y: HEIGHT / 2 }));
          scene.bare(bareTop);
          bare.render(stage);
        },
        move(by) {
          bareTop.x = WIDTH / 2 + by;
          bare.render(stage);
        },
        clear() {
          // Destroys the children of each removed container too. Textures aren't included in these
          // options, so the shared ones remain usable for the next build.
          for (const child of stage.removeChildren()) child.destroy({ children: true });
          bare.render(stage);
        },
      },
    ),
  );
}

// What lands on the window is the promise, so a reader has to await it and also receives a failure
// of the setup through it.
Object.assign(window, { bench: run() });
