/*
 * Reduces the techniques a sect owns to one per spirit-root attribute for a given peak, and counts
 * the disciples able to cultivate each. It only reads its arguments and the rule tables.
 */
import { compareIds } from '../../base/collation';
import { GRADES } from '../../base/Grade';
import type { GongfaElement } from '../../catalogs/gongfa/GongfaTypes';
import { PEAK_GONGFA_PREFERENCES } from '../../catalogs/gongfa/PeakGongfaSelector';
import type { ScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { getSpiritRootElements } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { ProfessionalPeakId } from '../../members/peaks';

export type GongfaScripture = Extract<ScriptureDefinition, { kind: 'gongfa' }>;

export interface LineagePath {
  readonly definition: GongfaScripture;
  /** How many of the disciples have a spirit root that can cultivate it. */
  readonly suitableCount: number;
}

/**
 * Compares grade, then realm cap, then id; each `||` moves on only when the difference before it
 * is 0. The ids are passed in reverse, so the one that sorts first wins and the choice does not
 * depend on the order of `owned`.
 */
function isBetter(a: GongfaScripture, b: GongfaScripture): boolean {
  const lead =
    GRADES.indexOf(a.grade) - GRADES.indexOf(b.grade) ||
    (a.gongfaRealmCap ?? -1) - (b.gongfaRealmCap ?? -1) ||
    compareIds(b.id, a.id);
  return lead > 0;
}

/** The best owned technique of the peak's focus for each spirit-root attribute. */
export function chooseLineagePaths(
  peak: ProfessionalPeakId,
  owned: readonly GongfaScripture[],
  disciples: readonly Pick<DiscipleRecord, 'spiritRootId'>[],
): LineagePath[] {
  const { focus, attributes } = PEAK_GONGFA_PREFERENCES[peak]!;
  const best = new Map<GongfaElement, GongfaScripture>();
  for (const technique of owned) {
    const attribute = technique.gongfaAttribute;
    if (technique.gongfaFocus !== focus || attribute === 'universal') continue;
    const kept = best.get(attribute);
    if (!kept || isBetter(technique, kept)) best.set(attribute, technique);
  }
  // Attributes the peak does not list share the rank after the last listed one, and keep the order
  // in which `owned` first brought them up.
  const rankOf = (attribute: GongfaElement) =>
    attributes.includes(attribute) ? attributes.indexOf(attribute) : attributes.length;
  // A disciple with several elements counts for several paths, so the counts may add up to more
  // than the number of disciples.
  const roots = disciples.map(disciple => getSpiritRootElements(disciple.spiritRootId));
  return [...best]
    .sort(([a], [b]) => rankOf(a) - rankOf(b))
    .map(([attribute, definition]) => ({
      definition,
      suitableCount: roots.filter(root => root.includes(attribute)).length,
    }));
}
