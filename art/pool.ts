/*
 * Spreads jobs over forked processes, where each loop takes the next job from a shared queue only
 * after its child has answered the last one.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { Answer, Job } from './worker';

/** Runs the jobs on all cores, the first ones first; each answer comes back as soon as it is there. */
export async function runJobs<T extends Job>(
  jobs: T[],
  onAnswer: (job: T, answer: Answer) => void,
): Promise<void> {
  const queue = [...jobs];
  const count = Math.min(availableParallelism(), queue.length);
  await Promise.all(
    Array.from({ length: count }, async () => {
      let child: ChildProcess | undefined;
      for (let job = queue.shift(); job; job = queue.shift()) {
        child ??= fork(fileURLToPath(new URL('./worker.ts', import.meta.url)));
        const answer = await ask(child, job);
        // Only a dead child is replaced, by a fork at the next job; its failed job is reported,
        // not repeated. Other errors leave the child in use.
        if (answer.error?.startsWith('worker ended')) child = undefined;
        onAnswer(job, answer);
      }
      child?.disconnect();
    }),
  );
}

function ask(child: ChildProcess, job: Job): Promise<Answer> {
  return new Promise(resolve => {
    // Removes both listeners, because the same child serves later jobs and old ones would pile up.
    const finish = (answer: Answer) => {
      child.off('message', finish);
      child.off('exit', onExit);
      resolve(answer);
    };
    const onExit = (code: number | null) => finish({ error: `worker ended (${code})` });
    child.on('message', finish);
    child.on('exit', onExit);
    child.send(job);
  });
}
