/*
 * Shows the sect's tournament team as a single marker, from the way out through the stay to the
 * way back. The stage is not stored but derived from the edition's fields by getStage, and it
 * selects the texts for both marker and panel. Listing needs a state, a current journey and at
 * least one member; the tap handler reads the state again, so the panel shows the stage at the
 * time of the tap.
 */
import type { KunlunEdition } from '../../../events/tournament/KunlunEdition';
import { getKunlunTaskId } from '../../../events/tournament/KunlunRules';
import { KunlunTournamentService } from '../../../events/tournament/KunlunTournamentService';
import { listTravellers } from '../../../events/tournament/representatives';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import type { Traveller, TravellerSource } from '../Traveller';

/**
 * Two wordings for each stage: a short one for the marker and a longer one for the panel.
 */
const STAGES = {
  returning: { marker: '返宗', panel: '返宗途中' },
  travelling: { marker: '赴会', panel: '赴会途中' },
  competing: { marker: '参赛', panel: '会场参赛' },
  waiting: { marker: '候场', panel: '抵达候场' },
};

function getStage({ returnStartedAtMonth, arrivedAtMonth, opened }: KunlunEdition): keyof typeof STAGES {
  // The order matters: a started return decides the stage whatever the other fields hold, and
  // opened is only looked at once the team has arrived.
  if (returnStartedAtMonth !== undefined) return 'returning';
  if (arrivedAtMonth === undefined) return 'travelling';
  return opened ? 'competing' : 'waiting';
}

function openKunlunTeamInfo(map: WorldMapTilePreview): void {
  const state = KunlunTournamentService.getState();
  const members = state ? listTravellers(state) : [];
  if (!state || members.length === 0) return;
  const context = {
    title: '昆仑论道 · 本宗代表队',
    subtitle: `出战代表 ${members.length}人`,
    status: STAGES[getStage(state)].panel,
  };
  map.panels.openWorldMembers(members, context, getKunlunTaskId(state));
}

function listTeam(map: WorldMapTilePreview): Traveller[] {
  const state = KunlunTournamentService.getState();
  const journey = state && KunlunTournamentService.getCurrentJourney(state);
  const members = state ? listTravellers(state) : [];
  if (!state || !journey || members.length === 0) return [];
  const stage = getStage(state);
  const points = [
    { x: journey.fromX, y: journey.fromY },
    { x: journey.toX, y: journey.toY },
  ];
  // The route starts with the current leg: at the return month once there is one, and at the
  // departure month before that.
  const startedAtMonth = state.returnStartedAtMonth ?? state.departedAtMonth!;
  const isMoving = stage === 'travelling' || stage === 'returning';
  return [
    {
      key: getKunlunTaskId(state),
      camp: 'player_side',
      // When the service gives no travel position, the marker stands at the end point of the
      // current journey.
      locate: month => KunlunTournamentService.getTravelPosition(state, month) ?? points[1],
      route: isMoving ? { points, startedAtMonth, importance: 2 } : null,
      describe: () => ({ person: members[0], headline: `${members.length}人`, status: STAGES[stage].marker }),
      open: () => openKunlunTeamInfo(map),
    },
  ];
}

/** The sect's representatives at the tournament, from their departure until they are home. */
export const kunlunTeam: TravellerSource = {
  name: 'KunlunTeam',
  isAlwaysDetailed: true,
  watch: relist => [KunlunTournamentService.onChanged(relist)],
  list: listTeam,
};
