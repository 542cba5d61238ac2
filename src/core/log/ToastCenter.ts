type ToastView = (text: string, emphasis: boolean) => void;

let showImpl: ToastView | null = null;

/** Carries short messages from anywhere to the one view that shows them; without a view they are dropped. */
export class ToastCenter {
  static register(impl: ToastView | null): void {
    showImpl = impl;
  }

  /** Emphasis marks a message that should stand out, shown in gold. */
  static show(text: string, emphasis = false): void {
    showImpl?.(text, emphasis);
  }
}
