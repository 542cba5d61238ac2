/*
 * Lays out one candidate as a list card: portrait and name, aptitude with attributes and skills,
 * and talents side by side, with the recruit button below between a specialty hint and a quest
 * note. candidateCard passes the record to small helpers that each draw one part. Pressing the
 * button calls back through the style object, so recruiting itself is left to the caller. The main
 * quest's target also gets a frame, drawn last because it needs the size of the finished card.
 */
import type { GameNode } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { computePromisedLingShi } from '../../../members/cultivation/CultivationRationTable';
import { getSpiritRootById, SPIRIT_ROOT_GRADE_NAMES } from '../../../members/cultivation/SpiritRootTable';
import { getAptitudeLabel } from '../../../members/DiscipleLabels';
import type { DiscipleRecord, TalentSlot } from '../../../members/DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  DISCIPLE_GENDER_NAMES,
  type DiscipleSkill,
} from '../../../members/DiscipleTypes';
import {
  evaluateDiscipleSpecialty,
  formatDiscipleSpecialtyHint,
} from '../../../members/offices/DiscipleSpecialtyRecommendation';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { openTalentTip, talentPill } from '../../../members/screens/talentPill';
import {
  CULTIVATION_ATTRIBUTE_NAMES,
  type CultivationAttribute,
} from '../../../members/stats/DiscipleAttributeRules';
import {
  button,
  column,
  divider,
  drawChosenFrame,
  fixed,
  formatNumber,
  grid,
  grow,
  palette,
  row,
  shape,
  text,
  wash,
} from '../../../ui';
import { getCandidateAptitude } from '../../gate/AutoRecruitRules';

/**
 * The list reserves this height for each row while the card sets none itself, so whatever is added
 * to the card has to fit into it, or this value has to grow too.
 */
export const CANDIDATE_CARD_HEIGHT = 384;

/**
 * Shared by the portrait and talent columns, which keeps the aptitude column in the middle of the
 * card.
 */
const SIDE_COLUMN_WIDTH = 156;
const SHOWN_TALENT_SLOTS = 3;
const SHOWN_SKILLS: readonly DiscipleSkill[] = ['dandao', 'lianqi', 'zhenfa', 'fulu', 'waiwu', 'wudao'];

export interface CandidateCardStyle {
  readonly name: string;
  /** The talent tip closes with this node. */
  readonly owner: GameNode;
  /**
   * Decided when the list is drawn; the recruit callback still has to handle a residence that has
   * filled since.
   */
  readonly canRecruit: boolean;
  /** Gets the button, as the anchor for a tip. */
  recruit(button: GameNode): void;
}

function identity(parent: GameNode, candidate: DiscipleRecord): void {
  const { name, gender, age } = candidate;
  column(parent, { justify: 'center', gap: 4 }, [
    slot => memberPortrait(slot, candidate, 132),
    slot => text(slot, name, { style: 'heading' }),
    slot => text(slot, `${DISCIPLE_GENDER_NAMES[gender]} · ${age}岁`, { style: 'caption' }),
  ]);
}

/**
 * Key ties the listed keys to the values, so a key without a number on the given object does not
 * compile. The object is the candidate itself for the core attributes and candidate.skills for the
 * skills. Six skills fill two rows of three.
 */
function figures<Key extends CultivationAttribute>(
  parent: GameNode,
  keys: readonly Key[],
  values: Readonly<Record<Key, number>>,
): void {
  grid(
    parent,
    { columns: 3, gap: 6, rowGap: 0, align: 'start' },
    keys.map(
      key => slot => text(slot, `${CULTIVATION_ATTRIBUTE_NAMES[key]} ${values[key]}`, { style: 'detail' }),
    ),
  );
}

function aptitude(parent: GameNode, candidate: DiscipleRecord): void {
  // An id that the table does not know still gives a card: the line shows the raw id, and the
  // rating becomes 未知 without an aptitude being computed.
  const root = getSpiritRootById(candidate.spiritRootId);
  const rootLine = root
    ? `${SPIRIT_ROOT_GRADE_NAMES[root.grade]} · ${root.name}`
    : ` · ${candidate.spiritRootId}`;
  const rating = root ? getAptitudeLabel(getCandidateAptitude(candidate)) : '未知';
  column(parent, { align: 'start', justify: 'between' }, [
    slot => text(slot, rootLine, { style: 'label' }),
    slot => text(slot, `资质评价·${rating}`, { style: 'caption', color: palette.accent }),
    slot => figures(slot, CULTIVATION_CORE_KEYS, candidate),
    divider(),
    slot => figures(slot, SHOWN_SKILLS, candidate.skills),
  ]);
}

