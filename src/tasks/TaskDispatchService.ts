// Not built yet: the travel and work of dispatched teams; until then no team moves.

export class TaskDispatchService {
  static ensureStarted(): void {}
}
