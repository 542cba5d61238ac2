import { type Color, type GameNode, Mask, tween } from '../../engine';
import { addPiece, picture } from '../../ui';

const STRIPE_PATH = 'textures/common/talent/rainbow';
const STRIPE_ANGLE = 28;
/** The sweep stays inside the frame of its host. */
const INSET = 5;
/** The share of a pass in which the stripe fades in, and again out. */
const FADE_SHARE = 0.2;
/** Where a pass begins and ends, in sides of the host from its centre. */
const REACH = { x: 1.2, y: 0.8 };

interface Sweep {
  /** The stripe's size in sides of the host. */
  readonly width: number;
  readonly height: number;
  readonly seconds: number;
  readonly opacity: number;
  readonly tint?: Color;
}

const SWEEPS = {
  rainbow: { width: 2.2, height: 1.4, seconds: 2.8, opacity: 170 },
  golden: { width: 2.3, height: 0.52, seconds: 2.2, opacity: 122, tint: 0xffeba1 },
} as const satisfies Record<string, Sweep>;

/** Marks something of the immortal grade: a stripe of light crosses the host again and again. */
export function lightSweep(host: GameNode, kind: keyof typeof SWEEPS): void {
  const sweep: Sweep = SWEEPS[kind];
  const clip = addPiece(host, 'LightSweep', {}, host.width - 2 * INSET, host.height - 2 * INSET);
  clip.addComponent(Mask);
  const [x, y] = [REACH.x * clip.width, REACH.y * clip.height];
  const { seconds, opacity, tint } = sweep;
  const size = { width: sweep.width * clip.width, height: sweep.height * clip.height };
  const stripe = picture(clip, STRIPE_PATH, { ...size, tint, opacity: 0 }).node;
  stripe.angle = STRIPE_ANGLE;
  const fade = seconds * FADE_SHARE;
  tween(stripe)
    .call(() => stripe.setPosition(-x, -y))
    .parallel(
      tween(stripe).to(seconds, { x, y }),
      tween(stripe)
        .to(fade, { opacity })
        .delay(seconds - 2 * fade)
        .to(fade, { opacity: 0 }),
    )
    .repeat(Infinity)
    .start();
}
