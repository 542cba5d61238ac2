import { compareIds } from '../../base/collation';
import { GRADES } from '../../base/Grade';
import type { GongfaAttribute, GongfaFocus } from '../../catalogs/gongfa/GongfaTypes';
import type { ScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { getSpiritRootElements } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { ProfessionalPeakId } from '../SectSection';

export type GongfaScripture = Extract<ScriptureDefinition, { kind: 'gongfa' }>;

export interface LineagePath {
  readonly definition: GongfaScripture;
  /** How many of the disciples have a spirit root that can cultivate it. */
  readonly suitableCount: number;
}

/** `order` lists attributes; those that it leaves out come last. */
const LINEAGES: Readonly<Record<ProfessionalPeakId, { focus: GongfaFocus; order: string }>> = {
  dan: {
    focus: 'alchemy',
    order:
      'fire wood earth water metal poison blood ice thunder wind dark light soul star sound dream shadow',
  },
  wu: {
    focus: 'combat',
    order:
      'thunder fire metal wind ice earth water wood light dark blood poison soul star sound dream shadow',
  },
  qi: { focus: 'crafting', order: 'fire metal earth thunder wood water' },
  fu: {
    focus: 'talisman',
    order:
      'wood metal water fire earth thunder wind ice light dark poison blood soul star sound dream shadow',
  },
  zhen: {
    focus: 'formation',
    order: 'earth water wood metal fire star soul wind ice light dark sound dream shadow',
  },
};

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
  const { focus, order } = LINEAGES[peak];
  const best = new Map<GongfaAttribute, GongfaScripture>();
  for (const technique of owned) {
    const attribute = technique.gongfaAttribute;
    if (technique.gongfaFocus !== focus || attribute === 'universal') continue;
    const kept = best.get(attribute);
    if (!kept || isBetter(technique, kept)) best.set(attribute, technique);
  }
  const attributes = order.split(' ');
  const rankOf = (attribute: string) =>
    attributes.includes(attribute) ? attributes.indexOf(attribute) : attributes.length;
  const roots = disciples.map(disciple => getSpiritRootElements(disciple.spiritRootId));
  return [...best]
    .sort(([a], [b]) => rankOf(a) - rankOf(b))
    .map(([attribute, definition]) => ({
      definition,
      suitableCount: roots.filter(root => root.includes(attribute)).length,
    }));
}
