// Not built yet: stewards who send out teams by themselves; until then nobody is sent.

export class TaskAutoDispatchService {
  static ensureStarted(): void {}
}
