/*
 * Lists the parties of other sects that are drawn to a cave, from setting out until they are back
 * home. Each expedition gets a slot of its own around the cave, which serves as the end of its
 * road and as its waiting place. Whether a party enters is worked out from its own status, its
 * arrival and the state of the cave, and this decides both the status text and the place it
 * vanishes into.
 */
import { isNotLater } from '../../../core/time/timePoints';
import type { CaveIncident, CaveNpcExpedition } from '../../../events/caves/CaveIncident';
import { listCaves } from '../../../events/caves/caveRecords';
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import { listForcePeople } from '../../../tasks/screens/team/parties';
import { getCellPoint } from '../../../world/cells/cellLookup';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { describePower } from '../markerTexts';
import { PRIORITY, type Traveller, type TravellerSource } from '../Traveller';
import { followTrip, getArrivalSlot, getVisitorName, isUnderWay } from './places';

/**
 * Partial on purpose: in the marker's text a party that enters is dealt with first, and a status
 * without a name here reads as returning.
 */
const STATUS_NAMES: Partial<Record<CaveNpcExpedition['status'], string>> = {
  travelling: '赶赴',
  waiting: '候阵',
};

/**
 * A party that is exploring by its own status counts in any case. Otherwise the cave must be open
 * and the party must have arrived no later than the opening, so latecomers do not enter.
 */
function isEntering({ status, arrivalAtMonth }: CaveNpcExpedition, cave: CaveIncident): boolean {
  const isOpen = cave.status === 'npc_resolving' || cave.status === 'player_exploring';
  return status === 'exploring' || (isOpen && isNotLater(arrivalAtMonth, cave.opensAtMonth));
}

function openSeekers(map: WorldMapTilePreview, expedition: CaveNpcExpedition): void {
  // The status is read at the tap, not when the marker was listed. Parties that are inside the
  // cave or back home open nothing.
  const { status } = expedition;
  if (status !== 'returned' && status !== 'exploring')
    map.panels.openCaveNpcExpeditionStatusPanel(expedition);
}

function listSeekersOf(cave: CaveIncident, map: WorldMapTilePreview): Traveller[] {
  const site = getCellPoint(cave.cellId);
  if (!site) return [];
  return cave.npcExpeditions.flatMap((expedition, index): Traveller[] => {
    const { forceId, memberIds, power, status } = expedition;
    const home = ForceTerritoryService.getForceHeadquartersLocation(forceId);
    if (status === 'returned' || !home) return [];
    // The index counts all expeditions, including those that have returned and are skipped, so the
    // others keep their slots when one of them gets home.
    const slot = getArrivalSlot(site, index);
    const trip = followTrip(expedition, [home, slot], status === 'returning');
    // A party on its way home may still have an arrival that was in time for an open cave. Without
    // the first test it would be shown as entering.
    const enters = status !== 'returning' && isEntering(expedition, cave);
    const [person = null] = listForcePeople(forceId, memberIds);
    return [
      {
        key: `cave-npc:${cave.id}:${forceId}`,
        camp: 'third_party',
        priority: PRIORITY.urgent,
        ...(isUnderWay(expedition) ? trip : { locate: () => slot }),
        vanishesInto: enters ? site : undefined,
        describe: () => ({
          person,
          headline: `${memberIds.length}人 · ${describePower(Math.max(1, Math.round(power)))}`,
          status: `${getVisitorName(forceId)}·${enters ? '入洞' : (STATUS_NAMES[status] ?? '返程')}`,
        }),
        open: () => openSeekers(map, expedition),
      },
    ];
  });
}

/** The parties that other sects send to the open cave, and those still on their way home from the one before. */
export const caveSeekers: TravellerSource = {
  name: 'CaveSeekers',
  limit: 8,
  // A change of the kind 'progress' does not list the parties anew; every other kind does.
  watch: relist => [WorldCaveIncidentService.onChanged((_cave, kind) => kind !== 'progress' && relist())],
  list: map => listCaves().flatMap(cave => listSeekersOf(cave, map)),
};
