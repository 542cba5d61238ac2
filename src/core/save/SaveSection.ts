import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from './currentSave';
import type { GameSave } from './GameSave';
import type { StartSetupRecord } from './StartSetupData';

export interface SectionContext {
  /** Null when no game is loaded. */
  readonly setup: StartSetupRecord | null;
  /** 0 in a new game, the record's month when the section is added later. */
  readonly month: number;
}

export interface SectionDefinition<Key extends string, State> {
  /** The section's field in the record. */
  readonly key: Key;
  /** The section of a new game, or of a record that lacks it. */
  readonly create: (context: SectionContext) => State;
  /**
   * Repairs whatever the record holds. Runs at the load, before the game is the current one, and again when the state
   * is first read: it must read nothing but its arguments and catalogs, and leave a sound state unchanged. Without it,
   * the load only checks that the section has the shape of its default.
   */
  readonly normalize?: (stored: unknown, save: GameSave | null) => State;
  /** Only for live state kept outside the record: gives the section before each write, or null to leave it as it is. */
  readonly collect?: (save: GameSave) => State | null;
}

interface Binding<State> {
  readonly save: GameSave | null;
  readonly state: State;
  /** What the record's field held when it was last read or written; undefined while the record lacks the section. */
  readonly stored: unknown;
}

/**
 * One section of the save, bound to whichever game is loaded. Declare it in `XSection.ts` in its owner's folder, where
 * its field is also added to the interface `GameSave`, and list it in `sectionTable.ts`. `EconomySection.ts` is a short
 * example.
 */
export class SaveSection<Key extends string, State, Change = void> {
  readonly key: Key;
  readonly normalize: SectionDefinition<Key, State>['normalize'];
  private readonly listeners: ListenerSet<Change>;
  private binding: Binding<State> | null = null;

  constructor(private readonly definition: SectionDefinition<Key, State>) {
    this.key = definition.key;
    this.normalize = definition.normalize;
    this.listeners = new ListenerSet(`SaveSection:${definition.key}`);
  }

  /**
   * The object that is in the running game's record: change it in place, then `commit`. Without a game it is a default
   * that is never stored. Don't keep it across an `await`.
   */
  get state(): State {
    const save = getCurrentSave();
    const stored = save ? fieldsOf(save)[this.key] : undefined;
    const { binding } = this;
    return binding && binding.save === save && binding.stored === stored
      ? binding.state
      : this.bind(save, stored);
  }

  /** Repairs the section now, for callers that go on to read the record directly. */
  load(): void {
    void this.state;
  }

  /** Notifies the listeners. A section that the record lacks is added to it here, never by reading. */
  commit(change: Change): void {
    this.replace(this.state);
    this.listeners.notify(change);
  }

  /** Replaces the state object without notifying listeners. */
  replace(state: State): void {
    const save = getCurrentSave();
    if (save) fieldsOf(save)[this.key] = state;
    this.binding = { save, state, stored: save ? state : undefined };
  }

  /** Returns the function that removes the listener. */
  onChanged(listener: (change: Change) => void): () => void {
    return this.listeners.add(listener);
  }

  create(context: SectionContext): State {
    return this.definition.create(context);
  }

  /** Copies live state that is kept outside the record into it. */
  collectInto(save: GameSave): void {
    const state = this.definition.collect?.(save);
    if (state) fieldsOf(save)[this.key] = state;
  }

  private bind(save: GameSave | null, stored: unknown): State {
    const { create, normalize } = this.definition;
    const source = stored ?? create({ setup: save?.setup ?? null, month: save?.time?.totalMonths ?? 0 });
    const state = normalize ? normalize(source, save) : (source as State);
    if (stored === undefined) this.binding = { save, state, stored };
    else this.replace(state);
    return state;
  }
}

function fieldsOf(save: GameSave): Record<string, unknown> {
  return save as unknown as Record<string, unknown>;
}
