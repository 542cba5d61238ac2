/*
 * Pins down the order in which nodes and components come to life, run and end, and how timers,
 * coordinates and scene changes behave around that. Recorder components write each hook call to a
 * shared log, and take() hands out what was logged since the last look, so every expectation
 * covers just the steps before it. Most tests hang nodes under SceneDirector.overlay, because
 * hooks run only for nodes that are shown, and advance time with Engine.step. The scene is cleared
 * after each test, so that its nodes do not run in the next.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Component } from './Component';
import { Engine } from './Engine';
import { GameNode } from './GameNode';
import { EditBox } from './input/EditBox';
import { SceneDirector } from './SceneDirector';
import { Time } from './Time';

let log: string[] = [];

class Recorder extends Component {
  protected override onLoad() {
    log.push(`load ${this.node.name}`);
  }
  protected override onEnable() {
    log.push(`enable ${this.node.name}`);
  }
  protected override start() {
    log.push(`start ${this.node.name}`);
  }
  protected override update() {
    log.push(`update ${this.node.name}`);
  }
  protected override onDisable() {
    log.push(`disable ${this.node.name}`);
  }
  protected override onDestroy() {
    log.push(`destroy ${this.node.name}`);
  }
}

function take(): string[] {
  const taken = log;
  log = [];
  return taken;
}

beforeEach(() => {
  Engine.bootHeadless();
  log = [];
});
afterEach(() => {
  SceneDirector.clear();
  vi.restoreAllMocks();
});

describe('life cycle', () => {
  it('loads a whole subtree when it is shown first, starts it before its first update', () => {
    const panel = new GameNode('panel');
    panel.addComponent(Recorder);
    const hidden = panel.addChild(new GameNode('hidden'));
    hidden.active = false;
    hidden.addComponent(Recorder);
    panel.addChild(new GameNode('row')).addComponent(Recorder);
    expect(take()).toEqual([]);

    SceneDirector.overlay.addChild(panel);
    // The whole subtree is loaded before any of it is enabled, so an onEnable can rely on its
    // siblings and children being loaded. The inactive node is left out until it is shown itself.
    expect(take()).toEqual(['load panel', 'load row', 'enable panel', 'enable row']);
    Engine.step();
    expect(take()).toEqual(['start panel', 'start row', 'update panel', 'update row']);

    panel.active = false;
    panel.active = true;
    hidden.active = true;
    Engine.step();
    // Hiding and showing take effect at once, not at the next frame, and neither load nor start
    // runs a second time. The hidden node is updated last although it stands before the row among
    // the children, as it was enabled later.
    expect(take()).toEqual([
      ...['disable panel', 'disable row', 'enable panel', 'enable row'],
      ...['load hidden', 'enable hidden', 'start hidden', 'update panel', 'update row', 'update hidden'],
    ]);

    panel.destroy();
    // Every component in the subtree is disabled before the first is destroyed, so an onDisable
    // still finds its neighbours alive.
    expect(take()).toEqual([
      ...['disable panel', 'disable hidden', 'disable row'],
      ...['destroy panel', 'destroy hidden', 'destroy row'],
    ]);
    Engine.step();
    expect(take()).toEqual([]);
  });

  it('takes components added, hidden and destroyed within the hooks of others', () => {
    class Builder extends Component {
      protected override onLoad() {
        // The outer node is already shown, so the inner one is loaded and enabled right here,
        // before this onLoad returns.
        this.node.addChild(new GameNode('inner')).addComponent(Recorder);
        this.node.addComponent(Recorder);
      }
      protected override start() {
        this.node.getChild('inner')!.destroy();
        this.node.active = false;
      }
    }
    const node = SceneDirector.overlay.addChild(new GameNode('outer'));
    node.addComponent(Builder);
    expect(take()).toEqual(['load inner', 'enable inner', 'load outer', 'enable outer']);
    Engine.step();
    // Builder starts after the two recorders that its onLoad added, hence both starts come before
    // the destruction. No update follows, since by then one node is gone and the other hidden.
    expect(take()).toEqual(['start inner', 'start outer', 'disable inner', 'destroy inner', 'disable outer']);
  });

  it('lets no exception stop the frame or the others', async () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    class Broken extends Component {
      protected override onLoad() {
        throw new Error('load');
      }
      /**
       * Being async, this hook rejects a promise instead of throwing, so a plain try/catch around
       * the call would miss it.
       */
      protected override async start() {
        throw new Error('start');
      }
      protected override update() {
        throw new Error('update');
      }
    }
    const node = SceneDirector.overlay.addChild(new GameNode('node'));
    node.addComponent(Broken);
    node.addComponent(Recorder);
    take();
    Engine.step();
    Engine.step();
    expect(take()).toEqual(['start node', 'update node', 'update node']);
    // Lets the rejection of the async start reach its handler before the errors are counted.
    await Promise.resolve();
    // One from onLoad, one from start and one from update in each of the two frames. A failed
    // onLoad does not keep the later hooks from running.
    expect(error).toHaveBeenCalledTimes(4);
  });

  it('destroys at once, so that a name is free in the same call, also inside the own handler', () => {
    const parent = SceneDirector.overlay.addChild(new GameNode('parent'));
    const rebuild = () => {
      const heard: string[] = [];
      const row = parent.addChild(new GameNode('row'));
      row.addComponent(Recorder);
      row.on('textChanged', () => {
        // Destroys the very node whose event is being handled. The second listener must then stay
        // silent, which is why only 'first' is heard.
        parent.destroyChildren();
        expect(row.isValid).toBe(false);
        parent.addChild(new GameNode('row')).name = 'row';
        heard.push('first');
      });
      row.on('textChanged', () => heard.push('second'));
      row.emit('textChanged', row.addComponent(EditBox));
      return { row, heard };
    };
    const { row, heard } = rebuild();
    expect(heard).toEqual(['first']);
    expect(parent.children.length).toBe(1);
    expect(parent.getChild('row')).not.toBe(row);
    expect(() => row.addChild(new GameNode())).toThrow('destroyed');
    // Destroying a node twice does no harm.
    row.destroy();
  });

  it('lets hooks destroy others, or save a node, while the subtree goes', () => {
    class Farewell extends Component {
      protected override onDestroy() {
        // The parent can still be reached in onDestroy, though it is being destroyed itself.
        const page = this.node.parent!;
        page.getChild('popup')?.destroy();
        const music = page.getChild('music');
        if (music) SceneDirector.addPersistentRoot(music);
        // Calls destroy on a page that is already going, which must neither recurse nor run hooks
        // twice.
        page.destroy();
      }
    }
    const page = SceneDirector.overlay.addChild(new GameNode('page'));
    page.addChild(new GameNode('button')).addComponent(Farewell);
    const popup = page.addChild(new GameNode('popup'));
    popup.addComponent(Recorder);
    const music = page.addChild(new GameNode('music'));
    take();
    page.destroy();
    // The popup is destroyed from within the button's hook and is also part of the page, yet each
    // of its hooks runs once.
    expect(take()).toEqual(['disable popup', 'destroy popup']);
    expect([page, popup, music].map(node => node.isValid)).toEqual([false, false, true]);
    // The music now lives outside the page, so it has to be destroyed on its own.
    music.destroy();
    expect(music.isValid).toBe(false);
  });

  it('keeps a list of children that was handed out as it was', () => {
    const parent = new GameNode();
    for (const name of ['a', 'b', 'c']) parent.addChild(new GameNode(name));
    const seen: string[] = [];
    // If destroying a child shortened this same array, the loop would skip 'b' and see only 'a'
    // and 'c'.
    for (const child of parent.children) {
      seen.push(child.name);
      child.destroy();
    }
    expect(seen).toEqual(['a', 'b', 'c']);
    expect(parent.children).toEqual([]);
  });

  it('counts timers only while their component runs, and ends them with it', () => {
    const node = SceneDirector.overlay.addChild(new GameNode());
    const recorder = node.addComponent(Recorder);
    const calls: string[] = [];
    recorder.scheduleOnce(() => calls.push('once'), 0.3);
    recorder.schedule(() => calls.push('each'), 0.2);
    const cancel = recorder.schedule(() => calls.push('never'), 0.1);
    cancel();
    const step = (times: number) => {
      for (let i = 0; i < times; i++) Engine.step(0.1);
    };
    step(2);
    node.active = false;
    step(10);
    node.active = true;
    step(2);
    // The first two steps reach 0.2 s and fire 'each'. The ten hidden steps count for nothing, so
    // the next two reach 0.3 s for 'once' and 0.4 s for the second 'each'.
    expect(calls).toEqual(['each', 'once', 'each']);
    node.destroy();
    step(5);
    expect(calls.length).toBe(3);
  });

  it('runs next-frame callbacks in order, though their panel is hidden meanwhile', () => {
    const panel = SceneDirector.overlay.addChild(new GameNode());
    const order: number[] = [];
    Time.nextFrame(() => order.push(1));
    Time.nextFrame(() => {
      order.push(2);
      // A callback added while callbacks run waits for the following frame, so one that renews
      // itself cannot keep a frame from ending.
      Time.nextFrame(() => order.push(3));
    });
    panel.active = false;
    Engine.step();
    expect(order).toEqual([1, 2]);
    Engine.step();
    expect(order).toEqual([1, 2, 3]);
  });
});

