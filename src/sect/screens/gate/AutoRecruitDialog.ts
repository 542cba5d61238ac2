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
  Popup,
  rebuildChildren,
  row,
  ruledHeading,
  spacer,
  text,
} from '../../../ui';
import {
  type Minimums,
  SHANMEN_AUTO_RECRUIT_BASE_ATTRIBUTES,
  SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES,
} from '../../gate/AutoRecruitRules';
import { ShanmenRepository } from '../../gate/ShanmenRepository';
import { AutoRecruitDraft } from './AutoRecruitDraft';

const ROW_HEIGHT = 98;
const PILL_HEIGHT = 72;
const IDLE_STEPPER_OPACITY = 90;

/** Edits a copy of the automatic recruitment settings; only its save button stores them. */
export class AutoRecruitDialog {
  private readonly draft = new AutoRecruitDraft(ShanmenRepository.getAutoRecruitSettings());
  private readonly popup: Popup;

  constructor(
    owner: GameNode,
    private readonly onSaved: () => void,
  ) {
    this.popup = new Popup({
      owner,
      title: '自动收徒设置',
      ground: 'page',
      width: 1000,
      height: 1660,
      cross: true,
    });
    this.popup.body.name = 'AutoRecruitDialog';
  }

  open(): void {
    this.build();
    this.popup.open();
  }

  private build(): void {
    const { attributeMinimums, skillMinimums } = this.draft.settings;
    const reset = this.edit(() => this.draft.reset());
    column(this.popup.content, { gap: 21, padding: { y: 14 } }, [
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
    const kind = isOn ? 'primary' : 'plain';
    button(parent, caption, this.edit(change), { kind, height: PILL_HEIGHT, size: 28, ...style });
  }

  private grades(parent: GameNode): void {
    const { draft } = this;
    grid(
      parent,
      { columns: 3, gap: 24, rowGap: 0, rowHeight: ROW_HEIGHT },
      SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES.map(grade => slot => {
        const isOn = draft.settings.spiritRootGrades.includes(grade);
        this.pill(slot, SPIRIT_ROOT_GRADE_NAMES[grade], isOn, () => draft.toggleGrade(grade));
      }),
    );
  }

  private thresholds<Key extends CultivationAttribute>(
    parent: GameNode,
    keys: readonly Key[],
    minimums: Minimums<Key>,
  ): void {
    grid(
      parent,
      { columns: 2, gap: 32, rowGap: 0, rowHeight: ROW_HEIGHT },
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
    const isSet = minimum !== undefined;
    const stepper = (caption: string, name: string, direction: 1 | -1) =>
      fixed(PILL_HEIGHT, slot => {
        if (!isSet) slot.opacity = IDLE_STEPPER_OPACITY;
        this.pill(slot, caption, isSet, () => draft.stepMinimum(minimums, key, direction), {
          name: `${name}_${key}`,
          sound: isSet,
          // Quick taps in a row are intended here.
          gapMs: 0,
        });
      });
    row(parent, { name: `Threshold_${key}`, gap: 8 }, [
      fixed(68, slot => text(slot, CULTIVATION_ATTRIBUTE_NAMES[key], { style: 'label' })),
      fixed(116, slot =>
        this.pill(slot, isSet ? '启用' : '不限', isSet, () => draft.toggleMinimum(minimums, key), {
          name: `Toggle_${key}`,
        }),
      ),
      stepper('－', 'Lower', -1),
      grow(slot => text(slot, `${minimum ?? '—'}`, { style: isSet ? 'label' : 'caption', align: 'center' })),
      stepper('＋', 'Raise', 1),
    ]);
  }

  private mainSwitch(parent: GameNode): void {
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
    ShanmenRepository.setAutoRecruitSettings(this.draft.settings);
    this.popup.close();
    this.onSaved();
    ToastCenter.show('已保存：年度自动收徒，手动刷新按相同条件提醒');
  }
}
