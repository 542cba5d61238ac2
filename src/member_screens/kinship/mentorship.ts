/*
 * Leads a disciple from the mentorship panel to a lifelong bond with a mentor. The panel hands the
 * chosen mentor and skill to a confirmation sheet as one pairing, and confirming runs a check that
 * either opens a warning sheet or establishes the bond and reopens the panel. Both sheets can go
 * back to the candidates with the same skill selected. Nothing is changed before the call to
 * MentorshipService.establish, so leaving at an earlier step has no effect on the disciple.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import {
  getMentorshipOwnSkill,
  MENTORSHIP_TEACHING_RULE_TEXT,
  type MentorshipSkill,
} from '../../members/cultivation/MentorshipTeachingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_SKILL_NAMES, getRealmName } from '../../members/DiscipleTypes';
import { getPopupSizeFor } from '../../ui';
import { openFactorPopup } from '../breakdowns/factorPopup';
import type { MemberScreen } from '../MemberScreen';
import { getStrongestSkillSummary } from '../memberTexts';
import { formatProspects } from './kinshipTexts';
import { MentorshipPanelView } from './MentorshipPanelView';

/**
 * The height follows from whether the member may still take a mentor: the candidate list needs the
 * taller popup.
 */
const CONTENT_HEIGHT = { withCandidates: 1500, disciplesOnly: 860 };

/**
 * Passed on unchanged from sheet to sheet, so that the warning, the way back and the final call
 * all speak of the same two people and the same skill.
 */
interface Pairing {
  readonly disciple: DiscipleRecord;
  readonly mentor: DiscipleRecord;
  readonly skill: MentorshipSkill;
}

/** A member who could take a mentor and has no disciple goes straight to the candidates. */
export function openMentorshipPanel(
  screen: MemberScreen,
  memberId: string,
  chooseMentor = false,
  skill?: MentorshipSkill,
): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member) return;
  // A reason means that the member can't take a mentor now. It refuses the opening outright only
  // if the caller asked for the candidates; otherwise the panel still opens, in its lower form.
  const reason = MentorshipService.getStartBlockReason(memberId);
  if (chooseMentor && reason) {
    ToastCenter.show(reason);
    return;
  }
  const popup = screen.openPopup('MentorshipPopup', {
    title: '师徒关系',
    ...getPopupSizeFor(reason ? CONTENT_HEIGHT.disciplesOnly : CONTENT_HEIGHT.withCandidates),
  });
  // An explicit skill wins, as when returning from a sheet; then the skill that the present mentor
  // teaches; then the preferred one. A member with a mentor thus sees the skill actually taught.
  const taughtSkill = member.mentor?.teaching?.skill as MentorshipSkill | undefined;
  void popup.content.addComponent(MentorshipPanelView).init({
    width: popup.content.width,
    height: popup.content.height,
    memberId,
    chooseMentor: chooseMentor || (!reason && MentorshipService.listDisciples(memberId).length === 0),
    skill: skill ?? taughtSkill ?? MentorshipService.getPreferredSkill(member),
    setTitle: title => popup.setTitle(title),
    onClose: () => popup.close(),
    // The inner skill hides the outer parameter on purpose: it is the one selected in the panel at
    // the time of the choice, which may differ from the one the panel opened with.
    onChoose: (mentor, skill) => openMentorshipConfirm(screen, { disciple: member, mentor, skill }),
    onProfile: person => {
      popup.close();
      screen.showMember(person);
    },
  });
}

/**
 * Opens the panel anew with chooseMentor set, so the block reason is asked again. If the disciple
 * has become blocked meanwhile, the sheet closes and a toast gives the reason.
 */
function backToChoice(screen: MemberScreen, { disciple, skill }: Pairing) {
  const run = () => {
    screen.closePopup();
    openMentorshipPanel(screen, disciple.id, true, skill);
  };
  return { label: '返回选择', run };
}

