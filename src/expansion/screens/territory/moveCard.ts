/*
 * Draws one card for a move between two places, whether it is planned or has begun. The caller
 * passes both ends with their aura, and the target's figure is coloured by whether it is at least
 * as good as the origin's. With a schedule the card shows a progress bar worked out from the game
 * clock at drawing time; without one, a divider takes its place.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { card, column, divider, grow, type Item, palette, progressBar, row } from '../../../ui';
import { goodOrBad, line, sitePicture } from './territoryPieces';

interface Place {
  readonly name: string;
  readonly aura: number;
}

interface Schedule {
  readonly startedAtMonth: number;
  readonly completesAtMonth: number;
}

export interface Move {
  readonly title: string;
  /** The map picture of what moves. */
  readonly picturePath: string;
  readonly from: Place;
  readonly to: Place;
  /** Set once the move has begun. */
  readonly schedule?: Schedule | null;
  readonly items: readonly Item[];
}

/**
 * Rounds a begun month up and never goes below 0: with completion at 14 and the clock at 12.5, 2
 * months remain.
 */
export function getRemainingMonths({ completesAtMonth }: Schedule): number {
  return Math.max(0, Math.ceil(completesAtMonth - GameTimeService.totalMonths));
}

/**
 * The divisor is at least 1, so a schedule of no length gives no division by zero. From month 10
 * to 14, at month 11, 3 months remain and the result is 1 - 3/4 = 0.25.
 */
function getProgress(schedule: Schedule): number {
  return 1 - getRemainingMonths(schedule) / Math.max(1, schedule.completesAtMonth - schedule.startedAtMonth);
}

/** The move of the headquarters or of a branch, planned or under way. */
export function moveCard(parent: GameNode, { title, picturePath, from, to, schedule, items }: Move): void {
  const end = (name: string, aura: Item) =>
    grow(slot => column(slot, { gap: 8 }, [line(name, 'label'), aura]));
  card(parent, { align: 'center', justify: 'center', padding: 32, gap: 22 }, [
    line(title, 'heading'),
    sitePicture(picturePath, 240),
    slot =>
      row(slot, { gap: 16 }, [
        end(from.name, line(`当前灵气 ${from.aura}`, 'detail')),
        line('迁往', 'label', palette.accent),
        end(to.name, line(`目标灵气 ${to.aura}`, 'detail', goodOrBad(to.aura >= from.aura))),
      ]),
    schedule ? slot => progressBar(slot, getProgress(schedule), { color: palette.gold }) : divider(),
    ...items,
  ]);
}
