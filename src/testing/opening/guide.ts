import { Input } from '../../engine';
import { OpeningGuideService } from '../../hud/services/OpeningGuideService';
import { play } from '../engine';
import { findShown, readScreen } from '../screen';

/** Enough for the opening guide with its scene change and the flight over the map. */
const MAX_ROUNDS = 100;

/** Taps the middle of the lit area, whatever lies there. */
export async function tapSpotlight(): Promise<void> {
  const highlight = findShown('GuideHighlight');
  if (!highlight) throw new Error(`Nothing is lit. On screen: ${readScreen().join(' | ')}`);
  Input.tap(highlight);
  await play();
}

/** Plays the opening guide to its end by tapping only what it shows. `beforeTap` can check every screen on the way. */
export async function followGuide(beforeTap?: () => void): Promise<void> {
  for (let round = 0; OpeningGuideService.getStep() !== 'complete'; round++) {
    if (round === MAX_ROUNDS) throw new Error(`The guide is stuck. On screen: ${readScreen().join(' | ')}`);
    const next = findShown('DialogueBlocker') ?? findShown('GuideHighlight');
    if (next) {
      beforeTap?.();
      Input.tap(next);
    }
    await play();
  }
}
