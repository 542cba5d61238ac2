import { Assets, type Color, type Frame, GameNode, Sprite, tween } from '../../../engine';
import { palette, shape } from '../../../ui';
import { PORTRAIT_SIZE } from '../markerStyle';

const DOT_RADIUS = 9;
const FIGHTING_DOT = 0xe0a642;
const BATTLE_FRAMES = Array.from({ length: 8 }, (_, i) => `textures/markers/combat_active/${i + 1}`);
const BATTLE_FRAME_SECONDS = 0.1;
const BURST = 0x57514b;
const SMOKE_PUFFS = 14;

/** A traveller without a detailed marker. A fighting one has an amber halo. */
export function buildDot(parent: GameNode, key: string, color: Color, isFighting: boolean): GameNode {
  const { node } = shape(parent, drawing => {
    if (isFighting) {
      drawing
        .circle(0, 0, 2 * DOT_RADIUS)
        .fill(FIGHTING_DOT, 0.45)
        .stroke(FIGHTING_DOT, 3);
    }
    drawing.circle(0, 0, DOT_RADIUS + 5).fill(palette.inkDeep, 0.45);
    drawing.circle(0, 0, DOT_RADIUS + 3).fill(palette.paper);
    drawing.circle(0, 0, DOT_RADIUS).fill(color);
  });
  node.name = `Dot_${key}`;
  return node;
}

/** The looping clash of blades between the two sides of a battle. All battles share its frames. */
export class BattleEffects {
  private frames: readonly Frame[] = [];
  private isRequested = false;

  constructor(private readonly parent: GameNode) {}

  build(key: string): Sprite {
    if (!this.isRequested) void this.load();
    return this.parent
      .addChild(new GameNode(`Battle_${key}`))
      .setSize(110, 162)
      .addComponent(Sprite);
  }

  /** Null while the frames are missing; the battle is then shown without them. */
  getFrame(seconds: number): Frame | null {
    return this.frames[Math.floor(seconds / BATTLE_FRAME_SECONDS) % BATTLE_FRAMES.length] ?? null;
  }

  private async load(): Promise<void> {
    this.isRequested = true;
    const frames = await Promise.all(BATTLE_FRAMES.map(path => Assets.loadFrame(path, 'world_map')));
    if (frames.every(frame => frame !== null)) this.frames = frames;
    else
      console.warn(
        '[WorldMapTilePreview] 战斗帧动画加载失败',
        `战斗动画第${frames.indexOf(null) + 1}帧加载失败`,
      );
  }
}

/** A ring of smoke where a fighter has fallen. It destroys itself. */
export function buildDeathBurst(parent: GameNode): GameNode {
  const node = parent.addChild(new GameNode('CombatantFallen'));
  const radius = 0.55 * PORTRAIT_SIZE;
  const puff = shape(node, drawing => {
    for (let i = 0; i < SMOKE_PUFFS; i++) {
      const angle = (2 * Math.PI * i) / SMOKE_PUFFS;
      const distance = radius * (0.82 + 0.12 * (i % 3));
      const size = radius * (0.24 + 0.07 * ((2 * i) % 5));
      drawing.circle(distance * Math.cos(angle), distance * Math.sin(angle), size).fill(BURST, 0.5);
    }
  }).node.setScale(1.2);
  tween(puff)
    .to(1.15, { scaleX: 1.55, scaleY: 1.55, opacity: 0 })
    .call(() => node.destroy())
    .start();
  return node;
}
