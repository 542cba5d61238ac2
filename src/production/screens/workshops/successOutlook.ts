import { NO_FACTORS } from '../../facility/craftingRules';
import type { FacilityScreen } from '../facility/FacilityScreen';
import type { SlotView } from '../facility/SlotView';
import type { CraftWords } from './CraftWords';

export interface SuccessTexts {
  readonly totalName: string;
  readonly detailsTitle: string;
  /** The rows of the member's skill, of the slot and of the room. */
  readonly factorNames: Readonly<Record<'skill' | 'slot' | 'room', string>>;
  /** Shows the skill's row as the base of the chance, without a plus sign. */
  readonly isSkillUnsigned?: boolean;
  /** Under the total: for a running batch, for one whose factors weren't stored, and before the start. */
  readonly notes: Readonly<Record<'locked' | 'lockedChance' | 'planned', string>>;
  readonly learningRules?: readonly string[];
}

export function formatSigned(value: number): string {
  return value < 0 ? String(value) : `+${value}`;
}

/** Why no batch can be planned, or null when one can. */
export function getPlanningNote(words: CraftWords, { facility, slot }: SlotView): string | null {
  const forecast = facility.forecast(slot);
  if (!forecast) return `选择${words.recipe}与${words.worker}后显示详细构成`;
  const { qualified, effectiveSkill, requiredSkill } = forecast;
  return qualified ? null : `${words.skill}不足：当前 ${Math.floor(effectiveSkill)}，需要 ${requiredSkill}`;
}

/** The outlook of a craft that can fail. */
export function describeSuccessOutlook(words: CraftWords, texts: SuccessTexts): FacilityScreen['outlook'] {
  const { factorNames: names, notes } = texts;
  const getSummary = ({ facility, slot }: SlotView) => {
    const chance = (facility.getLockedOutlook(slot) ?? facility.forecast(slot))?.total;
    return { name: texts.totalName, value: chance === undefined ? '--%' : `${Math.floor(chance)}%` };
  };
  return {
    getSummary,
    getDetails(view) {
      const stored = view.facility.getLockedOutlook(view.slot)?.factors;
      const locked = stored === NO_FACTORS ? undefined : stored;
      const factors = locked ?? view.facility.forecast(view.slot)?.factors;
      const factor = (name: string, value?: number, format: (value: number) => string = formatSigned) => ({
        name,
        value: value === undefined ? '--' : `${format(value)}%`,
      });
      const usualNote = view.state === 'working' ? notes.lockedChance : notes.planned;
      return {
        title: texts.detailsTitle,
        factors: [
          factor(names.skill, factors?.skill, texts.isSkillUnsigned ? String : formatSigned),
          factor('神 识', factors?.divineSense),
          factor('气 运', factors?.fortune),
          factor(names.slot, factors?.slot),
          factor(names.room, factors?.room),
        ],
        total: getSummary(view),
        note: locked ? notes.locked : (getPlanningNote(words, view) ?? usualNote),
        learningRules: texts.learningRules,
      };
    },
  };
}
