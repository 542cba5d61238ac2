import { groupBy } from '../../src/base/groupBy';
import { pickOne, pickWeighted } from '../../src/base/random';
import type { Target } from './targets';

/** Picks among targets, preferring those it has picked least. */
export class TargetChooser {
  private readonly tries = new Map<string, number>();
  private readonly exitKeys = new Set<string>();

  constructor(private readonly random: () => number) {}

  /** Picks a group first, so that forty rows of a list don't crowd out the one button beside them. */
  choose(targets: readonly Target[]): Target {
    const groups = [...groupBy(targets, target => target.group).values()];
    const group = pickWeighted(
      this.random,
      groups.map(value => ({ value, weight: Math.max(...value.map(target => this.weightOf(target))) })),
    )!;
    const target = pickWeighted(
      this.random,
      group.map(value => ({ value, weight: this.weightOf(value) })),
    )!;
    this.tries.set(target.key, (this.tries.get(target.key) ?? 0) + 1);
    return target;
  }

  /** Often a target that closed a window when last tapped; otherwise any, however often it has been tried. */
  chooseExit(targets: readonly Target[]): Target {
    const exits = targets.filter(target => this.exitKeys.has(target.key));
    if (exits.length > 0 && this.random() < 0.5) return pickOne(this.random, exits)!;
    const groups = [...groupBy(targets, target => target.group).values()];
    return pickOne(this.random, pickOne(this.random, groups)!)!;
  }

  /** Windows share their backdrop's key, and not every backdrop closes its window, so the last tap decides. */
  noteExit({ key }: Target, hasClosed: boolean): void {
    if (hasClosed) this.exitKeys.add(key);
    else this.exitKeys.delete(key);
  }

  get triedCount(): number {
    return this.tries.size;
  }

  private weightOf({ key }: Target): number {
    return 1 / (1 + (this.tries.get(key) ?? 0)) ** 2;
  }
}