/** From top to bottom: the awakened talents above the empty slots, and in each group the later slot first. */
function listShownTalents({ talents }: DiscipleRecord): TalentSlot[] {
  // A slot counts as awakened only with both a talent and a grade. The result is 1 or 0, so that
  // the sort can subtract.
  const isAwakened = ({ talentId, grade }: TalentSlot) => Number(Boolean(talentId && grade));
  // slice makes a copy, so sorting leaves the candidate's own array in its order. It also comes
  // first, so a talent beyond the third place cannot move up into view. Slots 1 to 3 with only
  // slot 2 awakened come out as 2, 3, 1.
  return talents
    .slice(0, SHOWN_TALENT_SLOTS)
    .sort((a, b) => isAwakened(b) - isAwakened(a) || b.slot - a.slot);
}

function talents(parent: GameNode, candidate: DiscipleRecord, owner: GameNode): void {
  column(
    parent,
    { justify: 'center', gap: 26 },
    listShownTalents(candidate).map(
      talent => slot => talentPill(slot, talent, () => openTalentTip(owner, talent)),
    ),
  );
}

function note(parent: GameNode, words: string, color: number): void {
  row(parent, { height: 46, padding: { x: 6 }, background: wash(color, 0.14, 23) }, [
    grow(slot => text(slot, words, { style: 'caption', align: 'center', color })),
  ]);
}

/** One person who asks to join, with everything that the player needs to decide. */
export function candidateCard(parent: GameNode, candidate: DiscipleRecord, style: CandidateCardStyle): void {
  const isQuestTarget = OpeningMainQuestService.isTargetCandidate(candidate.id);
  const hint = formatDiscipleSpecialtyHint(evaluateDiscipleSpecialty(candidate));
  // A function, so that the quest's skill name is asked for only when this candidate is the
  // target.
  const questNote = () => `主线荐举 · ${OpeningMainQuestService.getTargetSkillName()}强项`;
  const monthlyPay = computePromisedLingShi(candidate.identity, candidate.realm);
  const recruitButton = (slot: GameNode) => {
    // The callback reads made when the button is pressed, by which time the assignment is done.
    const made = button(slot, '收入门下', () => style.recruit(made.node), {
      name: 'RecruitButton',
      width: 236,
      size: 30,
      enabled: style.canRecruit,
      note: `月俸 ${formatNumber(monthlyPay)} 灵石`,
    });
  };
  // The room to the right of the button is kept even when there is no quest note, so the button
  // stays centred between two equally growing sides.
  const card = column(parent, { name: style.name, background: 'card', padding: { x: 24, y: 22 }, gap: 14 }, [
    grow(slot =>
      row(slot, { gap: 14 }, [
        fixed(SIDE_COLUMN_WIDTH, slot => identity(slot, candidate)),
        divider(),
        grow(slot => aptitude(slot, candidate)),
        divider(),
        fixed(SIDE_COLUMN_WIDTH, slot => talents(slot, candidate, style.owner)),
      ]),
    ),
    slot =>
      row(slot, { gap: 16 }, [
        grow(slot => note(slot, hint, palette.jade)),
        recruitButton,
        grow(slot => isQuestTarget && note(slot, questNote(), palette.cinnabar)),
      ]),
  ]);
  if (!isQuestTarget) return;
  // Read only now, since the frame has to match the card's size with its contents in place.
  const { width, height } = card;
  // The panel's quest guide finds the card by this name and takes the node's parent, so the frame
  // has to stay a direct child of the card.
  const outline = shape(
    card,
    drawing => drawChosenFrame(drawing, width, height),
    0,
    0,
    'OpeningMainQuestTarget',
  );
  // Added last, the frame would lie over the card's contents; index 1 moves it behind all but the
  // first child.
  outline.node.setSize(width, height).setSiblingIndex(1);
}
