import { isLiving } from '../../../../members/membership';
import type { PopupSlot } from '../../../../ui';
import type { KunlunEdition, KunlunMemberSnapshot, KunlunTheme } from '../../KunlunEdition';
import { KUNLUN_PLAYER_ID } from '../../KunlunTable';
import { KunlunTournamentService } from '../../KunlunTournamentService';
import { findRepresentative } from '../../representatives';
import { Playback } from './Playback';

export const KUNLUN_PLAYER_CREST_ART = 'textures/common/sect_emblems/sect_quan';

/** What the venue's pages and dialogs share. */
export interface Venue {
  readonly edition: KunlunEdition;
  readonly theme: KunlunTheme;
  readonly dialogs: PopupSlot;
}

/** Null until the competition has been prepared without an error. */
export function getPlayback({ competition }: KunlunEdition): Playback | null {
  const isReady = !KunlunTournamentService.isPreparing() && !KunlunTournamentService.getPreparationError();
  return competition && isReady ? new Playback(competition) : null;
}

/** Those who compete, and before the draw those who still can. */
export function listRepresentatives(edition: KunlunEdition): readonly KunlunMemberSnapshot[] {
  const team = getPlayback(edition)?.getTeam(KUNLUN_PLAYER_ID);
  if (team) return team.members;
  return (edition.representatives ?? []).filter(({ id }) => {
    const member = findRepresentative(edition, id);
    return member !== null && isLiving(member);
  });
}
