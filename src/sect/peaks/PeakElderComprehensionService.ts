/*
 * Gives the elders of every peak one roll per passed month to add a missing scripture to the
 * library, and reports the same chances to callers. Both uses share one path: the seated elders
 * are listed, then turned into a chance per grade that remembers each elder's part. The monthly
 * settlement goes on to draw a grade, a missing scripture of that grade and the elder who gets the
 * credit. Save and library are read afresh at each roll, so what one peak collects is no longer
 * missing for the next. The rolls only begin once `ensureStarted` has subscribed to the month
 * event.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { once } from '../../base/once';
import { pickOne, pickWeighted, type Weighted } from '../../base/random';
import { clamp } from '../../base/rounding';
import { isNegativePillProductId } from '../../catalogs/items/PillUsage';
import { listScriptureCatalog, type ScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import type { Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import {
  listPeakHolders,
  listSupremeElders,
  PEAK_ELDER_SLOT_LIMIT,
  SUPREME_ELDER_SLOT_LIMIT,
} from '../../members/offices/SectOffices';
import { PEAK_IDS, type PeakId, type ProfessionalPeakId } from '../../members/peaks';
import {
  getEffectiveDiscipleSkill,
  getEffectiveSpiritRootScore,
} from '../../members/stats/DiscipleEffectiveStats';
import { getProfessionalBuildingLevelCap, normalizeSectLevel } from '../SectLevelConfig';
import {
  COMPREHENSION_FIELDS,
  getComprehensionChance,
  MAX_COMPREHENSION_APTITUDE,
} from './ElderComprehensionRules';
import { PeakElderComprehensionNoticeCenter } from './PeakElderComprehensionNoticeCenter';

export interface GradeChance {
  grade: Grade;
  gradeName: string;
  /** Per month, unrounded. */
  chancePercent: number;
}

/**
 * The weights in `shares` add up to `chancePercent`, so the elder to credit is drawn by the same
 * numbers that made the chance.
 */
interface GradeOdds extends GradeChance {
  /** Each elder's part of the chance. */
  shares: Weighted<DiscipleRecord>[];
}

const LABEL = 'PeakElderComprehensionService';

const getSeatCount = (peak: PeakId) => (peak === 'main' ? SUPREME_ELDER_SLOT_LIMIT : PEAK_ELDER_SLOT_LIMIT);

/** The elders who count. A candidate is added as if appointed, when a seat is free. */
function listElders(peak: PeakId, candidate?: DiscipleRecord | null): DiscipleRecord[] {
  const elders = peak === 'main' ? listSupremeElders() : listPeakHolders('elder', peak);
  if (candidate && !elders.includes(candidate)) elders.push(candidate);
  // The candidate stands last, so when all seats are taken this cut drops them and the chances
  // stay those of the present elders.
  return elders.slice(0, getSeatCount(peak));
}

function getAptitude(member: DiscipleRecord, peak: PeakId): number {
  const { skill } = COMPREHENSION_FIELDS[peak];
  // A field without a skill is judged by insight plus spirit root score instead.
  const aptitude = skill
    ? getEffectiveDiscipleSkill(member, skill)
    : member.insight + getEffectiveSpiritRootScore(member);
  return clamp(aptitude, 0, MAX_COMPREHENSION_APTITUDE);
}

/**
 * Holds catalog entries and nothing about the library, so collecting a scripture never makes it
 * stale. Callers apply `isMissing` to the result themselves.
 */
const scripturesByField = new Map<`${PeakId}:${Grade}`, ScriptureDefinition[]>();

/** What a peak's elders can comprehend of a grade, whether the library has it or not. */
function listComprehensible(peak: PeakId, grade: Grade): ScriptureDefinition[] {
  const scriptures =
    scripturesByField.get(`${peak}:${grade}`) ??
    listScriptureCatalog().filter(
      scripture =>
        scripture.grade === grade &&
        scripture.kind === COMPREHENSION_FIELDS[peak].kind &&
        !(scripture.kind === 'danfang' && isNegativePillProductId(scripture.productId)),
    );
  scripturesByField.set(`${peak}:${grade}`, scriptures);
  return scriptures;
}

const isMissing = ({ id }: ScriptureDefinition) => !ScriptureRepository.has(id);

