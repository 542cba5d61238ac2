/*
 * Proposes a technique id for a member from the library and the player's rule. It changes nothing
 * on the member: `GongfaAssignment` decides whether to accept the proposal. `resolve` reads the
 * rule first, then the lists shared by all members, and falls back on the universal technique when
 * nothing else is selected.
 */
import { UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import {
  selectDefaultPeakGongfaId,
  selectHighestGradeGongfaId,
} from '../../catalogs/gongfa/PeakGongfaSelector';
import type { ScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { type ScriptureState, scriptureSection } from '../../catalogs/scriptures/ScriptureSection';
import { getCurrentSave } from '../../core/save/currentSave';
import { evaluatePeakRecommendation } from '../../sect/peaks/PeakRecommendation';
import type { DiscipleRecord } from '../DiscipleRecord';
import type { MemberSettingsState } from '../settings/MemberSettingsSection';
import { resolveActiveGongfaState } from '../stats/DiscipleEffectiveStats';

interface Library {
  /**
   * The state the lists were built from, compared by identity.
   */
  source: ScriptureState;
  candidates: ScriptureDefinition[];
  gongfa: GongfaDefinition[];
}

/** Chooses a member's technique when assignment is automatic. */
export class PeakGongfaResolver {
  /** Cached across members until the scripture section is replaced. */
  private static library: Library | null = null;

  static getPriority(): MemberSettingsState['gongfaPriority'] {
    return getCurrentSave()?.memberSettings?.gongfaPriority ?? 'suitability';
  }

  static resolve(member: DiscipleRecord, peak: string): string {
    const priority = PeakGongfaResolver.getPriority();
    // Proposing the member's own technique leaves the caller nothing to change.
    if (priority === 'off') return member.currentGongfaId ?? UNIVERSAL_FAN_GONGFA.id;
    const { candidates, gongfa } = PeakGongfaResolver.getLibrary();
    if (priority === 'grade') {
      return selectHighestGradeGongfaId(member, candidates) ?? UNIVERSAL_FAN_GONGFA.id;
    }
    // The main peak defers to the peak recommended for the member. Without a recommendation
    // `suited` stays empty and the fallback below decides.
    const suitedPeak = peak === 'main' ? evaluatePeakRecommendation(member, gongfa).recommendedPeak : peak;
    const suited = suitedPeak && selectDefaultPeakGongfaId(member, suitedPeak, candidates);
    if (suited) return suited;
    // The universal technique ends early, so a member whose root has lost the present one takes one of any craft.
    const needsAny = member.currentGongfaId !== null && !resolveActiveGongfaState(member);
    // A member with no technique at all gets the universal one here, not the best of another
    // craft.
    return (needsAny && selectHighestGradeGongfaId(member, candidates)) || UNIVERSAL_FAN_GONGFA.id;
  }

  private static getLibrary(): Library {
    const source = scriptureSection.state;
    const known = PeakGongfaResolver.library;
    // Collecting must put a new state object in place, since a change inside the same object would
    // leave these lists as they were.
    if (known?.source === source) return known;
    const entries = ScriptureRepository.list();
    const library = {
      source,
      candidates: entries.map(entry => entry.definition),
      gongfa: ScriptureRepository.listGongfa(),
    };
    PeakGongfaResolver.library = library;
    return library;
  }
}
