/*
 * Keeps the player's way through the opening story and turns the answers into a founding record.
 * `stepIndex` picks the step, and the step picks the page and the options; `selectOption` stores
 * an answer by option id. The variant roots are a second page inside the `spiritualRoot` step,
 * switched by `choosingVariantRoot` without moving the index. `canGoNext` and `canStartGame` are
 * questions for the caller: the methods that move on or build the record do not ask them.
 */
import { DEFAULT_SECT_NAME, type StartSetupRecord } from '../../core/save/StartSetupData';
import { pickDisciplePortraitSetId } from '../../members/generation/DisciplePortraits';
import { createFoundingRecord, createRandomSeed } from './founding/FoundingRecord';
import { DEFAULT_RULER_NAME, isValidName, type RulerGender } from './founding/StartNames';
import {
  START_IDENTITY_OPTIONS,
  START_MOTIVE_OPTIONS,
  START_PURSUIT_OPTIONS,
  START_SPIRITUAL_ROOT_OPTIONS,
  START_TALENT_OPTIONS,
  START_TOKEN_OPTIONS,
  START_VARIANT_ROOT_OPTIONS,
  type StartSetupOption,
  VARIANT_ROOT_CHOICE,
} from './founding/StartSetupOptions';
import {
  isIntroStep,
  START_STORY_PAGES,
  START_STORY_STEPS,
  type StartStoryPage,
  type StartStoryStep,
  VARIANT_ROOT_PAGE,
} from './StartStoryPages';

/**
 * The keys decide which steps ask a question. `canStartGame` walks them too, so a step added here
 * must be answered before the game can start. `satisfies` checks the keys against the steps and
 * still leaves `ChoiceStep` with just these six.
 */
const CHOICE_TABLES = {
  identity: START_IDENTITY_OPTIONS,
  motive: START_MOTIVE_OPTIONS,
  spiritualRoot: START_SPIRITUAL_ROOT_OPTIONS,
  talent: START_TALENT_OPTIONS,
  token: START_TOKEN_OPTIONS,
  pursuit: START_PURSUIT_OPTIONS,
} as const satisfies Partial<Record<StartStoryStep, readonly StartSetupOption[]>>;
type ChoiceStep = keyof typeof CHOICE_TABLES;

function asChoiceStep(step: StartStoryStep): ChoiceStep | null {
  return step in CHOICE_TABLES ? (step as ChoiceStep) : null;
}

/** The state of the opening story: current page and answers so far. It does not depend on the screen. */
export class StartStory {
  /**
   * Must stay a valid index of `START_STORY_STEPS`, since `step` reads it unchecked; `goNext` and
   * `goBack` clamp it to both ends.
   */
  stepIndex = 0;
  /**
   * Set only on the `spiritualRoot` step. `goNext` and `goBack` clear it before the index can move
   * again.
   */
  choosingVariantRoot = false;
  /**
   * Survives a change to an ordinary root, so it counts only while `selected.spiritualRoot` is
   * `VARIANT_ROOT_CHOICE`.
   */
  selectedVariantRoot: string | null = null;
  selectedRulerGender: RulerGender = 'male';
  readonly rulerPortraitSetIds: Record<RulerGender, string>;
  /** True while the player has to wait for a portrait; until then the record would name the one before. */
  readonly rulerPortraitLoading: Record<RulerGender, boolean> = { male: false, female: false };
  /** The raw text of the name fields. */
  rulerNameText = '';
  sectNameText = '';
  private readonly selected: Partial<Record<ChoiceStep, string>> = {};

  /** One seed serves all that is founded in this story, so a second attempt founds the same sect. */
  constructor(private readonly selectedSetupSeed = createRandomSeed()) {
    // Both genders get a portrait from the same seed up front, so switching the gender needs no
    // new draw.
    this.rulerPortraitSetIds = {
      male: pickDisciplePortraitSetId('male', selectedSetupSeed),
      female: pickDisciplePortraitSetId('female', selectedSetupSeed),
    };
  }

  get step(): StartStoryStep {
    return START_STORY_STEPS[this.stepIndex]!;
  }

  /**
   * The variant page has no step of its own, so it has to be checked before the table is read.
   */
  get page(): StartStoryPage {
    return this.choosingVariantRoot ? VARIANT_ROOT_PAGE : START_STORY_PAGES[this.step];
  }

  // Answers

  getCurrentOptions(): readonly StartSetupOption[] {
    // Steps without a table, narration and names, give an empty list, so `selectOption` finds
    // nothing to store there.
    const step = asChoiceStep(this.step);
    if (!step) return [];
    if (this.choosingVariantRoot) return START_VARIANT_ROOT_OPTIONS;
    const variant = START_VARIANT_ROOT_OPTIONS.find(({ id }) => id === this.selectedVariantRoot);
    if (step !== 'spiritualRoot' || !variant) return CHOICE_TABLES[step];
    // Swaps one card in a new array and leaves the shared table alone. Length and order stay the
    // same, so an index from the screen still points at the right option.
    return CHOICE_TABLES[step].map(option =>
      option.id === VARIANT_ROOT_CHOICE ? nameVariant(variant) : option,
    );
  }

