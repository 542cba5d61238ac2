/*
 * Lets a random member change equipment, techniques, talents, name or star, as a player would by
 * hand. Each move draws a member first and, where there is something to choose, then one of the
 * listed choices. The services answer in three ways, and each move turns its answer into a
 * boolean: an object with `ok`, a value that is null on refusal, or, for talents, a value that is
 * null on success. Nothing is kept here between plays, so the choices are read anew each time.
 */
import { pickOne, rollBetween } from '../../../src/base/random';
import { ScriptureRepository } from '../../../src/catalogs/scriptures/ScriptureRepository';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../../../src/members/DiscipleTypes';
import type { LoadoutSlotKind } from '../../../src/members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../../src/members/loadout/MemberLoadoutService';
import { SectMemberManagementService } from '../../../src/members/SectMemberManagementService';
import { TalentReshapeService } from '../../../src/members/talents/TalentReshapeService';
import { type Move, withMember, withOneOf } from '../Move';

const GIVEN_NAMES = ['青崖', '听松', '怀远', '若水', '长风', '知秋', '望舒', '守拙'];

/** Puts something from the warehouse into a random slot, or empties the slot. */
function changeSlot(kind: LoadoutSlotKind): Move {
  return {
    name: `change a ${kind} slot`,
    timesPerYear: 3,
    play: random =>
      withMember(random, member => {
        // A weapon goes into slot 0 without a roll; the other kinds roll an index from 0 to the
        // last one, the count minus 1.
        const slot = kind === 'weapon' ? 0 : rollBetween(random, 0, MEMBER_LOADOUT_SLOT_COUNT - 1);
        const choices: (string | null)[] = MemberLoadoutService.listAvailableChoices(kind, member).map(
          ({ selectionId }) => selectionId,
        );
        // Emptying is offered, as null, only when the slot holds something. On an empty slot it
        // would change nothing and still take up a choice.
        if (MemberLoadoutService.getSlotSelectionId(member, kind, slot)) choices.push(null);
        return withOneOf(
          random,
          choices,
          id => MemberLoadoutService.changeSlot(member.id, kind, slot, id).ok,
        );
      }),
  };
}

export const MEMBER_MOVES: readonly Move[] = [
  changeSlot('weapon'),
  changeSlot('talisman'),
  changeSlot('pill'),
  {
    name: 'choose a combat art',
    timesPerYear: 2,
    play: random =>
      withMember(random, member =>
        withOneOf(
          random,
          MemberLoadoutService.listAvailableShentongChoices(member),
          ({ definition }) => MemberLoadoutService.changeActiveShentong(member.id, definition.id).ok,
        ),
      ),
  },
  {
    name: 'switch a technique',
    timesPerYear: 0.2,
    // The list holds scriptures of the kind 'gongfa' without regard to the member, so
    // `requestGongfaSwitch` does the judging, and null is its no.
    play: random =>
      withMember(random, member =>
        withOneOf(
          random,
          ScriptureRepository.list().filter(({ definition }) => definition.kind === 'gongfa'),
          ({ id }) => DiscipleRepository.requestGongfaSwitch(member.id, id) !== null,
        ),
      ),
  },
  {
    // Rare, because the game is written to its slot twice for it.
    name: 'reshape a talent',
    timesPerYear: 0.04,
    play: random =>
      withMember(random, ({ id, talents }) =>
        withOneOf(
          random,
          talents.filter(({ talentId }) => talentId),
          async ({ slot }) => {
            // Null means success here, the reverse of the repository calls in this list. A refused
            // request ends the move before `choose`.
            if ((await TalentReshapeService.request(id, slot)) !== null) return false;
            const replace = random() < 0.5 && !TalentReshapeService.getReplacementBlockReason(id, slot);
            // `choose` is called with false as well, so that an accepted request gets its answer
            // whether or not the talent is replaced.
            return (await TalentReshapeService.choose(id, slot, replace)) === null;
          },
        ),
      ),
  },
  {
    name: 'rename a member',
    timesPerYear: 0.3,
    // The surname is taken from the record and only the given name is drawn; `renameMember` gets
    // both as one string.
    play: random =>
      withMember(
        random,
        ({ id, surname }) =>
          SectMemberManagementService.renameMember(id, surname + pickOne(random, GIVEN_NAMES)).ok,
      ),
  },
  {
    name: 'star or unstar a member',
    timesPerYear: 0.2,
    play: random => withMember(random, ({ id }) => DiscipleRepository.toggleStarred(id) !== null),
  },
];
