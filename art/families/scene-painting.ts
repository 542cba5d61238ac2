/*
 * Gathers scene painters into one table by picture name and draws nothing itself; where keys
 * repeat, the later spread wins.
 */
import type { Draw } from '../families';
import { menuGround } from '../scenes/menu';
import { driftingMist, menuGroundWide } from '../scenes/menuWide';
import { places } from '../scenes/places';
import { grounds } from '../scenes/sectGround';
import { stories } from '../scenes/story';

export const draw: Record<string, Draw> = {
  start_setup_bg: menuGround,
  start_setup_bg_wide: menuGroundWide,
  menu_mist: driftingMist,
  ...grounds,
  ...stories,
  ...places,
};
