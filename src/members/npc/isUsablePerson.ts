/*
 * Builds, at load, the predicates that decide whether stored data can be used as a person. The
 * required core stats and skills come from the shared key lists, so a key added there is at once
 * demanded of people stored earlier. The realm must be an index no higher than MAX_REALM_INDEX,
 * while the fields inside `optional` are the ones a record may lack.
 */
import { isIndex, isPlainObject, isText } from '../../base/fields';
import { each, listOf, maybe, numbers, oneOf, optional, shape, texts } from '../../base/shapes';
import type { DiscipleRecord, TalentSlot } from '../DiscipleRecord';
import { CULTIVATION_CORE_KEYS, DISCIPLE_SKILL_LIST, MAX_REALM_INDEX } from '../DiscipleTypes';

/**
 * Also serves the `talents` check below. It covers the slot number and the talent id but not the
 * grade.
 */
export const areTalentSlots = listOf(shape<TalentSlot>(numbers('slot'), optional(texts('talentId'))));

/** For people who are stored whole, unlike the sect's members: what their stats, fights and portraits are made from. */
export const isUsablePerson = shape<DiscipleRecord>(
  texts('id', 'name', 'portraitSetId', 'spiritRootId', 'identity', 'status'),
  each(oneOf('male', 'female'), 'gender'),
  numbers('age', 'lifespan', 'realmCeiling', 'cultivation', ...CULTIVATION_CORE_KEYS),
  numbers('spiritRootScoreBonus', 'spiritRootAptitudeBonus', 'spiritRootRiskReduction'),
  each(realm => isIndex(realm) && realm <= MAX_REALM_INDEX, 'realm'),
  each(shape<DiscipleRecord['skills']>(numbers(...DISCIPLE_SKILL_LIST)), 'skills'),
  each(areTalentSlots, 'talents'),
  each(listOf(maybe(isText)), 'equippedTalismanProductIds', 'equippedPillProductIds'),
  each(isPlainObject, 'spiritRootTraitMinimums', 'talentBonuses', 'memberPillUses'),
  optional(numbers('currentHp', 'injuredUntilMonth', 'fallenAtMonth', 'bornAtMonth', 'appearanceAge')),
  optional(numbers('loyalty', 'pillToxicity', 'cultivationSpeedPercent')),
  optional(texts('position', 'location', 'currentTask', 'currentGongfaId', 'equippedWeaponProductId')),
);
