/** How the simulator follows one kind of world event. Listed in `eventTable.ts`. */
export interface EventRow {
  readonly name: string;
  /** The ids of the events under way. One has begun when its id first appears, and has ended when the id is gone. */
  listRunning(): string[];
  /** The states that `simulate --until` can stop in, by a name that is unique in the table. */
  readonly states: Readonly<Record<string, () => boolean>>;
  /**
   * For an event that holds the clock until the player decides: takes the decision, if one is waiting. Called before
   * every frame while any pause is held, also in an idle sect.
   */
  answer?(seed: number): void;
}
