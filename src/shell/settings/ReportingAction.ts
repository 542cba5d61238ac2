type Status = 'idle' | 'running' | 'success' | 'failed';

const REPORT_SECONDS = 1.6;

/** Something that takes a while and says on its own button how it went, for a moment. */
export class ReportingAction {
  status: Status = 'idle';
  /** A newer run keeps its report when the older one's time is over. */
  private run = 0;

  constructor(
    private readonly changed: () => void,
    private readonly after: (callback: () => void, seconds: number) => void,
  ) {}

  begin(): void {
    this.run++;
    this.status = 'running';
    this.changed();
  }

  report(status: 'success' | 'failed'): void {
    const run = this.run;
    this.status = status;
    this.changed();
    this.after(() => {
      if (run !== this.run) return;
      this.status = 'idle';
      this.changed();
    }, REPORT_SECONDS);
  }
}
