type ToastView = (text: string, emphasis: boolean) => void;

let showImpl: ToastView | null = null;

/** Passes short messages to the toast view. They are dropped while no view is registered. */
export class ToastCenter {
  static register(impl: ToastView | null): void {
    showImpl = impl;
  }

  /** Emphasis marks a message that should stand out, shown in gold. */
  static show(text: string, emphasis = false): void {
    showImpl?.(text, emphasis);
  }
}
