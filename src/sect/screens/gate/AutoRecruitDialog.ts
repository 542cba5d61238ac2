/*
 * Shows the automatic recruitment settings in a popup and lets the player change them. Taps on
 * grades, minimums, the main switch and the reset all pass through `edit`, which changes the draft
 * and then rebuilds the whole content from it. Nothing is patched in place, because one tap can
 * alter several controls: a new filter also turns on the main switch. `save` hands the draft to
 * the repository, and closing without it leaves the stored settings alone.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { SPIRIT_ROOT_GRADE_NAMES } from '../../../members/cultivation/SpiritRootTable';
import { DISCIPLE_SKILL_LIST } from '../../../members/DiscipleTypes';
import {
  CULTIVATION_ATTRIBUTE_NAMES,
  type CultivationAttribute,
} from '../../../members/stats/DiscipleAttributeRules';
import {
  type ButtonStyle,
  button,
  column,
  divider,
  fixed,
  grid,
  grow,
  onTap,
  Popup,
  palette,
  rebuildChildren,
  row,
  ruledHeading,
  sinkWhilePressed,
  spacer,
  text,
  wash,
  watchChoices,
} from '../../../ui';
import {
  type Minimums,
  SHANMEN_AUTO_RECRUIT_BASE_ATTRIBUTES,
  SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES,
} from '../../gate/AutoRecruitRules';
import { ShanmenRepository } from '../../gate/ShanmenRepository';
import { AutoRecruitDraft } from './AutoRecruitDraft';

const ROW_HEIGHT = 98;
const THRESHOLD_HEIGHT = 96;
/**
 * Side of the round step buttons and height of the strip that holds them. Half of it, 31, serves
 * as corner radius for both.
 */
const STEP_SIZE = 62;

/** Edits a copy of the automatic recruitment settings; only its save button stores them. */
export class AutoRecruitDialog {
  /**
   * A field initializer, so the draft exists before the constructor body builds the popup around
   * it.
   */
  private readonly draft = new AutoRecruitDraft(ShanmenRepository.getAutoRecruitSettings());
  private readonly popup: Popup;

  constructor(
    owner: GameNode,
    private readonly onSaved: () => void,
  ) {
    // The choices are watched through a function because a reset replaces the `settings` object. A
    // reference taken here would go on pointing at the old one.
    this.popup = new Popup({
      owner,
      title: '自动收徒设置',
      ground: 'page',
      height: 1660,
      hasUnsavedChoices: watchChoices(() => this.draft.settings),
    });
    this.popup.body.name = 'AutoRecruitDialog';
  }

  open(): void {
    // The content must be in place before the popup is shown.
    this.build();
    this.popup.open();
  }

  private build(): void {
    // Read anew in each build: after a reset the two maps are different objects, and the taps have
    // to change the ones now in the draft.
    const { attributeMinimums, skillMinimums } = this.draft.settings;
    // `edit` merely returns the action here. Nothing is reset until the button is tapped.
    const reset = this.edit(() => this.draft.reset());
    column(this.popup.content, { gap: 18, padding: { y: 14 } }, [
      slot => ruledHeading(slot, '灵根筛选（不选则不限）'),
      slot => this.grades(slot),
      slot => ruledHeading(slot, '基础属性下限'),
      slot => this.thresholds(slot, SHANMEN_AUTO_RECRUIT_BASE_ATTRIBUTES, attributeMinimums),
      slot => ruledHeading(slot, '技艺倾向下限'),
      slot => this.thresholds(slot, DISCIPLE_SKILL_LIST, skillMinimums),
      divider(),
      slot => this.mainSwitch(slot),
      spacer(),
      slot =>
        row(slot, { gap: 40, justify: 'center' }, [
          fixed(320, slot => button(slot, '恢复默认', reset, { kind: 'plain' })),
          fixed(320, slot => button(slot, '保存设置', () => this.save())),
        ]),
    ]);
  }

  /** A tap action that changes the draft and shows the result. */
  private edit(change: () => void): () => void {
    // The change has to come first, since the rebuild reads the draft to decide what is switched
    // on.
    return () => {
      change();
      rebuildChildren(this.popup.content, () => this.build());
    };
  }

  private pill(
    parent: GameNode,
    caption: string,
    isOn: boolean,
    change: () => void,
    style?: ButtonStyle,
  ): void {
    // The caller's style is spread last, so it can name the button or override the defaults given
    // here.
    button(parent, caption, this.edit(change), { isChosen: isOn, size: 28, ...style });
  }

