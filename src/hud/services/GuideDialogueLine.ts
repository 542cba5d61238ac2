export type GuideSpeaker =
  'narrator' | 'sect_master' | 'guide_peak_master' | 'target_peak_master' | 'messenger';

/** One line of a dialogue of the opening guide or the main quest. */
export interface GuideDialogueLine {
  readonly speaker: GuideSpeaker;
  /** For a member, "<name> · <title>". */
  readonly speakerName: string;
  readonly text: string;
}
