import { Time } from '../../../engine';

/** A second tap this early is the tail of a double tap, not a decision. */
const EARLIEST_MS = 400;
const LATEST_MS = 5000;

/** A confirmation by tapping the same button again. One target is armed at a time. */
export class SecondTap {
  private armed: { id: string; at: number } | null = null;

  isArmed(id: string): boolean {
    return this.getAge(id) <= LATEST_MS;
  }

  tap(id: string): 'armed' | 'ignored' | 'confirmed' {
    if (this.getAge(id) < EARLIEST_MS) return 'ignored';
    this.armed = this.isArmed(id) ? null : { id, at: Time.now() };
    return this.armed ? 'armed' : 'confirmed';
  }

  private getAge(id: string): number {
    return this.armed?.id === id ? Time.now() - this.armed.at : Infinity;
  }
}
