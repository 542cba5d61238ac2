import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberAutoCombatLoadoutService } from '../../members/loadout/automatic/MemberAutoCombatLoadoutService';
import { MemberAutoCombatPillService } from '../../members/loadout/automatic/MemberAutoCombatPillService';
import { MemberAutoTalismanService } from '../../members/loadout/automatic/MemberAutoTalismanService';
import {
  type MemberSettingsState,
  memberSettingsSection,
  normalizeMemberSettings,
} from '../../members/settings/MemberSettingsSection';
import {
  GATE_PILL_KEYS,
  GROWTH_RULE_KEYS,
  type MemberRuleGroup,
  SETTINGS_PEAKS,
} from '../../members/settings/MemberSettingsTable';
import { MemberAutoBreakthroughService } from './MemberAutoBreakthroughService';

/** What the player was editing, which selects the confirmation. */
export type MemberSettingsTopic = 'medicine' | 'talisman' | 'combat' | 'gongfa';

function logSaveFailure(error: unknown): void {
  console.error('[MemberSettingsPanelView] 保存成员自动配置失败:', error);
}

async function refreshGongfa({ gongfaPriority }: MemberSettingsState): Promise<void> {
  if (gongfaPriority === 'off') {
    ToastCenter.show('已关闭自动更换内功，保留当前主修');
    return;
  }
  const save = getCurrentSave();
  let text: string;
  try {
    const count = await DiscipleRepository.refreshAllAutomaticGongfaAssignments();
    text =
      count > 0 ? `功法设置已保存，${count}名成员开始转修` : '功法设置已保存，当前没有可更换的更高品级功法';
  } catch (error) {
    console.error('[MemberSettingsPanelView] 自动刷新成员功法失败:', error);
    text = '功法设置已保存，自动刷新将在下次进入游戏时重试';
  }
  if (getCurrentSave() === save) ToastCenter.show(text);
}

/** Tells each service whose rules have changed, even when an earlier one throws. Returns the talismans placed. */
function notifyServices(previous: MemberSettingsState, next: MemberSettingsState): number {
  const differs = (...keys: (keyof MemberRuleGroup)[]) => {
    const [before, after] = [previous, next].map(({ peakGroups }) =>
      JSON.stringify(SETTINGS_PEAKS.map(peak => peakGroups[peak].map(row => keys.map(key => row[key])))),
    );
    return before !== after;
  };
  const notifyIf = <Result>(isChanged: boolean, notify: () => Result): Result | null => {
    try {
      return isChanged ? notify() : null;
    } catch (error) {
      logSaveFailure(error);
      return null;
    }
  };

  notifyIf(
    previous.insufficient !== next.insufficient || differs(...GROWTH_RULE_KEYS, ...GATE_PILL_KEYS),
    () => MemberAutoBreakthroughService.notifySettingsChanged(previous),
  );
  const placed = notifyIf(differs('autoConfigureTalismans'), () =>
    MemberAutoTalismanService.applyCurrentSettings(next),
  );
  notifyIf(differs('autoConfigureCombatPills'), () => MemberAutoCombatPillService.applyCurrentSettings(next));
  notifyIf(differs('autoWeaponMode', 'autoShentongMode'), () =>
    MemberAutoCombatLoadoutService.applyCurrentSettings(next),
  );
  notifyIf(previous.gongfaPriority !== next.gongfaPriority, () => refreshGongfa(next));
  return placed ?? 0;
}

/** The technique refresh reports its own outcome, so its page needs no confirmation. */
function confirm(topic: MemberSettingsTopic, talismansPlaced: number): void {
  if (topic === 'medicine') ToastCenter.show('用丹设置已保存，后续按新规则分批执行');
  if (topic === 'combat') ToastCenter.show('战斗配置已保存，正在自动分配');
  if (topic === 'talisman') {
    ToastCenter.show(
      talismansPlaced > 0 ? `已自动装配${talismansPlaced}张符箓` : '符箓设置已保存，当前没有新增可装配符箓',
    );
  }
}

/** Throws unless the running game has taken the change and is still running. */
async function replaceSettings(settings: MemberSettingsState): Promise<void> {
  const save = getCurrentSave();
  const updated =
    save && (await GameSaveService.updateCurrentSave(() => memberSettingsSection.replace(settings)));
  if (!updated || getCurrentSave() !== save) throw new Error('当前没有可用存档');
}

/** The member settings are edited as a draft and take effect together when it is saved. */
export class MemberSettingsService {
  private static saving = false;

  static createDraft(): MemberSettingsState {
    return normalizeMemberSettings(memberSettingsSection.state);
  }

  static isSaving(): boolean {
    return MemberSettingsService.saving;
  }

  /** Puts a copy of the draft into the running game, applies it and confirms with a toast. The autosave writes it. */
  static async save(draft: MemberSettingsState, topic: MemberSettingsTopic): Promise<ActionResult> {
    if (MemberSettingsService.saving) return refuse('设置正在保存，请稍候');
    MemberSettingsService.saving = true;
    try {
      const previous = memberSettingsSection.state;
      const next = normalizeMemberSettings(draft);
      await replaceSettings(next);
      confirm(topic, notifyServices(previous, next));
      return succeed();
    } catch (error) {
      logSaveFailure(error);
      return refuse('设置未能保存，请稍后重试');
    } finally {
      MemberSettingsService.saving = false;
    }
  }

  /** Stored at once, so that the hint stays away even if the draft is never saved. */
  static async markSwipeGuideShown(draft: MemberSettingsState): Promise<void> {
    draft.medicineSwipeGuideShown = true;
    try {
      await replaceSettings({ ...memberSettingsSection.state, medicineSwipeGuideShown: true });
    } catch (error) {
      console.error('[MemberSettingsPanelView] 记录自动用药横滑引导失败:', error);
    }
  }
}