describe('places', () => {
  it('converts between the world and a turned, scaled, nested node', () => {
    const outer = new GameNode().setPosition(100, 50).setScale(2);
    outer.angle = 90;
    const inner = outer.addChild(new GameNode()).setPosition(10, 0).setSize(4, 2);
    const world = inner.toWorld(5, 0);
    // The point is (15, 0) in the outer node, (30, 0) once scaled, (0, 30) once turned, and (100,
    // 80) after the shift by (100, 50).
    expect([world.x, world.y]).toEqual([expect.closeTo(100), expect.closeTo(80)]);
    const back = inner.toLocal(world.x, world.y);
    expect([back.x, back.y]).toEqual([expect.closeTo(5), expect.closeTo(0)]);
    const bounds = inner.worldBounds();
    // The inner node is centred on its position, so it covers 8 to 12 by -1 to 1 in the outer one.
    // Scaling makes that 8 by 4, and the quarter turn swaps the sides.
    expect([bounds.x, bounds.y, bounds.width, bounds.height].map(Math.round)).toEqual([98, 66, 4, 8]);
  });
});

describe('scenes', () => {
  it('changes scenes, keeps what is persistent, ignores what comes too late', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const launched: string[] = [];
    const stop = SceneDirector.onLaunched(name => launched.push(name));
    let finishSlow = () => {};
    let slowScene: GameNode | null = null;
    SceneDirector.register('first', scene => void scene.addChild(new GameNode('Canvas')));
    SceneDirector.register('second', () => {});
    SceneDirector.register('broken', () => Promise.reject(new Error('no picture')));
    SceneDirector.register('slow', scene => {
      slowScene = scene;
      return new Promise(resolve => {
        // Leaves the scene loading until the test calls finishSlow, which stands for the latest
        // load of it.
        finishSlow = resolve;
      });
    });

    expect(await SceneDirector.load('first')).toBe(true);
    const kept = SceneDirector.scene!.addChild(new GameNode('kept'));
    // Takes the node out of the first scene, so that it outlives the change to the second.
    SceneDirector.addPersistentRoot(kept);
    // Nobody finishes this load, so it ends by its timeout and its half-built scene is destroyed.
    expect(await SceneDirector.load('slow', { timeoutSeconds: 0.01 })).toBe(false);
    expect(slowScene!.isValid).toBe(false);
    expect(await SceneDirector.load('broken')).toBe(false);
    expect(await SceneDirector.load('nowhere')).toBe(false);
    // A load that times out, fails or names an unknown scene leaves the current one in place.
    expect(SceneDirector.sceneName).toBe('first');

    const overtaken = SceneDirector.load('slow');
    expect(await SceneDirector.load('second')).toBe(true);
    finishSlow();
    // The slow scene does finish, but a newer load has won meanwhile. It must not replace 'second'
    // or be announced as launched.
    expect(await overtaken).toBe(false);
    expect(SceneDirector.sceneName).toBe('second');
    expect(kept.activeInHierarchy).toBe(true);
    expect(launched).toEqual(['first', 'second']);
    stop();
  });
});