  private grades(parent: GameNode): void {
    const { draft } = this;
    grid(
      parent,
      { columns: 3, gap: 24, rowGap: 0, rowHeight: ROW_HEIGHT },
      SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES.map(grade => slot => {
        // Taken from `draft.settings` on each build, since toggling a grade replaces the array.
        const isOn = draft.settings.spiritRootGrades.includes(grade);
        this.pill(slot, SPIRIT_ROOT_GRADE_NAMES[grade], isOn, () => draft.toggleGrade(grade));
      }),
    );
  }

  /**
   * `Key` ties the list of keys to its map, so the skill keys cannot be paired with the attribute
   * minimums by mistake.
   */
  private thresholds<Key extends CultivationAttribute>(
    parent: GameNode,
    keys: readonly Key[],
    minimums: Minimums<Key>,
  ): void {
    grid(
      parent,
      { columns: 2, gap: 14, rowGap: 10, rowHeight: THRESHOLD_HEIGHT },
      keys.map(key => slot => this.threshold(slot, key, minimums)),
    );
  }

  private threshold<Key extends CultivationAttribute>(
    parent: GameNode,
    key: Key,
    minimums: Minimums<Key>,
  ): void {
    const { draft } = this;
    const minimum = minimums[key];
    // An absent entry means no limit. Comparing with undefined keeps a minimum of 0 from being
    // taken for one.
    const isSet = minimum !== undefined;
    // A radius of half the side turns the square into a circle. The colour turns from faint gold
    // to jade once a minimum is set.
    const disc = isSet ? wash(palette.jade, 1, STEP_SIZE / 2) : wash(palette.gold, 0.2, STEP_SIZE / 2);
    // Prepares one step button. `name` goes into the node's name together with the key, and
    // `direction` is the sign of the step.
    const step = (sign: string, name: string, direction: 1 | -1) =>
      fixed(STEP_SIZE, slot => {
        const node = row(slot, { name: `${name}_${key}`, justify: 'center', background: disc }, [
          slot => text(slot, sign, { style: 'label', color: isSet ? palette.paper : palette.inkFaint }),
        ]);
        // Without a minimum the draft ignores the step, so the tap stays silent too.
        const change = this.edit(() => draft.stepMinimum(minimums, key, direction));
        // Quick taps in a row are intended here.
        onTap(node, change, { sound: isSet, gapMs: 0 });
        sinkWhilePressed(node);
      });
    // The strip is as high as the discs and has their radius, so its rounded ends fit around them.
    const stepper = (slot: GameNode) =>
      row(slot, { height: STEP_SIZE, background: wash(palette.white, isSet ? 0.75 : 0.35, STEP_SIZE / 2) }, [
        step('－', 'Lower', -1),
        grow(slot =>
          text(slot, `${minimum ?? '—'}`, {
            style: 'label',
            align: 'center',
            color: isSet ? palette.ink : palette.inkFaint,
          }),
        ),
        step('＋', 'Raise', 1),
      ]);
    const background = wash(isSet ? palette.jade : palette.gold);
    row(parent, { name: `Threshold_${key}`, padding: { left: 18, right: 12 }, gap: 12, background }, [
      slot => text(slot, CULTIVATION_ATTRIBUTE_NAMES[key], { style: 'label' }),
      fixed(116, slot =>
        this.pill(slot, isSet ? '启用' : '不限', isSet, () => draft.toggleMinimum(minimums, key), {
          name: `Toggle_${key}`,
        }),
      ),
      grow(stepper),
    ]);
  }

  private mainSwitch(parent: GameNode): void {
    // May differ from the player's last tap on this switch, since adding or removing filters moves
    // it as well.
    const { enabled } = this.draft.settings;
    row(parent, { height: ROW_HEIGHT }, [
      grow(slot => text(slot, '年度自动收徒', { style: 'heading' })),
      fixed(240, slot =>
        this.pill(slot, enabled ? '已开启' : '未开启', enabled, () => this.draft.toggleEnabled(), {
          name: 'AutoRecruitSwitch',
        }),
      ),
    ]);
  }

  private save(): void {
    // Stored before `onSaved` runs, so that whoever is notified reads the new settings.
    ShanmenRepository.setAutoRecruitSettings(this.draft.settings);
    this.popup.close();
    this.onSaved();
    ToastCenter.show('已保存：年度自动收徒，手动刷新按相同条件提醒');
  }
}