  /**
   * On the root page a chosen ice root reads as `variant`, the id of its card; `ice` itself is
   * returned only on the variant page.
   */
  getSelectedValueForStep(): string | null {
    if (this.choosingVariantRoot) return this.selectedVariantRoot;
    const step = asChoiceStep(this.step);
    return (step && this.selected[step]) ?? null;
  }

  selectOption(index: number): void {
    const step = asChoiceStep(this.step);
    // An index out of range, -1 included, finds no option and changes nothing.
    const option = this.getCurrentOptions()[index];
    if (!step || !option) return;
    if (this.choosingVariantRoot) {
      this.selectedVariantRoot = option.id;
      return;
    }
    this.selected[step] = option.id;
    // Tapping the variant card opens its page even when a variant was picked before, which is how
    // the player can change it.
    this.choosingVariantRoot = step === 'spiritualRoot' && option.id === VARIANT_ROOT_CHOICE;
  }

  getRulerName(): string {
    // The default replaces only an empty field. Spaces alone are kept, trimmed to an empty name
    // and then refused.
    return (this.rulerNameText || DEFAULT_RULER_NAME).trim();
  }

  getSectName(): string {
    return (this.sectNameText || DEFAULT_SECT_NAME).trim();
  }

  // Navigation

  private get mustChooseVariant(): boolean {
    return this.selected.spiritualRoot === VARIANT_ROOT_CHOICE && !this.selectedVariantRoot;
  }

  private get isRulerReady(): boolean {
    // Waits for the portrait of the chosen gender only; the other one may still be loading.
    return isValidName(this.getRulerName()) && !this.rulerPortraitLoading[this.selectedRulerGender];
  }

  canGoNext(): boolean {
    if (this.step === 'sectName') return false;
    if (this.step === 'rulerName') return this.isRulerReady;
    // The variant card alone is enough here, because Next must then work to open the variant page.
    // On that page a variant has to be picked first.
    return isIntroStep(this.step) || this.getSelectedValueForStep() !== null;
  }

  /**
   * Looks at the whole story whatever the current step, so answers that were jumped over are
   * caught here.
   */
  canStartGame(): boolean {
    const answered = Object.keys(CHOICE_TABLES).every(step => this.selected[step as ChoiceStep]);
    return answered && !this.mustChooseVariant && this.isRulerReady && isValidName(this.getSectName());
  }

  /**
   * One tap does one of three things: it closes the variant page, opens it if a variant is still
   * owed, or moves on. After a variant is confirmed the player is back on the root page and needs
   * a second tap to reach `talent`.
   */
  goNext(): void {
    if (this.choosingVariantRoot) this.choosingVariantRoot = false;
    else if (this.step === 'spiritualRoot' && this.mustChooseVariant) this.choosingVariantRoot = true;
    else this.stepIndex = Math.min(this.stepIndex + 1, START_STORY_STEPS.length - 1);
  }

  goBack(): void {
    // Leaving the variant page this way keeps a variant already picked.
    if (this.choosingVariantRoot) this.choosingVariantRoot = false;
    else this.stepIndex = Math.max(0, this.stepIndex - 1);
  }

  /**
   * The first two checks follow the order of `goNext`, so the label names what the tap will do.
   */
  getNextButtonText(): string {
    if (this.choosingVariantRoot) return '确认灵根';
    if (this.step === 'spiritualRoot' && this.mustChooseVariant) return '选择异灵根';
    if (this.step === 'introToken') return '开始';
    return this.step === 'rulerName' ? '写入令中' : '继续';
  }

  /** Only when `canStartGame`: the record needs every answer. */
  createSelectedStartSetupResult(): StartSetupRecord {
    // The cast hides missing answers from the type checker; a skipped question would pass into the
    // record as undefined.
    const { identity, motive, spiritualRoot, talent, token, pursuit } = this.selected as Record<
      ChoiceStep,
      string
    >;
    const gender = this.selectedRulerGender;
    return createFoundingRecord(
      {
        rulerName: this.getRulerName(),
        rulerGender: gender,
        rulerPortraitSetId: this.rulerPortraitSetIds[gender],
        sectName: this.getSectName(),
      },
      {
        rulerIdentity: identity,
        rulerMotive: motive,
        spiritualRoot: spiritualRoot === VARIANT_ROOT_CHOICE ? this.selectedVariantRoot! : spiritualRoot,
        talent,
        origin: token,
        pursuit,
      },
      this.selectedSetupSeed,
    );
  }
}

/** The card of the variant roots, after one of them has been chosen. */
function nameVariant({ title, description, benefit }: StartSetupOption): StartSetupOption {
  // Keeps the id of the replaced card, so it stays marked as chosen and can be tapped again. The
  // root 冰灵根 becomes 异灵根·冰.
  return { id: VARIANT_ROOT_CHOICE, title: `异灵根·${title.replace('灵根', '')}`, description, benefit };
}
