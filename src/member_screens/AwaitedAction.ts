import { perSave } from '../core/save/currentSave';

/** An asynchronous action of the loaded game that a second tap can't start again before it has ended. */
export class AwaitedAction {
  private readonly getState = perSave(() => ({ isRunning: false }));

  get isRunning(): boolean {
    return this.getState().isRunning;
  }

  /** Does nothing while an earlier run is under way. */
  async run(action: () => Promise<void>): Promise<void> {
    const state = this.getState();
    if (state.isRunning) return;
    state.isRunning = true;
    try {
      await action();
    } finally {
      state.isRunning = false;
    }
  }
}
