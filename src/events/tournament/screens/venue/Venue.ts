import type { PopupSlot } from '../../../../ui';
import type { KunlunEdition, KunlunMemberSnapshot, KunlunTheme } from '../../KunlunEdition';
import { KUNLUN_PLAYER_ID } from '../../KunlunTable';
import { KunlunTournamentService } from '../../KunlunTournamentService';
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

export function listRepresentatives(edition: KunlunEdition): readonly KunlunMemberSnapshot[] {
  return getPlayback(edition)?.getTeam(KUNLUN_PLAYER_ID)?.members ?? edition.representatives ?? [];
}
