/*
 * Builds the first two pages of the settings dialog: the list of topics and the choice of a peak.
 * A tap on a topic with rules by peak stores it in the session and shows the peaks, where a
 * further tap opens that topic's page; the other topics open directly. The pages keep no state of
 * their own and move on only through the session.
 */
import type { GameNode } from '../../engine';
import { SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import type { PeakId } from '../../members/peaks';
import { SETTINGS_PEAKS } from '../../members/settings/MemberSettingsTable';
import { column, grid, grow, onTap, palette, picture, row, sinkWhilePressed, text } from '../../ui';
import type { PeakTopic, SettingsPage, SettingsSession } from './SettingsSession';
import { footer, note } from './settingsPieces';

const ENTRY_ICON = { width: 104, height: 104 };
/**
 * The picture is higher than the 216 of its card, so `peakCard` places it with the padding of
 * `HALL_LIFT`.
 */
const PEAK_HALL = { width: 236, height: 236 };
/** A hall stands in the lower part of its picture. */
const HALL_LIFT = 64;

/** The keys are the topics and pages to which the entries lead. */
const ENTRIES = {
  medicine: {
    name: 'MedicineEntry',
    title: '丹药设置',
    summary: '修为满了自行破关，该服的丹自行服用',
    icon: 'world/resource_icons/pills/pill_cultivation',
  },
  talisman: {
    name: 'TalismanEntry',
    title: '符箓设置',
    summary: '身上缺了符箓，自行从库房补上',
    icon: 'world/resource_icons/talismans/talisman_empower',
  },
  combat: {
    name: 'CombatEntry',
    title: '战斗配置',
    summary: '武器与主动神通，自行择优取用',
    icon: 'world/resource_icons/weapons/weapon_sword',
  },
  gongfa: {
    name: 'GongfaEntry',
    title: '功法设置',
    summary: '门人何时改修更好的功法',
    icon: 'scripture/tong_gongfa',
  },
  relationship: {
    name: 'RelationshipEntry',
    title: '姻缘设置',
    summary: '弟子可否自行结为道侣',
    icon: 'common/icons/dizi',
  },
};

/**
 * Each key is passed to the session as a page or topic id, so a new entry needs a key that exists
 * there.
 */
type EntryId = keyof typeof ENTRIES;

function makeTappable(node: GameNode, action: () => void): void {
  onTap(node, action);
  sinkWhilePressed(node);
}

/**
 * The node gets the entry's `name`, by which the quest guide finds 'MedicineEntry'; renaming it
 * there breaks the guide.
 */
function entryCard(parent: GameNode, id: EntryId): GameNode {
  const { name, title, summary, icon } = ENTRIES[id];
  return row(parent, { name, background: 'card', height: 156, padding: { left: 32, right: 44 }, gap: 28 }, [
    slot => picture(slot, `textures/${icon}`, ENTRY_ICON),
    grow(slot =>
      column(slot, { height: 0, gap: 4, align: 'start' }, [
        slot => text(slot, title, { style: 'heading' }),
        slot => text(slot, summary, { style: 'detail', color: palette.inkSoft }),
      ]),
    ),
    slot => text(slot, '›', { style: 'title', color: palette.accent }),
  ]);
}

function peakCard(parent: GameNode, peak: PeakId): GameNode {
  // The main peak has a picture name of its own; the others follow the pattern, so 'dan' gives
  // 'danPeakHall'.
  const hall = peak === 'main' ? 'mainHall' : `${peak}PeakHall`;
  return row(parent, { name: `Peak_${peak}`, background: 'card', height: 216, padding: { x: 16 } }, [
    slot =>
      column(slot, { height: 0, padding: { bottom: HALL_LIFT } }, [
        slot => picture(slot, `textures/sect_base/buildings/${hall}`, PEAK_HALL),
      ]),
    grow(slot => text(slot, SECT_PEAK_NAMES[peak], { style: 'title', align: 'center' })),
  ]);
}

export function chooserPage(session: SettingsSession): SettingsPage {
  const choosePeakFor = (topic: PeakTopic) => {
    // Set before `show`, because `peakChooserPage` reads the topic for its title while the page is
    // being created.
    session.topic = topic;
    session.show('peakChooser');
  };
  // After the two ids with a page for the whole sect are ruled out, the type of `id` is narrowed
  // to the topics that `choosePeakFor` accepts.
  const enter = (id: EntryId) =>
    id === 'gongfa' || id === 'relationship' ? session.show(id) : choosePeakFor(id);
  return {
    title: '成员设置',
    // The cards appear in the order in which `ENTRIES` is written. On this page `goBack` closes
    // the dialog, hence the footer's own label.
    listItems: () => [
      ...(Object.keys(ENTRIES) as EntryId[]).map(
        id => (slot: GameNode) => makeTappable(entryCard(slot, id), () => enter(id)),
      ),
      footer({ label: '关闭', name: 'CloseSettings', run: () => session.goBack() }),
    ],
  };
}

export function peakChooserPage(session: SettingsSession): SettingsPage {
  return {
    title: ENTRIES[session.topic].title,
    // `showPeak` also returns to the first page of rows, so a position left over from another peak
    // doesn't carry over.
    listItems: () => [
      slot => text(slot, '选择需要配置的山峰'),
      slot =>
        grid(
          slot,
          { columns: 2, gap: 16 },
          SETTINGS_PEAKS.map(
            peak => slot => makeTappable(peakCard(slot, peak), () => session.showPeak(peak)),
          ),
        ),
      note('各峰圣子统一使用主峰“圣子”设置', '已关注成员优先使用“关注”设置'),
      footer({ run: () => session.goBack() }),
    ],
  };
}
