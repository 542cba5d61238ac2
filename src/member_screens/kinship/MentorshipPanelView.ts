/*
 * Builds the mentorship popup, which lists a member's disciples or, in choosing mode, the possible
 * mentors for one skill. The view state holds tab, mode and selection; build fetches the member
 * and the list anew, adjusts the state to fit them and lays out tabs, summary, list and buttons.
 * Repository changes and the passing of a month request a refresh. Choosing does not pair anyone
 * here: chooseSelected checks the pair and hands mentor and skill to onChoose in the options.
 */
import { compareNames } from '../../base/collation';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { GameNode } from '../../engine';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import {
  getMentorshipTeachingGain,
  MENTORSHIP_SKILLS,
  type MentorshipSkill,
} from '../../members/cultivation/MentorshipTeachingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_SKILL_NAMES } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { memberList } from '../../members/screens/memberList';
import type { MemberRowStyle } from '../../members/screens/memberRow';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import {
  BUTTON_HEIGHT,
  button,
  column,
  divider,
  fixed,
  grow,
  type PanelSize,
  PanelView,
  palette,
  row,
  spacer,
  type TextOptions,
  tabs,
  text,
  wash,
} from '../../ui';
import { formatProficiencyBonus, formatProspects } from './kinshipTexts';
import { mentorshipSummary } from './mentorshipSummary';

const FIGURE_WIDTH = 140;

export interface MentorshipPanelOptions extends PanelSize {
  readonly memberId: string;
  /** Starts with the candidates instead of the member's own disciples. */
  readonly chooseMentor: boolean;
  /** The tab shown first. */
  readonly skill: MentorshipSkill;
  setTitle(title: string): void;
  onClose(): void;
  onChoose(mentor: DiscipleRecord, skill: MentorshipSkill): void;
  onProfile(member: DiscipleRecord): void;
}

/**
 * Without a teaching the text gives the general rule for the open tab. With one, the name and
 * numbers follow the taught skill whichever tab is open: just after pairing, a total of 30 reads
 * +0/+30.
 */
function getTeachingRule(member: DiscipleRecord, tab: MentorshipSkill): string {
  const teaching = member.mentor?.teaching;
  if (!teaching) {
    return tab === 'wudao'
      ? '武道百年师授1～50点，高额档为30～50点。'
      : '拜师后所选技艺百年成长1～50点，熟练度最高+50%。';
  }
  const gain = `+${getMentorshipTeachingGain(member, teaching.skill)}/+${teaching.totalGain}`;
  const suffix = tab === 'wudao' ? '武道不设熟练度' : '熟练度最高+50%';
  return `${DISCIPLE_SKILL_NAMES[teaching.skill]}师授 ${gain} · 百年成长 · ${suffix}`;
}

/** The two right-hand columns of the list, for its head and its rows. */
function figures(parent: GameNode, values: readonly string[], style: TextOptions): GameNode {
  const cells = values.map(value =>
    fixed(FIGURE_WIDTH, slot => text(slot, value, { ...style, align: 'center' })),
  );
  return row(parent, {}, cells);
}

/** A member's mentor and disciples or, in the choosing mode, the candidates for mentor in one skill. */
export class MentorshipPanelView extends PanelView<MentorshipPanelOptions> {
  /**
   * These are starting values; load replaces skill and isChoosing with the options. The selection
   * is a record, compared by identity, not an id.
   */
  private readonly view = this.viewState({
    skill: 'dandao' as MentorshipSkill,
    isChoosing: false,
    selected: null as DiscipleRecord | null,
  });

  protected override async load(): Promise<void> {
    this.view.set({ skill: this.context.skill, isChoosing: this.context.chooseMentor });
  }