/** In rising order, the grades that the sect level allows and of which the library still lacks a scripture. */
function listOdds(peak: PeakId, elders: readonly DiscipleRecord[]): GradeOdds[] {
  const save = getCurrentSave();
  if (!save) return [];
  const sectLevel = normalizeSectLevel(save.sect.level);
  // Aptitude does not depend on the grade, so it is worked out once per elder before the grades
  // are gone through.
  const rated = elders.map(member => ({ member, aptitude: getAptitude(member, peak), realm: member.realm }));
  // The building level cap serves as a count of grades: a cap of 3 admits the first three. Grades
  // whose scriptures are all collected then drop out.
  return GRADES.slice(0, getProfessionalBuildingLevelCap(sectLevel))
    .filter(grade => listComprehensible(peak, grade).some(isMissing))
    .map(grade => {
      // The chance takes the number of seats, not of elders present, so an empty seat changes
      // nothing for the others.
      const shares = rated.map(elder => ({
        value: elder.member,
        weight: getComprehensionChance(elder, grade, sectLevel, getSeatCount(peak)),
      }));
      const chancePercent = shares.reduce((sum, { weight }) => sum + weight, 0);
      return { grade, gradeName: GRADE_NAMES[grade], chancePercent, shares };
    });
}

function listChances(peak: PeakId, candidate?: DiscipleRecord | null): GradeChance[] {
  // Leaves out the shares, so callers get no member records. Without elders the open grades are
  // still listed, at 0 percent.
  return listOdds(peak, listElders(peak, candidate)).map(({ shares, ...chance }) => chance);
}

/** Lower grades come first, so a total above 100 costs the highest grades their chance. */
function drawGrade(odds: readonly GradeOdds[]): GradeOdds | null {
  if (odds.length === 0) return null;
  // One roll decides among all grades. With chances of 30 and 20, a roll of 45 leaves 15, then -5,
  // and wins the second grade; a roll of 70 ends at 20 and wins nothing. The strict comparison
  // keeps a grade with chance 0 from winning.
  let rest = Time.random() * 100;
  for (const entry of odds) {
    rest -= entry.chancePercent;
    if (rest < 0) return entry;
  }
  return null;
}

function comprehend(peak: PeakId): void {
  const elders = listElders(peak);
  // Without elders this is false before any odds are listed or a random number is drawn.
  const won = elders.length > 0 && drawGrade(listOdds(peak, elders));
  if (!won) return;
  // `listOdds` keeps only grades with something missing, so this list has at least one entry to
  // pick from.
  const missing = listComprehensible(peak, won.grade).filter(isMissing);
  const scripture = pickOne(Time.random, missing)!;
  // The notice appears only when the library took the scripture. A won grade has a chance above 0,
  // so at least one elder has a share to be drawn by.
  if (!ScriptureRepository.collect(scripture.id)) return;
  PeakElderComprehensionNoticeCenter.show({
    officeName: peak === 'main' ? '太上长老' : `${SECT_PEAK_NAMES[peak]}长老`,
    elderName: pickWeighted(Time.random, won.shares)!.name,
    gradeName: won.gradeName,
    targetName: COMPREHENSION_FIELDS[peak].targetName,
    scriptureName: scripture.name,
  });
}

/** One step for each peak, since collecting a scripture sorts the whole library again. */
function* settleMonths(monthsPassed: number): Steps<void> {
  // Months are settled one after another: three passed months give each peak three rolls, each
  // based on the library as the earlier ones left it.
  for (let month = 0; month < monthsPassed; month++) {
    for (const peak of PEAK_IDS) {
      yield;
      comprehend(peak);
    }
  }
}

/** Each month the elders of every peak may comprehend one scripture that the library lacks. */
export class PeakElderComprehensionService {
  /**
   * A second subscription would double the monthly rolls, hence `once`.
   */
  static readonly ensureStarted = once(() =>
    GameTimeService.onMonthPassed(months => runStepsInSettlement(settleMonths(months), LABEL), LABEL),
  );

  static getTargetName(peak: ProfessionalPeakId): string {
    return COMPREHENSION_FIELDS[peak].targetName;
  }

  static getSupremeElderComprehensionAptitude(member: DiscipleRecord): number {
    return getAptitude(member, 'main');
  }

  /** With a candidate: the chances after appointing them. */
  static getCurrentGradeChances(peak: ProfessionalPeakId, candidate?: DiscipleRecord | null): GradeChance[] {
    return listChances(peak, candidate);
  }

  /** Only a candidate who lives on the main peak counts. */
  static getSupremeElderGongfaChances(candidate?: DiscipleRecord | null): GradeChance[] {
    return listChances('main', candidate?.peak === 'main' ? candidate : null);
  }
}
