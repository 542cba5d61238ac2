/*
 * Checks members as records: their place in the roster, the ranges of their fields, what they
 * carry and which offices they hold. checkPerson has the rules that need no sect, and the member
 * rules add what applies to the sect's own people. The roster also keeps members who no longer
 * live, so ids, indices and loadouts are checked over all of it, but names, fields and offices
 * over the living.
 */
import { getGongfaDefinition } from '../../../src/catalogs/gongfa/GongfaCatalog';
import { getItemDefinition } from '../../../src/catalogs/items/ItemCatalog';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import {
  CULTIVATION_CORE_KEYS,
  DISCIPLE_STATUS_NAMES,
  isDiscipleIdentity,
  MAX_REALM_INDEX,
  MEMBER_LOADOUT_SLOT_COUNT,
  TALENT_SLOT_NUMBERS,
} from '../../../src/members/DiscipleTypes';
import { isLiving } from '../../../src/members/membership';
import {
  isLivingHolySon,
  PEAK_ELDER_SLOT_LIMIT,
  SUPREME_ELDER_SLOT_LIMIT,
} from '../../../src/members/offices/SectOffices';
import { PROFESSIONAL_PEAK_IDS } from '../../../src/members/peaks';
import { getTalentDefinition } from '../../../src/members/talents/TalentCatalog';
import {
  findUnstorableValues,
  type Invariant,
  isBetween,
  isWhole,
  requireAll,
  requireUnique,
  type Violation,
} from '../Invariant';

const MAX_STAT = 500;

/** What holds for every person, in the sect or in another force. */
export function checkPerson(person: DiscipleRecord): Iterable<Violation> {
  const stats = [...CULTIVATION_CORE_KEYS.map(key => person[key]), ...Object.values(person.skills)];
  // Empty talent slots become empty arrays and vanish, so two of them don't count as a talent held
  // twice.
  const talentIds = person.talents.flatMap(({ talentId }) => talentId ?? []);
  // The violations are returned for the caller to yield on. A null loyalty counts as 0 here; who
  // may have none is settled by the rules for the sect's members. Techniques that aren't set are
  // passed over, but an unknown id fails.
  return requireAll(person, {
    'a name': person.name.trim() !== '',
    'a known status and identity':
      person.status in DISCIPLE_STATUS_NAMES && isDiscipleIdentity(person.identity),
    'a valid realm': isWhole(person.realm, 0, MAX_REALM_INDEX),
    'cultivation from 0 to 100': isBetween(person.cultivation, 0, 100),
    'loyalty from 0 to 100': isBetween(person.loyalty ?? 0, 0, 100),
    'a valid age and lifespan': isBetween(person.age, 0) && isBetween(person.lifespan, 1),
    'stats and skills from 0 to 500': stats.every(value => isBetween(value, 0, MAX_STAT)),
    'known talents, none twice':
      talentIds.every(getTalentDefinition) && new Set(talentIds).size === talentIds.length,
    'known techniques': [person.currentGongfaId, person.pendingGongfaId].every(
      id => !id || getGongfaDefinition(id),
    ),
  });
}

/**
 * The array keeps its full length even when nothing is carried, with null in the free slots. An id
 * the catalog doesn't know has no kind and fails.
 */
function holdsOnly(slots: readonly (string | null)[], kind: string): boolean {
  return (
    slots.length === MEMBER_LOADOUT_SLOT_COUNT &&
    slots.every(id => id === null || getItemDefinition(id)?.kind === kind)
  );
}

const getNames = (members: readonly DiscipleRecord[]) => members.map(({ name }) => name);

