/** The flag of each founding pursuit. */
const SECT_FLAGS: Readonly<Record<string, string>> = {
  demon_slaying: 'wu',
  alchemy: 'dan',
  crafting: 'qi',
  path_talisman: 'fu',
  path_formation: 'zhen',
  recruitment: 'quan',
};

/**
 * Null, undefined and pursuits that the table does not list get the recruitment flag, while
 * 'alchemy' gives a path ending in sect_flag_dan.
 */
export function getSectFlagPath(pursuit: string | null | undefined): string {
  return `textures/common/sect_flags/sect_flag_${SECT_FLAGS[pursuit ?? ''] ?? SECT_FLAGS.recruitment}`;
}
