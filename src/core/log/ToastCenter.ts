import { RoutineDigest, type RoutineKind } from './RoutineDigest';

export interface ToastOptions {
  /** Messages with the same topic tell how one matter goes on: the latest replaces one still shown or waiting. */
  readonly topic?: string;
  /** For what lets all other news go first and is summed up, most of it only once a year. */
  readonly routine?: RoutineKind;
  /** The member whom a routine message is about. */
  readonly name?: string;
}

type ToastView = (text: string, emphasis: boolean, topic?: string) => void;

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
  static show(text: string, emphasis = false, { topic, routine, name }: ToastOptions = {}): void {
    if (routine) RoutineDigest.add(routine, { text, isEmphasised: emphasis, name, topic });
    else showImpl?.(text, emphasis, topic);
  }
}
