import { ToastCenter } from '../../core/log/ToastCenter';
import { Assets, BlockInput, GameNode, SceneDirector, tween, View } from '../../engine';
import type { BreakthroughResult } from '../../growth/cultivation/BreakthroughService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import { releaseWith } from '../../ui';
import { tribulationShifts } from '../../ui/places/tribulationFrames';
import { fitNodeToVisibleSize } from '../../ui/ScreenAdapter';
import { describeOutcome } from './breakthroughTexts';
import { type TribulationFrame, TribulationStage } from './TribulationStage';
import { curtain } from './tribulationScenery';

const FADE_OUT_SECONDS = 0.35;

type Outcome = keyof typeof tribulationShifts;
type FrameSets = Record<Outcome, TribulationFrame[]>;

const heldFrames = new WeakMap<GameNode, Promise<FrameSets>>();

/** Both outcomes begin with the first frames of the success set. Frames that fail to load are left out. */
async function loadFrames(outcome: Outcome): Promise<TribulationFrame[]> {
  const load = async (number: number) => {
    const set = number in tribulationShifts[outcome] ? outcome : 'success';
    const name = `tribulation_${set}_${String(number).padStart(2, '0')}`;
    const path = `textures/common/tribulation/${set}/${name}`;
    const picture = await Assets.loadFrame(path, 'resources', { keepsPixels: true });
    if (!picture) return [];
    Assets.retain(picture);
    return [{ number, picture, shift: tribulationShifts[set][number] }];
  };
  const numbers = Object.keys(tribulationShifts.success).map(Number);
  return (await Promise.all(numbers.map(load))).flat();
}

/** Loads the frames of both outcomes once, and keeps them in memory until `owner` is hidden. */
export function preloadTribulationFrames(owner: GameNode): Promise<FrameSets> {
  const held = heldFrames.get(owner);
  if (held) return held;
  const loading = Promise.all([loadFrames('success'), loadFrames('failure')]).then(([success, failure]) => ({
    success,
    failure,
  }));
  heldFrames.set(owner, loading);
  releaseWith(owner, async () => {
    heldFrames.delete(owner);
    for (const { picture } of Object.values(await loading).flat()) Assets.release(picture);
  });
  return loading;
}

/**
 * Covers the whole window and holds back input and toasts, until it is destroyed or `owner` is hidden. It is opaque from
 * its first frame, because the member's card behind it already shows the outcome.
 */
function addCover(owner: GameNode): GameNode {
  const cover = (SceneDirector.scene ?? SceneDirector.overlay).addChild(
    new GameNode('TribulationFrameAnimation'),
  );
  fitNodeToVisibleSize(cover);
  cover.addComponent(BlockInput);
  curtain(cover, View.visibleWidth / 2);
  releaseWith(cover, ToastCenter.hold());
  releaseWith(
    cover,
    View.onResized(() => fitNodeToVisibleSize(cover)),
  );
  releaseWith(
    cover,
    releaseWith(owner, () => cover.destroy()),
  );
  return cover;
}

/**
 * Shows an attempt that has already been decided and applied. `before` is a copy of the member from before it, since a
 * longer life changes the portrait. Resolves to true when the result is due, and to false when `owner` was hidden first.
 */
export async function playTribulationAnimation(
  owner: GameNode,
  before: DiscipleRecord,
  result: BreakthroughResult,
): Promise<boolean> {
  const { realm } = before;
  const { succeeded } = result;
  const cover = addCover(owner);
  const frames = (await preloadTribulationFrames(owner))[succeeded ? 'success' : 'failure'];
  if (!cover.isValid) return false;
  if (frames.length === 0) {
    console.error('[MemberPanelView] 渡劫帧动画资源为空，跳过动画并继续显示结算。');
    cover.destroy();
    return true;
  }
  const stage = new TribulationStage(cover, {
    frames,
    succeeded,
    member: before,
    challenge: `${getRealmName(realm)} → ${getRealmName(realm + 1)}`,
    outcome: describeOutcome(result),
  });
  await tween(stage).to(stage.duration, { time: stage.duration }).start().finished();
  if (!cover.isValid) return false;
  tween(cover)
    .to(FADE_OUT_SECONDS, { opacity: 0 })
    .call(() => cover.destroy())
    .start();
  return true;
}
