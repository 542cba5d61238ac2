import { type ChildProcess, fork } from 'node:child_process';
import { createRequire } from 'node:module';
import { availableParallelism } from 'node:os';
import { fileURLToPath, pathToFileURL } from 'node:url';

/** What a worker says when it is done: the file it made, or why there is none. */
export interface Answer {
  file?: string;
  error?: string;
}

/** A job that waits for a worker, or has one. */
export interface Order {
  /** The smaller, the sooner its turn comes; it may change while the order waits. */
  need: number;
  readonly answer: Promise<Answer>;
}

interface Ticket extends Order {
  readonly worker: string;
  readonly job: object;
  readonly resolve: (answer: Answer) => void;
}

const typescriptLoader = pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;

/** Somebody is waiting for the result right now. */
const URGENT = -1;

/**
 * One queue for all that is drawn, on as many cores as it may use. Each kind of job has a module that a child process runs: it gets the
 * job as a message and sends an `Answer`.
 */
export class Workers {
  private readonly waiting: Ticket[] = [];
  private readonly resting: { worker: string; child: ChildProcess }[] = [];
  private readonly children = new Set<ChildProcess>();
  private busy = 0;
  private isClosed = false;

  constructor(private readonly size = availableParallelism()) {}

  order(worker: string, job: object, need: number): Order {
    let resolve!: (answer: Answer) => void;
    const answer = new Promise<Answer>(settle => {
      resolve = settle;
    });
    const ticket = { worker, job, need, answer, resolve };
    this.waiting.push(ticket);
    // Whoever orders many things at once gets the most needed first, not the first named.
    queueMicrotask(() => this.pump());
    return ticket;
  }

  hurry(order: Order): void {
    order.need = URGENT;
    this.pump();
  }

  /** Ends all work at once. What is half done leaves no trace that anybody would take for a result. */
  close(): void {
    this.isClosed = true;
    this.waiting.length = 0;
    for (const child of this.children) child.kill();
  }

  private pump(): void {
    while (this.waiting.length && !this.isClosed) {
      const next = this.waiting.reduce((first, ticket) => (ticket.need < first.need ? ticket : first));
      // Who waits for a picture shall not wait for the slow jobs that have taken every core.
      if (this.busy >= this.size + (next.need === URGENT ? 1 : 0)) return;
      this.waiting.splice(this.waiting.indexOf(next), 1);
      void this.serve(next);
    }
    if (this.busy || this.waiting.length) return;
    for (const { child } of this.resting.splice(0)) child.disconnect();
  }

  private async serve({ worker, job, resolve }: Ticket): Promise<void> {
    this.busy++;
    const child = this.takeChild(worker);
    const answer = await ask(child, job);
    if (child.connected) this.resting.push({ worker, child });
    this.busy--;
    resolve(answer);
    // What was waiting for this answer may order more, and finds the workers still there.
    setImmediate(() => this.pump());
  }

  private takeChild(worker: string): ChildProcess {
    const index = this.resting.findIndex(rest => rest.worker === worker);
    if (index >= 0) return this.resting.splice(index, 1)[0]!.child;
    const child = fork(fileURLToPath(new URL(worker, import.meta.url)), {
      execArgv: ['--import', typescriptLoader],
    });
    this.children.add(child);
    child.on('exit', () => this.children.delete(child));
    return child;
  }
}

function ask(child: ChildProcess, job: object): Promise<Answer> {
  return new Promise(resolve => {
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
