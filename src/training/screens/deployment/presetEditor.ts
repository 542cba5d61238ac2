/*
 * Opens the popup in which a team is put together or changed. showPresetEditor turns away a preset
 * that is gone or out on a deployment and otherwise builds a PresetEditor around a PresetDraft.
 * The draft holds the name, members, leader and plate, while the editor itself keeps only the list
 * filter. Taps change the draft first and then call refresh, which rebuilds everything below the
 * name box from it. The save button hands the draft over for storing and closes the popup only on
 * success.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName, SECT_PEAK_NAMES, type SectPeakId } from '../../../members/DiscipleTypes';
import { memberList } from '../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import {
  addEditBox,
  addPiece,
  buttonRow,
  column,
  formatNumber,
  grow,
  type Popup,
  palette,
  rebuildChildren,
  row,
  shape,
  type TabItem,
  tabs,
  text,
  watchChoices,
} from '../../../ui';
import { MAX_PRESET_NAME_LENGTH } from '../../deployment/DeploymentPreset';
import {
  DianjiangPlatformRepository,
  PRESET_IS_DEPLOYED,
} from '../../deployment/DianjiangPlatformRepository';
import { PresetDraft } from '../../deployment/PresetDraft';
import { type DeploymentPopups, PAGE_SIZE } from './DeploymentPopups';
import { rowGround } from './deploymentPieces';
import { confirmDissolving } from './presetManagement';
import { teamPlateRow } from './teamPlateRow';

/**
 * Either the starred members of all peaks or the members of a single peak.
 */
type Filter = 'starred' | SectPeakId;

/**
 * This is also the order of the tabs.
 */
const FILTERS: readonly Filter[] = ['starred', 'main', 'dan', 'qi', 'wu', 'zhen', 'fu'];
const NAME_BOX_HEIGHT = 88;

function listFilterTabs(): TabItem<Filter>[] {
  return FILTERS.map(id => ({ id, label: id === 'starred' ? '关注' : SECT_PEAK_NAMES[id] }));
}

/**
 * Building takes two steps: the constructor opens the popup, and build fills it and sets `body`.
 * refresh needs `body`, so nothing may call it before build has run.
 */
class PresetEditor {
  private readonly popup: Popup;
  /** Everything below the name box, which is left alone so that it keeps the focus. */
  private body!: GameNode;
  private filter: Filter = 'main';

  constructor(
    private readonly popups: DeploymentPopups,
    private readonly draft: PresetDraft,
  ) {
    const title = draft.preset ? '整编出征队伍' : '创建出征队伍';
    // Lists what counts as an unsaved choice; the filter is left out because it changes nothing in
    // the team. The member ids are copied into a new array, so that a set changed in place cannot
    // alter a snapshot taken earlier.
    const hasUnsavedChoices = watchChoices(() => {
      const { name, memberIds, leaderId, plateId } = draft;
      return { name, memberIds: [...memberIds], leaderId, plateId };
    });
    this.popup = popups.openPopup('PresetEditor', { ...PAGE_SIZE, title, hasUnsavedChoices });
  }

  build(): void {
    column(this.popup.content, { gap: 16 }, [
      slot =>
        row(slot, { gap: 20, height: NAME_BOX_HEIGHT }, [
          slot => text(slot, '队名', { style: 'label', color: palette.accent }),
          grow(slot => this.buildNameBox(slot)),
        ]),
      grow(slot => {
        // The slot must be stored before the first refresh, which draws into it.
        this.body = slot;
        this.refresh();
      }),
    ]);
  }

  private buildNameBox(parent: GameNode): void {
    const { width, height } = parent;
    shape(parent, drawing => rowGround(false)(drawing, width, height));
    const box = addEditBox(addPiece(parent, 'NameInput', {}, width, height), 36);
    box.maxLength = MAX_PRESET_NAME_LENGTH;
    box.align = 'center';
    box.placeholder = '请输入编队名称';
    box.text = this.draft.name;
    // Typing goes straight into the draft without a refresh. Nothing in the body shows the name,
    // so a rebuild would be wasted work on every keystroke.
    box.node.on('textChanged', () => {
      this.draft.name = box.text;
    });
  }

