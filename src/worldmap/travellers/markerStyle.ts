import type { Color } from '../../engine';
import { palette } from '../../ui';
import type { Camp } from './Traveller';

/** In marker units, which are the hub's units at every zoom level that shows details. */
export const PORTRAIT_SIZE = 74;
/** How far each side of a battle stands from its centre. */
export const BATTLE_SHIFT = 96;

interface CampStyle {
  /** Rings, dots and routes. */
  readonly color: Color;
  /** The plates of labels. */
  readonly deep: Color;
  /** The route in focus. */
  readonly bright: Color;
  /** Stands in for a missing portrait. */
  readonly emblem: string;
}

export const CAMP_STYLES: Readonly<Record<Camp, CampStyle>> = {
  player_side: { color: 0x2f7d5f, deep: palette.jadeDeep, bright: 0x1d9468, emblem: '宗' },
  hostile_to_player: { color: palette.cinnabar, deep: 0x6b241c, bright: 0xe52319, emblem: '敌' },
  third_party: { color: 0x4d6a96, deep: 0x2c3e5b, bright: 0x3f74c0, emblem: '客' },
};
