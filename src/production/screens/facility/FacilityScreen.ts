// What sets one facility's panel apart: its paintings, its wording, and the figures that it shows.
import type { Color } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { BuildingUpgradeOffer } from '../../../sect/screens/buildingUpgradePopup';
import type { Fact } from '../../../ui';
import type { Facility } from '../../facility/Facility';
import type { FacilityRecipe } from '../../facility/FacilityDescription';
import type { ProductionFacilityKind } from '../../facility/stored/facilityStores';
import type { RecipeScripture } from '../workshops/recipePurposes';
import type { SlotState, SlotView } from './SlotView';
import type { WorkEffect } from './workEffect';

/** A state that is left out has no text. */
export type ByState = Readonly<Partial<Record<SlotState, string>>>;

export interface Line {
  readonly text: string;
  readonly color?: Color;
  /** The path of a picture in front of the text. */
  readonly icon?: string;
}

export interface Paintings {
  getPath(level: number, isWorking: boolean): string;
  /** As shares of the square in which a painting is shown. */
  readonly size: { readonly width: number; readonly height: number };
  readonly workEffect?: WorkEffect;
}

export interface SlotCardTexts {
  readonly title: string;
  readonly badge?: string;
  /** The last line of a card with a timer, the main line of any other. */
  readonly line: string;
  readonly note?: string;
}

export interface RecipeEntry {
  readonly purpose?: string;
  readonly detail: string;
  /** Marks the entry in place of its grade, and answers a tap on it. */
  readonly obstacle?: Obstacle;
  /** Shown when the entry is held. */
  readonly scripture?: RecipeScripture;
}

export interface Obstacle {
  readonly mark: string;
  readonly reason: string;
}

/** The recipe row or the member row of the selected slot, and the picker that it opens. */
interface Choice {
  readonly rowTitle: string;
  readonly pickerTitle: string;
  /** In place of the name while nothing is chosen. */
  readonly vacantText: string;
  readonly emptyListText: string;
  /** The states in which the choice can't be changed, with the toast that says so. */
  readonly busyTexts: ByState;
  /** Whether the picker opens all the same while the slot works, to be read. */
  readonly opensAtWork?: boolean;
  readonly refusedText: string;
}

export interface RecipeChoice extends Choice {
  readonly pickerName: string;
  readonly vacantIcon: string;
  /** Defaults to the product's icon. */
  getIcon?(recipe: FacilityRecipe): string;
  formatName(recipe: FacilityRecipe): string;
  /** Orders the picker; equal recipes keep the catalog's order. */
  compare(a: FacilityRecipe, b: FacilityRecipe): number;
  /** Follows the current recipe in the picker's first line. */
  getSummary(view: SlotView, count: number): string;
  /** Where more of them come from, for a picker that has none. */
  readonly sourceText: string;
  describe(view: SlotView, recipe: FacilityRecipe): RecipeEntry;
  readonly hint?: string;
  getChosenToast?(recipe: FacilityRecipe): string;
}

export interface WorkerChoice extends Choice {
  /** Under the vacant row. */
  readonly vacantNote?: string;
  /** Whether the picker shows divine sense and fortune besides the skill. */
  readonly listsAttributes?: boolean;
  getObstacle?(view: SlotView, member: DiscipleRecord): Obstacle | undefined;
  getChosenToast?(member: DiscipleRecord): string;
}

export interface OutlookDetails {
  readonly title: string;
  readonly factors: readonly Fact[];
  readonly total: Fact;
  readonly note: string;
  /** Replaces the usual rules of learning. */
  readonly learningRules?: readonly string[];
}

export interface SupplyList {
  readonly title: string;
  /** Under the title; it doesn't scroll with the lines. */
  readonly headline?: string;
  readonly lines: readonly Line[];
}

export interface SlotConstructionTexts {
  /** What the work is called: "建造". */
  readonly verb: string;
  readonly subtitle?: string;
  readonly facts: readonly Fact[];
  /** The toast, up to the duration. */
  getStartedText(slotNumber: number): string;
}

export interface SlotUpgradeTexts {
  /** The row with the highest grade that the slot can make, and what follows that grade at the top level. */
  readonly limitName: string;
  readonly limitSuffix: string;
  getBonus(view: SlotView): Fact;
  readonly notes: readonly string[];
  readonly workingText: string;
}

export interface FacilityScreen {
  readonly kind: ProductionFacilityKind;
  /** By level, from 1. */
  readonly slotNames: readonly string[];
  readonly paintings: Paintings;
  /** The main quest's guide finds these nodes by name. */
  readonly nodeNames: { readonly start: string; readonly rowButton: string };
  /** "第3炉位" */
  formatSlotNumber(slotNumber: number): string;
  /** The number of slots that a level of the building lists. */
  countListedSlots(level: number): number;

  readonly header: { getFact(facility: Facility): string; getButtonText(facility: Facility): string };
  describeCard(view: SlotView): SlotCardTexts;
  /** Of a card's badge and bar. */
  readonly stateColors: Readonly<Partial<Record<SlotState, Color>>>;
  /** Answers a tap on a locked card, as a tip on the card or as a toast. */
  getLockedRefusal(view: SlotView): { readonly tip: string } | { readonly toast: string };
  /** What the slots do, as in "正在炼丹". */
  readonly activity: string;
  getStatusLines(view: SlotView): readonly [Line, Line];
  getUpgradeButton(view: SlotView): { readonly text: string; readonly isDimmed: boolean };
  readonly continuous: {
    readonly title: string;
    readonly toasts?: Readonly<Record<'on' | 'off' | 'upgrading', string>>;
  };
  /** The name of the switch in the peak's hall that fills idle slots. */
  readonly automaticWork: string;
  getRowButtonText(hasChoice: boolean): string;
  readonly recipes: RecipeChoice;
  readonly workers: WorkerChoice;
  readonly outlook: {
    getSummary(view: SlotView): Fact;
    /** Replaces the link to the details. The block then shows its bar also without a member. */
    readonly hint?: string;
    /** A string is the toast that says why there are none. */
    getDetails(view: SlotView): OutlookDetails | string;
  };
  getSupplies(view: SlotView): readonly [SupplyList, SupplyList];
  readonly start: {
    readonly text: string;
    readonly busyTexts: ByState;
    readonly busyTips: ByState;
    readonly toast: Readonly<{ text: string; isHighlighted: boolean }>;
  };

  readonly roomUpgrade: Pick<BuildingUpgradeOffer, 'verb' | 'facts' | 'note' | 'noteAtTop'>;
  readonly construction: SlotConstructionTexts;
  readonly slotUpgrade: SlotUpgradeTexts;
}