export const MEMBER_INVARIANTS: readonly Invariant[] = [
  {
    name: 'roster',
    *check(save) {
      const roster = DiscipleRepository.getRuntimeRosterView();
      const living = DiscipleRepository.listLiving();
      yield* requireUnique(roster, 'id', ({ id }) => id);
      yield* requireUnique(living, 'name', ({ name }) => name);
      // The set compares by object identity, so the list of the living must hold the same objects
      // as the roster, not copies.
      const listed = new Set(living);
      for (const member of roster) {
        // The index has to survive the round trip from member to index and back, since saved data
        // refers to members by it.
        yield* requireAll(member, {
          'its roster index leads back to it':
            DiscipleRepository.getMemberByStableRosterIndex(DiscipleRepository.getStableIndexOf(member)) ===
            member,
          'it is listed as living exactly when it lives': listed.has(member) === isLiving(member),
        });
      }
      // Object keys are strings, hence the conversion. Progress left under an index without a
      // member is reported.
      for (const index of Object.keys(save.disciples)) {
        const hasMember = DiscipleRepository.getMemberByStableRosterIndex(Number(index)) !== null;
        yield* requireAll({ index }, { 'saved progress belongs to a member': hasMember });
      }
    },
  },
  {
    name: 'member fields',
    *check() {
      for (const member of DiscipleRepository.listLiving()) {
        yield* checkPerson(member);
        yield* findUnstorableValues(member, member.name);
        // A target with no months left is accepted; months left without a target are not.
        yield* requireAll(member, {
          'five talent slots': member.talents.length === TALENT_SLOT_NUMBERS.length,
          'only the sect master has no loyalty':
            (member.loyalty === null) === (member.identity === 'sect_master'),
          'a technique switch has a target':
            member.gongfaSwitchMonthsLeft === 0 || member.pendingGongfaId !== null,
        });
      }
    },
  },
  {
    name: 'loadouts',
    *check({ equipmentInstances }) {
      for (const member of DiscipleRepository.getRuntimeRosterView()) {
        const weaponId = member.equippedWeaponInstanceId;
        // Null means no weapon, while an id missing from the instances gives undefined. The rule
        // below keeps the two apart, so a dangling id is reported.
        const weapon = weaponId === null ? null : equipmentInstances.instances[weaponId];
        yield* requireAll(member, {
          'five slots of talismans': holdsOnly(member.equippedTalismanProductIds, 'talisman'),
          'five slots of pills': holdsOnly(member.equippedPillProductIds, 'pill'),
          'the carried weapon exists and names this owner':
            weapon === null || weapon?.equippedByRosterIndex === DiscipleRepository.getStableIndexOf(member),
        });
      }
    },
  },
  {
    name: 'offices',
    *check({ sect }) {
      const living = DiscipleRepository.listLiving();
      const listHolders = (identity: string, peak?: string) =>
        living.filter(member => member.identity === identity && (!peak || member.peak === peak));
      // A vacant office passes only if the saved index leads to nobody, and a single holder must
      // be the very member it leads to. Two holders fail whatever is saved.
      const isSoleHolder = (holders: DiscipleRecord[], savedIndex: number | null | undefined) =>
        holders.length <= 1 && (holders[0] ?? null) === DiscipleRepository.getByRosterIndex(savedIndex);

      const masters = listHolders('sect_master');
      const supremeElders = listHolders('supreme_elder');
      // This record is built for the report, so that the names found stand next to the index
      // saved.
      yield* requireAll(
        {
          masters: getNames(masters),
          savedIndex: sect.sectMasterRosterIndex,
          supremeElders: getNames(supremeElders),
        },
        {
          'the save names the only sect master': isSoleHolder(masters, sect.sectMasterRosterIndex),
          'no more supreme elders than seats': supremeElders.length <= SUPREME_ELDER_SLOT_LIMIT,
        },
      );
      for (const peak of PROFESSIONAL_PEAK_IDS) {
        const peakMasters = listHolders('peak_master', peak);
        const savedIndex = sect.peakMasterRosterIndexByPeak[peak];
        const elders = listHolders('elder', peak);
        // Being a true disciple of the peak isn't enough to count; the limit of one applies to the
        // holy sons among them.
        const holySons = listHolders('true_disciple', peak).filter(isLivingHolySon);
        yield* requireAll(
          {
            peak,
            masters: getNames(peakMasters),
            savedIndex,
            elders: getNames(elders),
            holySons: getNames(holySons),
          },
          {
            'the save names the only peak master': isSoleHolder(peakMasters, savedIndex),
            'no more elders than seats': elders.length <= PEAK_ELDER_SLOT_LIMIT,
            'at most one holy son': holySons.length <= 1,
          },
        );
      }
    },
  },
];
