import { GameTimeService } from '../../src/core/time/GameTimeService';

/** The warning that settings are kept only in memory, which is as intended here. */
const EXPECTED_WARNING = '[PlatformStorage]';

/** Collects the game's console warnings and errors: each distinct one once, with its count and first date. */
export class WarningLog {
  private readonly entries = new Map<string, { count: number; date: string }>();
  firstError: string | null = null;

  /** Takes over the console and returns the function that restores it. */
  capture(): () => void {
    const { info, warn, error } = console;
    console.info = () => {};
    console.warn = (...parts) => this.add('warn', parts);
    console.error = (...parts) => this.add('error', parts);
    return () => Object.assign(console, { info, warn, error });
  }

  get isEmpty(): boolean {
    return this.entries.size === 0;
  }

  format(): string[] {
    if (this.isEmpty) return ['No warnings, no errors.'];
    return [...this.entries].map(([text, { count, date }]) => `${count} x ${text}   (first ${date})`);
  }

  private add(level: 'warn' | 'error', parts: unknown[]): void {
    const text = parts
      .map(part => (part instanceof Error ? (part.stack ?? part.message) : String(part)))
      .join(' ');
    if (level === 'warn' && text.startsWith(EXPECTED_WARNING)) return;
    if (level === 'error') this.firstError ??= text;
    // Warnings that differ only in a duration count as one.
    const key = `${level}: ${text.replace(/\d+(\.\d+)?ms/g, '… ms')}`;
    const entry = this.entries.get(key) ?? { count: 0, date: GameTimeService.formatDate() };
    entry.count++;
    this.entries.set(key, entry);
  }
}
