/*
 * Checks how a technique is chosen for a member from a list of scriptures. The first group covers
 * what the choice rests on: which attributes a spirit root can practise, and whether the peak
 * preferences match the catalog. The second runs both selectors, which drop unusable candidates
 * and then compare grade first and id last.
 */
import { describe, expect, it } from 'vitest';
import { isGongfaAttributeCompatibleWithSpiritRoot as isCompatible } from '../../members/cultivation/SpiritRootTable';
import {
  getScriptureDefinition,
  listScriptureCatalog,
  type ScriptureDefinition,
} from '../scriptures/ScriptureCatalog';
import { GONGFA_CATALOG } from './GongfaCatalog';
import {
  PEAK_GONGFA_PREFERENCES,
  selectDefaultPeakGongfaId,
  selectHighestGradeGongfaId,
} from './PeakGongfaSelector';

/**
 * The cast hides a failed lookup, so a misspelt id would surface only later, inside a selector.
 */
const library = (...ids: string[]) => ids.map(id => getScriptureDefinition(id) as ScriptureDefinition);

describe('spirit roots and techniques', () => {
  it.each([
    ['metal_fire', 'metal fire universal', 'wood'],
    ['five_element_mixed', 'earth water universal', 'thunder ice'],
    ['thunder', 'thunder universal', 'metal'],
  ] as const)('%s practises %s, not %s', (root, yes, no) => {
    // The cast to one attribute only satisfies the parameter type; the strings being tested are
    // names of various attributes.
    const practised = (attribute: string) => isCompatible(root, attribute as 'metal');
    expect(yes.split(' ').filter(attribute => !practised(attribute))).toEqual([]);
    expect(no.split(' ').filter(practised)).toEqual([]);
  });

  it('prefers, on each peak, exactly the attributes that have a series for it', () => {
    for (const preference of Object.values(PEAK_GONGFA_PREFERENCES)) {
      const series = GONGFA_CATALOG.filter(
        ({ focus, grade }) => focus === preference?.focus && grade === 'common',
      );
      // Sorting both sides ignores the order of preference but still catches a missing, extra or
      // repeated attribute. Adding a common technique with a new attribute for a peak's focus
      // therefore requires an entry in that peak's list.
      expect(preference?.attributes.toSorted()).toEqual(series.map(({ attribute }) => attribute).toSorted());
    }
  });
});

describe('choosing a technique', () => {
  it('takes the best grade for the peak, then the attribute the peak prefers', () => {
    const member = { spiritRootId: 'wood_fire', realm: 10 };
    const refined = library('gongfa_jing_baicao_yundan', 'gongfa_jing_lihuo_danxin');
    // Both candidates are refined and suit the root, so the list of the dan peak decides: fire
    // stands before wood.
    expect(selectDefaultPeakGongfaId(member, 'dan', refined)).toBe('gongfa_jing_lihuo_danxin');
    const richer = [...refined, ...library('gongfa_ling_baicao_yundan')];
    // Grade is compared before preference, so the wood technique of spirit grade now beats the
    // refined fire one.
    expect(selectDefaultPeakGongfaId(member, 'dan', richer)).toBe('gongfa_ling_baicao_yundan');
  });

  it('finds nothing on the main peak, for a root without a series, or past every realm cap', () => {
    const all = listScriptureCatalog();
    const common = all.filter(({ grade }) => grade === 'common');
    expect(selectDefaultPeakGongfaId({ spiritRootId: 'fire', realm: 1 }, 'main', all)).toBeNull();
    // No alchemy series has the ice attribute, and the universal technique, though it suits every
    // root, is left out of peak choices.
    expect(selectDefaultPeakGongfaId({ spiritRootId: 'ice', realm: 1 }, 'dan', all)).toBeNull();
    // Common techniques end at realm 19, so a member at realm 20 is past all of them.
    expect(selectDefaultPeakGongfaId({ spiritRootId: 'fire', realm: 20 }, 'dan', common)).toBeNull();
    expect(selectHighestGradeGongfaId({ spiritRootId: 'fire', realm: 20 }, common)).toBeNull();
  });

  it('takes the smallest id among techniques of the highest grade, whatever their focus', () => {
    const member = { spiritRootId: 'fire', realm: 10 };
    expect(
      selectHighestGradeGongfaId(member, library('gongfa_jing_lihuo_fenyang', 'gongfa_jing_chiyan_fujing')),
    ).toBe('gongfa_jing_chiyan_fujing');
    // The universal technique gets no special rank: its id wins here because it sorts before
    // yanyu, and loses below because dihuo sorts before it.
    expect(
      selectHighestGradeGongfaId(member, library('gongfa_fan_universal', 'gongfa_fan_yanyu_buzhen')),
    ).toBe('gongfa_fan_universal');
    expect(
      selectHighestGradeGongfaId(member, library('gongfa_fan_universal', 'gongfa_fan_dihuo_duanyuan')),
    ).toBe('gongfa_fan_dihuo_duanyuan');
  });

  it('ignores scriptures of other kinds, whatever fields they carry', () => {
    const [technique] = library('gongfa_jing_lihuo_danxin');
    // Everything but the kind still fits, so the kind check alone must reject this entry in both
    // selectors.
    const impostor = { ...technique, kind: 'danfang' };
    expect(selectDefaultPeakGongfaId({ spiritRootId: 'fire', realm: 1 }, 'dan', [impostor])).toBeNull();
    expect(selectHighestGradeGongfaId({ spiritRootId: 'fire', realm: 1 }, [impostor])).toBeNull();
  });
});
