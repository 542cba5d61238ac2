/*
 * Ranks each picture by how early a player needs it: `stageOf` returns the index of the first list
 * in `STAGES` that matches, so the order of the lists decides. A broad folder such as
 * `textures/start` must come after the single files taken from it, or it would claim them.
 */
import type { Picture } from './pictures';

/**
 * Assets in the order in which a new player sees them. A picture belongs to the first stage that lists its path, folder
 * or bundle; unlisted pictures come last.
 */
const STAGES: readonly (readonly string[])[] = [
  [
    'textures/start/start_setup_bg',
    'textures/start/start_setup_bg_wide',
    'textures/start/menu_mist',
    'textures/start/logo_name',
    'textures/start/menu_buttons',
    'textures/common/cloud_reveal',
    'textures/common/cloud_reveal_wide',
    'textures/common/panel_common',
    'textures/common/panel1',
    'textures/common/tab_on',
    'textures/common/tab_off',
    'textures/common/tab_chosen',
    'textures/common/tab_danger',
    'textures/common/tab_disabled',
    'textures/common/section_panel',
    'textures/common/mubian',
    'textures/common/settings_icon',
    'audio/sfx',
  ],
  ['textures/start/mode_selection_editable_v2', 'textures/start/mode_selection_wide', 'audio/bgm/main_theme'],
  ['textures/start'],
  [
    'textures/sect_base/background/sect_base_map',
    'textures/sect_base/buildings',
    'textures/sect_base/mud',
    'textures/sect_base/logo',
    'textures/sect_base/peak_nav',
    'textures/common/sect_flags',
    'textures/common/icons',
    'textures/common/kunlun_theme_wu_v1',
    'textures/common/toast_plaque',
    'textures/common/member_portrait_thumbs',
    'textures/common/popup_bg',
  ],
  ['fonts', 'textures/sect_base', 'textures/common', 'world_map', 'audio'],
];

export const LAUNCH_STAGE = 0;
/**
 * One past the last index, so unlisted pictures get a stage of their own.
 */
export const LAST_STAGE = STAGES.length;

/**
 * The slash in the prefix test keeps `textures/common/panel1` from also claiming a path like
 * `textures/common/panel10`. `textures/start/logo_name` gives 0, while an unnamed file in
 * `textures/start` gives 2.
 */
export function stageOf({ bundle, path }: Picture): number {
  const stage = STAGES.findIndex(names =>
    names.some(name => name === bundle || path === name || path.startsWith(`${name}/`)),
  );
  return stage < 0 ? LAST_STAGE : stage;
}
