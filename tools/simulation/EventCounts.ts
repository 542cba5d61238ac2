/*
 * Compares the ids running at each update with those of the update before, so an event that begins
 * and ends between two updates is not counted.
 */
import { EVENTS } from './eventTable';
import { formatTable } from './formatTable';

/** Counts how many world events of each kind have begun and ended. */
export class EventCounts {
  private readonly counts = EVENTS.map(event => ({ event, begun: 0, running: new Set<string>() }));

  update(): void {
    for (const count of this.counts) {
      const running = new Set(count.event.listRunning());
      for (const id of running) if (!count.running.has(id)) count.begun++;
      count.running = running;
    }
  }

  format(): string[] {
    // Five begun with two still running means three ended.
    const rows = this.counts.map(({ event, begun, running }) => [event.name, begun, begun - running.size]);
    return formatTable(['Event', 'begun', 'ended'], rows);
  }
}
