import { ToastCenter } from '../../core/log/ToastCenter';
import { type GameSpeed, GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, type Graphics, type Sprite } from '../../engine';
import { AlwaysInReach, onTap, palette, picture, shape } from '../../ui';
import { HudPart } from '../HudPart';

/** `turning` is the speed of the ring, in degrees per second. */
const SPEEDS: readonly { name: string; speed: GameSpeed; turning: number }[] = [
  { name: 'pause', speed: 0, turning: 0 },
  { name: 'speed_one', speed: 1, turning: 60 },
  { name: 'speed_two', speed: 2, turning: 140 },
];
const BUTTON_SIZE = 34;
const BUTTON_DISTANCE = 96;
/** Taps during a running game are hasty, so these buttons tolerate more movement. */
const MOVE_LIMIT = 20;
const UNCHOSEN = { tint: 0xc8b996, opacity: 235 };
const CHOSEN_SCALE = 1.35;

const RING_COLOR = 0xd6aa4f;
const RING_RADIUS = (BUTTON_SIZE / 2) * CHOSEN_SCALE + 8;
/** The ring is a short arc with a bead at its leading end. */
const RING_HALF_ARC = Math.PI / 6;

/** Two bars, or as many arrow heads as the speed. */
function drawSign(drawing: Graphics, speed: GameSpeed): void {
  if (speed === 0) drawing.rect(-10, -12, 7, 24).rect(3, -12, 7, 24);
  for (let head = 0; head < speed; head++) {
    const x = (head - speed / 2) * 14;
    drawing.polygon([x, 12, x + 14, 0, x, -12]);
  }
  drawing.fill(palette.white);
}

/** Pause and two speeds; a ring turns round the chosen one while time flows. */
export class TimeControl extends HudPart {
  private ring!: Graphics;
  private buttons: { speed: GameSpeed; turning: number; face: Sprite }[] = [];

  override create(): void {
    const plate = this.hub.bottomBar.node.addChild(new GameNode('timi_bg'));
    plate.addComponent(AlwaysInReach);
    picture(plate, 'textures/sect_base/mud/time_plate', {
      width: 320,
      height: 96,
      fallback: (drawing, width, height) =>
        drawing
          .roundRect(-width / 2, -height / 2, width, height, height / 2)
          .fill(palette.bark)
          .stroke(palette.gold, 3),
    });
    this.ring = shape(
      plate,
      drawing =>
        drawing
          .circle(0, 0, RING_RADIUS)
          .stroke(RING_COLOR, 2, 0.35)
          .arc(0, 0, RING_RADIUS, -RING_HALF_ARC, RING_HALF_ARC)
          .stroke(RING_COLOR, 4)
          .circle(RING_RADIUS * Math.cos(RING_HALF_ARC), RING_RADIUS * Math.sin(RING_HALF_ARC), 4)
          .fill(RING_COLOR),
      0,
      0,
      'TimeSpeedRing',
    );
    this.buttons = SPEEDS.map(({ name, speed, turning }, index) => {
      const x = (index - 1) * BUTTON_DISTANCE;
      const hit = plate.addChild(new GameNode(`TimeSpeedHit_${speed}`)).setPosition(x, 0);
      hit.setSize(BUTTON_DISTANCE, BUTTON_DISTANCE);
      onTap(hit, () => this.choose(speed), { moveLimit: MOVE_LIMIT, gapMs: 0 });
      const path = `textures/sect_base/mud/${name}`;
      return {
        speed,
        turning,
        face: picture(plate, path, {
          name,
          x,
          width: BUTTON_SIZE,
          height: BUTTON_SIZE,
          fallback: drawing => drawSign(drawing, speed),
        }),
      };
    });
  }

  override bind(): void {
    this.watch(GameTimeService.onSpeedChanged(() => this.refresh()));
  }

  override refresh(): void {
    const chosen = this.getChosen();
    for (const button of this.buttons) {
      const isChosen = button === chosen;
      button.face.tint = isChosen ? palette.white : UNCHOSEN.tint;
      button.face.node.opacity = isChosen ? 255 : UNCHOSEN.opacity;
      button.face.node.setScale(isChosen ? CHOSEN_SCALE : 1);
    }
    this.ring.node.active = chosen !== undefined;
    if (chosen) this.ring.node.x = chosen.face.node.x;
  }

  override update(deltaSeconds: number): void {
    if (!GameTimeService.isFlowing()) return;
    const { node } = this.ring;
    node.angle = (node.angle + (this.getChosen()?.turning ?? 0) * deltaSeconds) % 360;
  }

  private choose(speed: GameSpeed): void {
    GameTimeService.setSpeed(speed);
    // An open panel holds the clock, so the button would seem to do nothing.
    if (speed > 0 && this.hub.panels.selected !== null) ToastCenter.show('关闭面板后，时间才会流动');
  }

  /** Undefined at a speed that has no button. */
  private getChosen() {
    return this.buttons.find(({ speed }) => speed === GameTimeService.speed);
  }
}
