import type { NotificationItemId } from './NotificationSettingsSection';
import { NotificationSettingsService } from './NotificationSettingsService';
import { RoutineDigest, type RoutineKind } from './RoutineDigest';

export interface ToastOptions {
  /** Messages with the same topic tell how one matter goes on: the latest replaces one still shown or waiting. */
  readonly topic?: string;
  /** For what lets all other news go first and is summed up, most of it only once a year. */
  readonly routine?: RoutineKind;
  /** The member whom a routine message is about. */
  readonly name?: string;
  /**
   * The notification setting that can silence the message, for news of an event in the world. What the event does to the
   * sect's people, land and goods is told whatever the player has set; only `kunlun` and `secretRealm` cover that too.
   */
  readonly setting?: NotificationItemId;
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
  static show(text: string, emphasis = false, { topic, routine, name, setting }: ToastOptions = {}): void {
    if (NotificationSettingsService.isSilenced(setting)) return;
    if (routine) RoutineDigest.add(routine, { text, isEmphasised: emphasis, name, topic });
    else showImpl?.(text, emphasis, topic);
  }
}