  /**
   * Control comes back here after a change of filter, member, leader or plate. Rows, plate row and
   * buttons hold no state of their own, so a handler that changes the draft without calling this
   * leaves old marks and an old member count on screen.
   */
  private refresh(): void {
    const { filter, draft } = this;
    const showFilter = (next: Filter) => {
      this.filter = next;
      this.refresh();
    };
    rebuildChildren(this.body, () =>
      column(this.body, { gap: 16 }, [
        slot => tabs(slot, listFilterTabs(), filter, showFilter, { gap: 6 }),
        grow(slot =>
          memberList(slot, {
            members: draft.candidates.filter(each =>
              filter === 'starred' ? each.starred : each.peak === filter,
            ),
            emptyText: filter === 'starred' ? '暂无符合条件的关注成员' : '本峰暂无可编入的成员',
            // `resetOn` names the filter alone, so it is the change of tab, and not a tap on a
            // member, that the list is told to reset for.
            describe: member => this.describe(member),
            resetOn: [filter],
          }),
        ),
        slot => teamPlateRow(slot, this.popup.root, draft, () => this.refresh()),
        slot => this.buildButtons(slot),
      ]),
    );
  }

  /**
   * Chosen and leader are read from the draft separately: the first colours the row and its
   * caption, the second lights the button. As a row is described anew on each rebuild, setting a
   * leader also clears the mark on the former one.
   */
  private describe(member: DiscipleRecord): MemberRowStyle {
    const { draft } = this;
    const isChosen = draft.memberIds.has(member.id);
    const isLeader = draft.leaderId === member.id;
    const color = isChosen ? palette.jade : palette.inkSoft;
    return {
      isChosen,
      detail: `${getRealmName(member.realm)} · 战力 ${formatNumber(calculateDiscipleCombatPower(member))}`,
      trailing: slot => text(slot, isChosen ? '已编入' : '可编入', { style: 'caption', color }),
      action: {
        label: isLeader ? '队 长' : '设为队长',
        isChosen: isLeader,
        width: 164,
        // Which members may lead, and whether the new leader also joins the team, is left to the
        // draft; the refresh then shows whatever it decided.
        run: () => {
          draft.setLeader(member.id);
          this.refresh();
        },
      },
      onTap: () => {
        draft.toggleMember(member.id);
        this.refresh();
      },
    };
  }

  private buildButtons(parent: GameNode): void {
    const { preset, memberIds } = this.draft;
    buttonRow(parent, [
      !!preset && {
        label: '解散编队',
        kind: 'danger',
        // Works on the stored preset and not on the draft, so edits made in this popup play no
        // part in it. A new team has no preset and therefore no such button.
        run: () => void confirmDissolving(this.popups, preset),
      },
      { label: '返 回', name: 'Back', kind: 'plain', run: () => this.popup.close() },
      {
        label: `${preset ? '保存整编' : '创建编队'}（${memberIds.size}）`,
        name: 'Save',
        size: 32,
        run: () => this.save(),
      },
    ]);
  }

  /**
   * A refusal is reported by succeededOrToast and ends the method there, so the popup stays open
   * with the player's choices intact.
   */
  private save(): void {
    if (!succeededOrToast(this.draft.save())) return;
    this.popup.close();
    ToastCenter.show(this.draft.preset ? '编队整编已保存' : '新的出征编队已建立');
  }
}

/** Null creates a preset. */
export function showPresetEditor(popups: DeploymentPopups, presetId: string | null): void {
  // Null skips the lookup and the two checks after it, going straight to an empty draft. An id
  // that finds nothing is told apart from null by the next line; without that test, editing a
  // vanished preset would silently create a new one.
  const preset = presetId === null ? null : DianjiangPlatformRepository.getPreset(presetId);
  if (presetId !== null && !preset) ToastCenter.show('该编队已不存在');
  else if (preset && DianjiangPlatformRepository.hasActiveDeployment(preset.id)) {
    ToastCenter.show(PRESET_IS_DEPLOYED);
  } else new PresetEditor(popups, new PresetDraft(preset)).build();
}
