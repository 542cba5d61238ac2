/*
 * Checks the wars between NPC forces and their traces on the map: the war records, the sect's lost
 * cells, the owner of each land cell, and the NPCs sent out or injured. Most rules judge the
 * present state alone. The "lost land" check instead compares the territory with a snapshot from
 * its previous run, kept per save, and renews that snapshot at its end, so it depends on being run
 * repeatedly.
 */
import { perSave } from '../../../src/core/save/currentSave';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { MAX_ACTIVE_WARS } from '../../../src/diplomacy/wars/WarRules';
import { isActive, isEngaged } from '../../../src/diplomacy/wars/warRecords';
import { NO_OWNER, PLAYER_OWNER } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../src/world/forces/ForceCatalog';
import { isLivingMember } from '../../../src/world/rosters/ForceRosterMember';
import { listTerritoryCellIds } from '../../../src/world/WorldState';
import { type Invariant, requireAll, requireUnique } from '../Invariant';

/** A year's march each way, the battle, and some months for background work that has to wait its turn. */
const LONGEST_WAR_MONTHS = 36;
const LONGEST_RECOVERY_DELAY_MONTHS = 1;

/** The sect's land at the last check of the loaded game. */
const getLastSight = perSave(() => ({ month: 0, cellIds: [] as readonly string[] }));

export const WAR_INVARIANTS: readonly Invariant[] = [
  {
    name: 'wars',
    *check({ world }) {
      const wars = Object.values(world.npcWars);
      const active = wars.filter(isActive);
      yield* requireAll(active, { 'few wars at a time': active.length <= MAX_ACTIVE_WARS });
      // The two sets differ: an attacker may appear once among active wars, a target cell once
      // among engaged ones.
      yield* requireUnique(active, 'attacker', war => war.attackerForceId);
      yield* requireUnique(wars.filter(isEngaged), 'contested cell', war => war.targetCellId);
      for (const war of wars) {
        const listed = war.attackerMemberIds.length + war.defenderMemberIds.length;
        // Started in month 10, a war may be active through month 46 and fails in month 47. A war
        // that is active but no longer engaged already needs its resolution month, yet may still
        // list members.
        yield* requireAll(war, {
          'it ends': !isActive(war) || GameTimeService.totalMonths - war.startedAtMonth <= LONGEST_WAR_MONTHS,
          'its end is dated': isEngaged(war) || war.resolvedAtMonth !== undefined,
          'a finished war lists no members': isActive(war) || listed === 0,
        });
      }
    },
  },
  {
    name: 'lost land',
    *check({ world, records }) {
      const last = getLastSight();
      const cellIds = new Set(listTerritoryCellIds(world));
      // What was owned at the last check and isn't now. The lines below take for granted that the
      // map is loaded and knows these cells.
      for (const id of last.cellIds.filter(id => !cellIds.has(id))) {
        const cell = WorldMapCellData.shared!.getCellById(id)!;
        const name = WorldMapCellData.shared!.getDisplayName(cell);
        // The log entry holds the display name instead of the cell id, hence the comparison by
        // name. The month of the last check is included, since a cell may be lost later in that
        // same month.
        const isLogged = records.major.some(
          ({ code, args, totalMonths }) =>
            code === 'territory_lost' && args[0] === name && totalMonths >= last.month,
        );
        yield* requireAll(
          { id, name, owner: cell.owner },
          {
            'the event log tells who took it, or it went back to a vassal':
              isLogged || world.forceRuntimeById[cell.owner]?.status === 'vassal',
          },
        );
      }
      // Has to come last, as the comparison above needs the old snapshot. It changes the stored
      // object in place, and it is reached once the caller has drained the generator.
      Object.assign(last, { month: GameTimeService.totalMonths, cellIds: [...cellIds] });
    },
  },
  {
    name: 'cell owners',
    *check({ world }) {
      const territory = new Set(listTerritoryCellIds(world));
      for (const { id, owner, isWater } of WorldMapCellData.shared?.getCells() ?? []) {
        if (isWater) continue;
        // The sect's land is listed separately from the NPC owners, so it is looked up first.
        const stored = territory.has(id) ? PLAYER_OWNER : world.npcTerritoryOwnerByCellId[id];
        const isParty = owner === NO_OWNER || owner === PLAYER_OWNER || getForceDefinition(owner) !== null;
        // A cell with no stored owner may belong to a force or to nobody on the map, just not to
        // the sect, whose cells would be in the territory.
        const isStored = stored ? stored === owner : owner !== PLAYER_OWNER;
        const hasFallen = world.forceRuntimeById[owner]?.status === 'defeated';
        // Sound cells leave here, so the report objects below are built for failing cells alone
        // and not for the whole map.
        if (isParty && isStored && !hasFallen) continue;
        yield* requireAll(
          { id, owner, stored },
          {
            'the owner exists': isParty,
            'the map and the save name the same owner': isStored,
            'a fallen force owns nothing': !hasFallen,
          },
        );
      }
    },
  },
  {
    name: 'NPCs at work',
    isSlow: true,
    *check({ world }) {
      // In month 50 this is 49: an injury that was to end in month 49 may still linger, one from
      // month 48 may not. Without an end month it counts as 0.
      const overdueMonth = GameTimeService.totalMonths - LONGEST_RECOVERY_DELAY_MONTHS;
      // Flattened once before the roster loops, so that each busy member can be matched against
      // one list of parties.
      const openings = world.secretRealms?.realms.flatMap(realm => realm.openings) ?? [];
      const parties = openings.flatMap(opening => opening.parties);
      for (const [forceId, roster] of Object.entries(world.forceRosters ?? {})) {
        for (const { disciple } of roster.filter(isLivingMember)) {
          const { status, currentTask, injuredUntilMonth } = disciple;
          // Asked per living member, so one survivor in a force that was defeated by another is
          // enough to fail. A party must match in both id and force; joining another force's party
          // doesn't count.
          yield* requireAll(disciple, {
            'a force that fell in war has no living members':
              !world.forceRuntimeById[forceId]?.defeatedByForceId,
            'a busy member is in a party of its own force':
              !currentTask || parties.some(party => party.id === currentTask && party.forceId === forceId),
            'an injury heals': status !== 'injured' || (injuredUntilMonth ?? 0) >= overdueMonth,
          });
        }
      }
    },
  },
];
