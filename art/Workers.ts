import { type ChildProcess, fork } from 'node:child_process';
import { createRequire } from 'node:module';
import { availableParallelism } from 'node:os';
import { fileURLToPath, pathToFileURL } from 'node:url';

/** A worker's reply: the file it wrote, or an error. */
export interface JobResult {
  file?: string;
  error?: string;
}

/** A queued or running job. */
export interface QueuedJob {
  /** Lower values run first. It may change while the job is queued. */
  priority: number;
  readonly result: Promise<JobResult>;
}

interface QueueEntry extends QueuedJob {
  readonly worker: string;
  readonly job: object;
  readonly resolve: (result: JobResult) => void;
}

const typescriptLoader = pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;

/** The priority of a job that a request is waiting for. */
const URGENT = -1;

/**
 * One priority queue for all asset jobs, run by a pool of child processes. Each kind of job has a worker module, which
 * receives the job as a message and replies with a `JobResult`.
 */
export class Workers {
  private readonly waiting: QueueEntry[] = [];
  private readonly idle: { worker: string; child: ChildProcess }[] = [];
  private readonly children = new Set<ChildProcess>();
  private busy = 0;
  private isClosed = false;

  constructor(private readonly size = availableParallelism()) {}

  enqueue(worker: string, job: object, priority: number): QueuedJob {
    let resolve!: (result: JobResult) => void;
    const result = new Promise<JobResult>(settle => {
      resolve = settle;
    });
    const entry = { worker, job, priority, result, resolve };
    this.waiting.push(entry);
    // Deferred, so that jobs queued together start by priority and not in call order.
    queueMicrotask(() => this.pump());
    return entry;
  }

  hurry(queued: QueuedJob): void {
    queued.priority = URGENT;
    this.pump();
  }

  /** Kills all workers. An interrupted job leaves no file that could be mistaken for a result. */
  close(): void {
    this.isClosed = true;
    this.waiting.length = 0;
    for (const child of this.children) child.kill();
  }

  private pump(): void {
    while (this.waiting.length && !this.isClosed) {
      const next = this.waiting.reduce((first, entry) => (entry.priority < first.priority ? entry : first));
      // An urgent job gets one extra worker, so that it doesn't wait for slow jobs that occupy every core.
      if (this.busy >= this.size + (next.priority === URGENT ? 1 : 0)) return;
      this.waiting.splice(this.waiting.indexOf(next), 1);
      void this.serve(next);
    }
    if (this.busy || this.waiting.length) return;
    for (const { child } of this.idle.splice(0)) child.disconnect();
  }

  private async serve({ worker, job, resolve }: QueueEntry): Promise<void> {
    this.busy++;
    const child = this.takeChild(worker);
    const result = await runJob(child, job);
    if (child.connected) this.idle.push({ worker, child });
    this.busy--;
    resolve(result);
    // Deferred, so that follow-up jobs are queued before the idle workers are released.
    setImmediate(() => this.pump());
  }

  private takeChild(worker: string): ChildProcess {
    const index = this.idle.findIndex(entry => entry.worker === worker);
    if (index >= 0) return this.idle.splice(index, 1)[0]!.child;
    const child = fork(fileURLToPath(new URL(worker, import.meta.url)), {
      execArgv: ['--import', typescriptLoader],
    });
    this.children.add(child);
    child.on('exit', () => this.children.delete(child));
    return child;
  }
}

function runJob(child: ChildProcess, job: object): Promise<JobResult> {
  return new Promise(resolve => {
    const finish = (result: JobResult) => {
      child.off('message', finish);
      child.off('exit', onExit);
      resolve(result);
    };
    const onExit = (code: number | null) => finish({ error: `worker ended (${code})` });
    child.on('message', finish);
    child.on('exit', onExit);
    child.send(job);
  });
}
