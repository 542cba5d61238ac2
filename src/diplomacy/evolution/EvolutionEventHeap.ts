import type { ForceRosterMember } from '../../world/rosters/ForceRosterMember';

/** The next thing that can happen to a member, or a force's next recruitment pass. */
export type EvolutionEvent = { readonly key: string; readonly month: number } & (
  | { readonly member: ForceRosterMember }
  | { readonly forceId: string }
);

export const getMemberEventKey = (memberId: string) => `member:${memberId}`;

/** Sorts after every member key, so that a force counts its members after the month's deaths. */
export const getForceEventKey = (forceId: string) => `zforce:${forceId}`;

function comesBefore(a: EvolutionEvent, b: EvolutionEvent): boolean {
  return a.month < b.month || (a.month === b.month && a.key < b.key);
}

/** A binary min-heap ordered by month, then key. It holds at most one event for each key. */
export class EvolutionEventHeap {
  private readonly items: EvolutionEvent[] = [];
  private readonly positions = new Map<string, number>();

  peek(): EvolutionEvent | undefined {
    return this.items[0];
  }

  pop(): EvolutionEvent | undefined {
    const first = this.peek();
    if (first) this.remove(first.key);
    return first;
  }

  /** Replaces the key's event. A month that isn't finite only removes it. */
  set(event: EvolutionEvent): void {
    this.remove(event.key);
    if (Number.isFinite(event.month)) this.insertAt(this.items.length, event);
  }

  remove(key: string): void {
    const index = this.positions.get(key);
    if (index === undefined) return;
    this.positions.delete(key);
    const last = this.items.pop()!;
    if (index < this.items.length) this.insertAt(index, last);
  }

  /** Fills a free index with the event, sifting it up or down to its place. */
  private insertAt(freeIndex: number, event: EvolutionEvent): void {
    const { items } = this;
    let index = freeIndex;
    while (index > 0) {
      const parent = (index - 1) >> 1;
      if (!comesBefore(event, items[parent])) break;
      this.put(index, items[parent]);
      index = parent;
    }
    for (let left = 2 * index + 1; left < items.length; left = 2 * index + 1) {
      const child = left + 1 < items.length && comesBefore(items[left + 1], items[left]) ? left + 1 : left;
      if (!comesBefore(items[child], event)) break;
      this.put(index, items[child]);
      index = child;
    }
    this.put(index, event);
  }

  private put(index: number, event: EvolutionEvent): void {
    this.items[index] = event;
    this.positions.set(event.key, index);
  }
}
