import type { KunlunTheme } from '../KunlunEdition';

interface ThemeArt {
  readonly icon: string;
  /** The motto on the left edge of the panel. */
  readonly banner: string;
}

export const KUNLUN_THEME_ART: Readonly<Record<KunlunTheme, ThemeArt>> = {
  wu: { icon: 'textures/common/kunlun_theme_wu_v1', banner: '以武会友' },
  dan: { icon: 'textures/common/kunlun_censer_v1', banner: '以丹会友' },
  qi: { icon: 'textures/common/kunlun_theme_qi_v1', banner: '以器会友' },
  fu: { icon: 'textures/common/kunlun_theme_fu_v1', banner: '以符会友' },
  zhen: { icon: 'textures/common/kunlun_theme_zhen_v1', banner: '以阵会友' },
};
