type Status = 'idle' | 'running' | 'success' | 'failed';

const REPORT_SECONDS = 1.6;

/** An asynchronous action that briefly shows its result on its own button. */
export class ReportingAction {
  status: Status = 'idle';
  /** Keeps an older run's timer from clearing a newer run's result. */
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