function openMentorshipConfirm(screen: MemberScreen, pairing: Pairing): void {
  const { disciple, mentor, skill } = pairing;
  const skillName = DISCIPLE_SKILL_NAMES[skill];
  const { highChance, bonus } = formatProspects(disciple, mentor, skill);
  // Martial skill has its own wording in the note: it names 根骨 instead of 神识 and leaves out the
  // proficiency bonus.
  const isMartial = skill === 'wudao';
  openFactorPopup(screen, {
    title: '确认终身拜师',
    rows: [
      { name: '弟子', value: disciple.name },
      { name: '师父', value: mentor.name },
      { name: '师父境界', value: getRealmName(mentor.realm) },
      {
        name: `自身${skillName}`,
        value: `师父 ${getMentorshipOwnSkill(mentor, skill)} / 弟子 ${getMentorshipOwnSkill(disciple, skill)}`,
      },
      { name: '百年师授', value: `${skillName} +1～50` },
      { name: '高额档概率', value: `${highChance}（30～50点）` },
    ],
    total: { name: '师承规则', value: '一师一徒，终身绑定' },
    note: [
      MENTORSHIP_TEACHING_RULE_TEXT,
      '自身技艺含已获师授，不含功法加成。',
      '差距越大越容易抽高额，否则抽1～29点。',
      `弟子初始天资、${isMartial ? '根骨' : '神识'}、道心、气运按3∶3∶1∶1计；师父天资辅助。`,
      isMartial
        ? '武道不设熟练度，师授不占演武额度。'
        : `熟练度指导${bonus}，仍按基础差距计算；师授不占熟练度额度。`,
    ].join('\n'),
    action: { label: '确认拜师', run: () => completeMentorshipWithStrengthCheck(screen, pairing) },
    cancel: backToChoice(screen, pairing),
  });
}

/** Asks once more if the chosen skill isn't the disciple's strongest, unless the player has accepted that strength. */
function completeMentorshipWithStrengthCheck(
  screen: MemberScreen,
  pairing: Pairing,
  confirmedStrength?: string,
): void {
  const { disciple, mentor, skill } = pairing;
  // Closes whichever sheet led here, the confirmation or the warning, before another popup opens.
  // If establishing then fails, the player is back on the member screen with no sheet left over.
  screen.closePopup();
  const chosen = DISCIPLE_SKILL_NAMES[skill];
  const strength = getStrongestSkillSummary(disciple);
  // Names are compared, not values. If the strongest skill is 丹道 and another was chosen, the first
  // pass warns; the second brings 丹道 as confirmedStrength and goes through. Should the strongest
  // skill have changed in between, the names differ again and a new warning appears.
  const needsWarning = strength.name !== chosen && strength.name !== confirmedStrength;
  // A blocked pairing skips the warning, since there is no point in accepting a mismatch for a
  // bond that can't be made; the call to establish below then deals with it.
  if (needsWarning && !MentorshipService.getPairBlockReason(disciple.id, mentor.id, skill)) {
    openStrengthWarning(screen, pairing, strength);
    return;
  }
  if (!succeededOrToast(MentorshipService.establish(disciple.id, mentor.id, skill))) return;
  // Read after establish, from the same record that the pairing has carried all along; 0 stands in
  // when no teaching is recorded.
  const gain = disciple.mentor?.teaching?.totalGain ?? 0;
  ToastCenter.show(`${disciple.name}已拜${mentor.name}为师，百年师授${chosen}共+${gain}`, true);
  openMentorshipPanel(screen, disciple.id, false, skill);
}

function openStrengthWarning(
  screen: MemberScreen,
  pairing: Pairing,
  strength: { name: string; value: number },
): void {
  const chosen = DISCIPLE_SKILL_NAMES[pairing.skill];
  openFactorPopup(screen, {
    title: '拜师方向与强项不符',
    rows: [
      { name: '弟子', value: pairing.disciple.name },
      { name: '当前强项', value: `${strength.name} ${strength.value}` },
      { name: '所选方向', value: chosen },
      { name: '所选师父', value: pairing.mentor.name },
    ],
    total: { name: '师承规则', value: '终身绑定，不可更换' },
    note: [
      `该弟子的强项是${strength.name}，此次选择的是${chosen}。`,
      `百年师授只增加所选的${chosen}，不会增加${strength.name}。请确认是否仍要拜师。`,
    ].join('\n'),
    action: {
      label: '仍然拜师',
      // Hands back the strength shown on this sheet, which is what keeps the second pass from
      // asking the same question again.
      run: () => completeMentorshipWithStrengthCheck(screen, pairing, strength.name),
    },
    cancel: backToChoice(screen, pairing),
  });
}