  protected override subscribe(): void {
    this.watch(
      DiscipleRepository.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'MentorshipPanelView', phase: 'ui' }),
    );
  }

  protected build(): void {
    const { view } = this;
    const { memberId, setTitle, onClose, onProfile } = this.context;
    const member = DiscipleRepository.getById(memberId);
    // A member who has left has no record, so the refresh after the departure closes the popup
    // instead of drawing it.
    if (!member) {
      onClose();
      return;
    }
    // A member has one mentor for life, so someone already paired cannot stay in choosing mode.
    // This must come before getPeople, which picks its list by the mode.
    if (member.mentor) view.set({ isChoosing: false });
    const { skill, isChoosing } = view;
    const people = this.getPeople();
    // Keeps the selection if that record is still listed; otherwise the first row takes over, or
    // null on an empty list. The rows and the main button read it, so it is set before the layout.
    view.set({ selected: people.find(person => person === view.selected) ?? people[0] ?? null });

    const skillName = DISCIPLE_SKILL_NAMES[skill];
    // With at least one disciple listed, the member is captioned as the mentor; without disciples,
    // or while choosing, as the pupil.
    const isTeacher = !isChoosing && people.length > 0;
    const skillTabs = MENTORSHIP_SKILLS.map(id => ({ id, label: DISCIPLE_SKILL_NAMES[id] }));
    setTitle(isChoosing ? `选择${skillName}师父` : '师徒关系');
    column(this.node, { gap: 14 }, [
      slot => tabs(slot, skillTabs, skill, skill => view.set({ skill, selected: null }), { gap: 8 }),
      slot =>
        mentorshipSummary(slot, member, { caption: isTeacher ? '授业师父' : '拜师弟子', skill, onProfile }),
      slot => this.buildListHeader(slot, member),
      slot => this.buildColumnHeads(slot),
      grow(slot =>
        memberList(slot, {
          members: people,
          describe: person => this.describe(member, person),
          emptyText: isChoosing ? `暂无自身${skillName}更高、且师承允许的人选` : '尚未收徒',
          resetOn: [skill, isChoosing],
        }),
      ),
      divider(),
      slot =>
        column(slot, { gap: 2 }, [
          slot => text(slot, getTeachingRule(member, skill), { style: 'detail' }),
          slot => text(slot, '一师一徒，终身绑定', { style: 'caption' }),
        ]),
      slot =>
        row(slot, { gap: 40, padding: { x: 90 } }, [
          grow(slot => button(slot, '返 回', onClose, { name: 'Cancel', kind: 'plain' })),
          grow(slot => this.buildMainButton(slot, member)),
        ]),
    ]);
  }

  private getPeople(): DiscipleRecord[] {
    const { memberId } = this.context;
    const { skill, isChoosing } = this.view;
    if (isChoosing) return MentorshipService.listCandidates(memberId, skill);
    // Highest effective skill first, equal values by name. sort reorders the returned array in
    // place, so listDisciples must not hand out one whose order matters elsewhere.
    return MentorshipService.listDisciples(memberId).sort(
      (a, b) =>
        getEffectiveDiscipleSkill(b, skill) - getEffectiveDiscipleSkill(a, skill) ||
        compareNames(a.name, b.name),
    );
  }

  private buildListHeader(parent: GameNode, member: DiscipleRecord): void {
    const { skill, isChoosing } = this.view;
    const count = MentorshipService.listDisciples(member.id).length;
    // The way back to the disciples stays open while choosing; the way to the candidates is
    // offered if nothing blocks the member from taking a mentor.
    const hasSwitch = isChoosing || !MentorshipService.getStartBlockReason(member.id);
    // Going back keeps the open tab, while startChoosing moves to the preferred skill. Both drop
    // the selection, so build picks the first row of the new list.
    const switchMode = () =>
      isChoosing ? this.view.set({ isChoosing: false, selected: null }) : this.startChoosing(member);
    const switchLabel = isChoosing ? `门下弟子 ${count} ›` : '选择师父 ›';
    const switchStyle = { name: 'ModeSwitch', kind: 'plain', width: 230 } as const;
    row(parent, { height: BUTTON_HEIGHT, gap: 20 }, [
      slot => text(slot, isChoosing ? '可拜师人选' : `门下弟子（${count}）`, { style: 'heading' }),
      slot => text(slot, `${DISCIPLE_SKILL_NAMES[skill]}从高到低 ↓`, { style: 'caption' }),
      spacer(),
      hasSwitch && (slot => button(slot, switchLabel, switchMode, switchStyle)),
    ]);
  }

  private buildColumnHeads(parent: GameNode): void {
    const { skill, isChoosing } = this.view;
    // Wudao has no proficiency, so its column shows the chance of a high draw for candidates and
    // the teaching total for disciples. formatBenefit must make the same choice, or heads and
    // values drift apart.
    const benefit = skill !== 'wudao' ? '熟练度加成' : isChoosing ? '高额档概率' : '百年师授';
    // The left padding matches the selection mark and the portrait of a row.
    const padding = { left: isChoosing ? 178 : 124, right: 18 };
    row(parent, { height: 48, padding, background: wash(palette.gold, 0.2) }, [
      grow(slot => text(slot, '姓名 / 身份', { style: 'caption' })),
      slot => figures(slot, [DISCIPLE_SKILL_NAMES[skill], benefit], { style: 'caption' }),
    ]);
  }

  /**
   * In choosing mode a tap on the row selects it and the portrait opens the profile; otherwise
   * both open the profile. isChosen is undefined for disciples, as opposed to false for a
   * candidate not selected.
   */
  private describe(member: DiscipleRecord, person: DiscipleRecord): MemberRowStyle {
    const { skill, isChoosing, selected } = this.view;
    const showProfile = () => this.context.onProfile(person);
    const values = [String(getEffectiveDiscipleSkill(person, skill)), this.formatBenefit(member, person)];
    return {
      tag: isFallen(person) ? '已故' : undefined,
      trailing: slot => figures(slot, values, { style: 'label', color: palette.accent }),
      isChosen: isChoosing ? person === selected : undefined,
      onPortraitTap: showProfile,
      onTap: isChoosing ? () => this.view.set({ selected: person }) : showProfile,
    };
  }

  /** What the member would gain from a candidate, or what a disciple gains from the member. */
  private formatBenefit(member: DiscipleRecord, person: DiscipleRecord): string {
    const { skill, isChoosing } = this.view;
    if (isChoosing) return formatProspects(member, person, skill)[skill === 'wudao' ? 'highChance' : 'bonus'];
    if (skill !== 'wudao')
      return formatProficiencyBonus(MentorshipService.getSkillBonusPercent(person, skill));
    const teaching = person.mentor?.teaching;
    // A dash marks a disciple who is taught another skill than the open tab, or none.
    return teaching?.skill === skill ? `+${teaching.totalGain}` : '—';
  }

  private buildMainButton(parent: GameNode, member: DiscipleRecord): void {
    // The three uses share the name Confirm, by which the tests find the button. A disabled button
    // still runs its handler, as the test of an empty tab expects a toast from it, so the handlers
    // repeat the checks and tell the reason.
    const add = (label: string, isEnabled: boolean, run: () => void) =>
      button(parent, label, run, { name: 'Confirm', enabled: isEnabled });
    const { isChoosing, selected } = this.view;
    if (member.mentor) add('查看师父', !!MentorshipService.getMentor(member), () => this.showMentor(member));
    else if (isChoosing) add('选择师父', !!selected, () => this.chooseSelected(member));
    else add('选择师父', !MentorshipService.getStartBlockReason(member.id), () => this.startChoosing(member));
  }

  private showMentor(member: DiscipleRecord): void {
    const mentor = MentorshipService.getMentor(member);
    if (mentor) this.context.onProfile(mentor);
    else ToastCenter.show('师父已离宗或失联，师承仍然保留');
  }

  private startChoosing(member: DiscipleRecord): void {
    const reason = MentorshipService.getStartBlockReason(member.id);
    if (reason) ToastCenter.show(reason);
    else
      this.view.set({ isChoosing: true, skill: MentorshipService.getPreferredSkill(member), selected: null });
  }

  /**
   * The pair is checked again because the candidate may have died or left since the list was
   * built. With nothing selected the reason is a fixed text, so selected is set wherever the else
   * branch runs. A refusal also refreshes the list.
   */
  private chooseSelected(member: DiscipleRecord): void {
    const { selected, skill } = this.view;
    const reason = selected
      ? MentorshipService.getPairBlockReason(member.id, selected.id, skill)
      : '暂无符合条件的师父';
    if (reason) {
      ToastCenter.show(reason);
      this.requestRefresh();
    } else this.context.onChoose(selected!, skill);
  }
}
