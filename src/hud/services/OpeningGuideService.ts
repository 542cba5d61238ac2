import { getCurrentSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { ROUTE_FIRST_PEAK } from '../../sect/peaks/PeakUnlockRules';
import type { GuideDialogueLine, GuideSpeaker } from './GuideDialogueLine';
import { writeGuideDialogue } from './guideDialogues';
import { type OpeningGuideStep, openingGuideSection } from './OpeningGuideSection';
import { OpeningMainQuestService } from './OpeningMainQuestService';

const STEP_AFTER_DIALOGUE: Readonly<Partial<Record<OpeningGuideStep, OpeningGuideStep>>> = {
  world_intro: 'enter_sect',
  sect_intro: 'open_members',
  member_intro: 'complete',
};

export type WorldMapState = 'loading' | 'ready' | 'failed';

/**
 * The first minutes of a new game: from the world map into the sect, to the record of one peak master. Screens report
 * what the player does; a report that the guide isn't waiting for returns false and changes nothing.
 */
export class OpeningGuideService {
  private static worldState: WorldMapState = 'loading';

  static getStep(): OpeningGuideStep {
    return getCurrentSave()?.openingGuide ? openingGuideSection.state.step : 'complete';
  }

  static getWorldState(): WorldMapState {
    return OpeningGuideService.worldState;
  }

  static notifyWorldSceneLoading(): void {
    OpeningGuideService.worldState = 'loading';
  }

  /** The camera of the world map has come to rest. */
  static notifyWorldReady(): void {
    OpeningGuideService.worldState = 'ready';
  }

  static notifyWorldFailed(): void {
    OpeningGuideService.worldState = 'failed';
  }

  /** The player has arrived in the sect. If the map failed to load, its dialogue is left out. */
  static notifySectNavigationAccepted(): boolean {
    return move('enter_sect', 'sect_intro') || move('world_intro', 'sect_intro');
  }

  /** The member screen has opened. */
  static notifyMembersNavigationAccepted(): boolean {
    return move('open_members', 'choose_peak_master');
  }

  /** The member screen is closed or failed to open, so the guide points at its button again. */
  static restoreMembersNavigation(): void {
    move('choose_peak_master', 'open_members');
  }

  static notifyMemberSelected(memberId: string): boolean {
    return (
      OpeningGuideService.getStep() === 'choose_peak_master' &&
      memberId === OpeningGuideService.getGuidePeakMaster()?.id &&
      move('choose_peak_master', 'member_intro')
    );
  }

  /** For when there is no peak master to choose. */
  static skipPeakMasterChoice(): void {
    move('choose_peak_master', 'member_intro');
  }

  /** The last line of a dialogue has been read. The last dialogue hands over to the main quest. */
  static finishDialogue(step: OpeningGuideStep): boolean {
    const next = STEP_AFTER_DIALOGUE[step];
    if (!next || !move(step, next)) return false;
    if (next === 'complete') OpeningMainQuestService.beginAfterOpeningGuide();
    return true;
  }

  /** The master of the peak that the sect was founded on, or else any peak master. */
  static getGuidePeakMaster(): DiscipleRecord | null {
    const peak = ROUTE_FIRST_PEAK[getCurrentSave()?.setup?.pursuit ?? ''];
    return (
      (peak && DiscipleRepository.getPeakMaster(peak)) ??
      DiscipleRepository.getPeakMaster('dan') ??
      DiscipleRepository.listPeakMasters().at(0) ??
      null
    );
  }

  static getSpeakerMember(speaker: GuideSpeaker): DiscipleRecord | null {
    if (speaker === 'sect_master') return DiscipleRepository.getSectMaster();
    return speaker === 'guide_peak_master' ? OpeningGuideService.getGuidePeakMaster() : null;
  }

  static getDialogue(step: OpeningGuideStep): GuideDialogueLine[] {
    return writeGuideDialogue(step, OpeningGuideService.getGuidePeakMaster());
  }
}

function move(from: OpeningGuideStep, to: OpeningGuideStep): boolean {
  if (OpeningGuideService.getStep() !== from) return false;
  openingGuideSection.state.step = to;
  openingGuideSection.commit();
  return true;
}
