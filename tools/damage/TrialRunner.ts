import { type ChildProcess, fork } from 'node:child_process';
import type { Trial, Verdict } from './playDamaged';

/** A trial takes about a second; the rest is for starting the process on a busy machine. */
const DEADLINE_MS = 90_000;

/** Runs trials in a process of their own, because a damaged number can send the game into an endless loop. */
export class TrialRunner {
  trialCount = 0;
  private child: ChildProcess | null = null;

  run(trial: Trial): Promise<Verdict> {
    this.trialCount++;
    this.child ??= fork(new URL('./trialProcess.ts', import.meta.url), { execArgv: ['--import', 'tsx'] });
    const { child } = this;
    return new Promise(resolve => {
      const finish = (verdict: Verdict) => {
        clearTimeout(deadline);
        child.off('message', finish).off('exit', giveUp);
        resolve(verdict);
      };
      const giveUp = () => {
        this.stop();
        finish({ outcome: 'failed', message: 'The game hangs or has run out of memory.' });
      };
      const deadline = setTimeout(giveUp, DEADLINE_MS);
      child.on('message', finish).on('exit', giveUp).send(trial);
    });
  }

  stop(): void {
    this.child?.kill('SIGKILL');
    this.child = null;
  }
}
