/** A force's recruitment schedule. */
export interface ForceEvolutionRecord {
  capacity: number;
  nextRecruitMonth: number;
  recruitSequence: number;
  recruitScheduleVersion?: 1;
  /** A recruitment pass is due and has not finished. */
  pendingRecruitment?: boolean;
}
