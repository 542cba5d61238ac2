/*
 * Holds the recruitment settings under edit and applies the side effects of each change. The
 * toggles of grades and minimums end in `followFilters`, which moves the main switch, while steps
 * leave it alone because they do not change how many filters there are.
 * `keepEnabledWithoutFilters` remembers that the player turned the switch on by hand.
 */
import type { SpiritRootGrade } from '../../../members/cultivation/SpiritRootTable';
import {
  clampMinimum,
  countAutoRecruitFilters,
  createInitialShanmenAutoRecruitSettings,
  type Minimums,
  type ShanmenAutoRecruitSettings,
} from '../../gate/AutoRecruitRules';

const FIRST_MINIMUM = 60;
const MINIMUM_STEP = 5;

/** The settings while the player edits them. The main switch follows the filters unless it was turned on by hand. */
export class AutoRecruitDraft {
  /**
   * Keeps and changes the given object without copying it, so the caller must pass one that may be
   * edited.
   */
  constructor(public settings: ShanmenAutoRecruitSettings) {}

  toggleGrade(grade: SpiritRootGrade): void {
    const grades = this.settings.spiritRootGrades;
    const isAdded = !grades.includes(grade);
    // Builds a new array, unlike the minimums, which are changed in place.
    this.settings.spiritRootGrades = isAdded ? [...grades, grade] : grades.filter(other => other !== grade);
    this.followFilters(isAdded);
  }

  /** `minimums` is one of the two maps of `settings`. */
  toggleMinimum<Key extends string>(minimums: Minimums<Key>, key: Key): void {
    const isAdded = minimums[key] === undefined;
    // A newly set minimum starts at 60, and one step up then asks for 65.
    if (isAdded) minimums[key] = FIRST_MINIMUM;
    else delete minimums[key];
    this.followFilters(isAdded);
  }

  stepMinimum<Key extends string>(minimums: Minimums<Key>, key: Key, direction: 1 | -1): void {
    const minimum = minimums[key];
    // Steps stay within the bounds of `clampMinimum` and do not remove a minimum.
    if (minimum !== undefined) minimums[key] = clampMinimum(minimum + direction * MINIMUM_STEP);
  }

  toggleEnabled(): void {
    this.settings.enabled = !this.settings.enabled;
    // Turning the switch off clears the mark too, so the filters lead again.
    this.settings.keepEnabledWithoutFilters = this.settings.enabled;
  }

  reset(): void {
    // Maps taken from the former `settings` are detached from now on, and changing them has no
    // effect on the draft.
    this.settings = createInitialShanmenAutoRecruitSettings();
  }

  /**
   * Adding a filter turns the switch on even after it was turned off by hand. Removing one turns
   * it off just when none is left: add one grade and remove it, and the switch ends off, unless
   * the player had turned it on personally.
   */
  private followFilters(isAdded: boolean): void {
    const { settings } = this;
    if (isAdded) settings.enabled = true;
    else if (countAutoRecruitFilters(settings) === 0 && !settings.keepEnabledWithoutFilters) {
      settings.enabled = false;
    }
  }
}
