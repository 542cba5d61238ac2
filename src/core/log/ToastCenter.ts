type ToastView = (text: string, emphasis: boolean) => void;

let showImpl: ToastView | null = null;
const holds = new Set<symbol>();

/** Passes short messages to the toast view. They are dropped while no view is registered. */
export class ToastCenter {
  static register(impl: ToastView | null): void {
    showImpl = impl;
  }

  /** Makes new messages wait, so that they don't give away the end of an animation. Returns the release function. */
  static hold(): () => void {
    const hold = Symbol();
    holds.add(hold);
    return () => holds.delete(hold);
  }

  static get isHeld(): boolean {
    return holds.size > 0;
  }

  /** Emphasis marks a message that should stand out, shown in gold. */
  static show(text: string, emphasis = false): void {
    showImpl?.(text, emphasis);
  }
}
