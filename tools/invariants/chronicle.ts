/*
 * Reports changes of land, wars and deaths that have no matching entry among the major events.
 * Each check takes a sighting of the save, compares it with the sighting of the previous check and
 * looks for an explanation in the records added in between. The sightings are kept between checks,
 * so a change is reported once, and two users of the invariant on the same save would take each
 * other's news.
 */
import type { RecordEntry } from '../../src/core/log/RecordSection';
import type { RecordCode } from '../../src/core/log/recordTexts';
import type { GameSave } from '../../src/core/save/GameSave';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { isFallen } from '../../src/members/membership';
import { findCellName } from '../../src/world/cells/cellLookup';
import { getForceDefinition } from '../../src/world/forces/ForceCatalog';
import type { Invariant, Violation } from './Invariant';

/** What the last check of a game has seen. */
interface Sighting {
  readonly recordIds: ReadonlySet<string>;
  readonly land: ReadonlySet<string>;
  readonly enemies: ReadonlySet<string>;
  readonly fallen: ReadonlySet<string>;
}

/** A whole force's land changes hands under one record. */
const SETTLEMENTS: readonly RecordCode[] = [
  'force_vassalized',
  'force_defeated',
  'force_headquarters_captured',
];
const WAR_ENDS: readonly RecordCode[] = [...SETTLEMENTS, 'war_ended', 'force_fallen', 'sect_defense_ended'];

/**
 * Keyed by the save object, so another save starts without a past, and an entry doesn't keep an
 * old save in memory.
 */
const sightings = new WeakMap<GameSave, Sighting>();

/**
 * Copies everything into new sets, because the save's own lists are changed in place and would
 * otherwise alter the earlier sighting too.
 */
function look(save: GameSave): Sighting {
  const { playerTerritoryCellIds, forceDiplomacyById } = save.world;
  return {
    recordIds: new Set(save.records.major.map(({ id }) => id)),
    land: new Set(playerTerritoryCellIds),
    enemies: new Set(Object.keys(forceDiplomacyById).filter(id => forceDiplomacyById[id] === 'war')),
    fallen: new Set(
      DiscipleRepository.listAll()
        .filter(isFallen)
        .map(({ name }) => name),
    ),
  };
}

/**
 * With the arguments swapped it lists what has gone, as for lost land and ended wars.
 */
const listNew = (now: ReadonlySet<string>, before: ReadonlySet<string>) =>
  [...now].filter(each => !before.has(each));

function* compare(before: Sighting, now: Sighting, records: readonly RecordEntry[]): Generator<Violation> {
  // Without a name, the code alone decides. The name may be part of an argument, which lets one
  // entry that lists several cells explain each of them.
  const has = (codes: readonly string[], name?: string) =>
    records.some(({ code, args }) => codes.includes(code) && (!name || args.some(arg => arg.includes(name))));
  const count = (wanted: RecordCode) => records.filter(({ code }) => code === wanted).length;

  // One entry can name several cells.
  const gained = listNew(now.land, before.land).filter(
    id => !has(['territory_gained'], findCellName(id) ?? id),
  );
  // The sect gets its seat without a word when the world map is opened for the first time.
  if (before.land.size > 0 && gained.length > 0 && !has(SETTLEMENTS))
    yield { problem: 'the sect has won land without a word', record: gained };
  // Compares numbers, not names: two lost cells need at least two entries. A cell lost and won
  // back between two checks shows up in neither list.
  const lost = listNew(before.land, now.land);
  // A force that submits gets its headquarters back.
  if (lost.length > count('territory_lost') && !has(SETTLEMENTS))
    yield { problem: 'the sect has lost land without a word', record: lost };
  // For a force without a definition the name is undefined, and then any declaration of war will
  // do.
  for (const id of listNew(now.enemies, before.enemies)) {
    if (!has(['war_declared'], getForceDefinition(id)?.name))
      yield { problem: 'a war has begun without a word', record: id };
  }
  for (const id of listNew(before.enemies, now.enemies)) {
    if (!has(WAR_ENDS, getForceDefinition(id)?.name))
      yield { problem: 'a war has ended without a word', record: id };
  }
  // The fallen are compared by name, so a second death under the same name goes unnoticed.
  for (const name of listNew(now.fallen, before.fallen)) {
    if (!has(['disciple_fallen'], name))
      yield { problem: 'a member has fallen without a word', record: name };
  }
}

export const CHRONICLE_INVARIANTS: readonly Invariant[] = [
  {
    name: 'what matters is among the major events',
    *check(save) {
      const before = sightings.get(save);
      const now = look(save);
      // Stored before anything is yielded, so the next check starts from here even if the caller
      // stops at the first violation.
      sightings.set(save, now);
      const records = save.records.major.filter(({ id }) => !before?.recordIds.has(id));
      if (before) yield* compare(before, now, records);
    },
  },
];
