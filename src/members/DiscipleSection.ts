import { SaveSection } from '../core/save/SaveSection';
import { CurrentRoster } from './roster/CurrentRoster';
import type { DiscipleProgressEntry } from './roster/DiscipleProgressEntry';

/** Each member's saved progress, by stable roster index. */
export type DiscipleProgressState = Record<string, DiscipleProgressEntry>;

declare module '../core/save/GameSave' {
  interface GameSave {
    disciples: DiscipleProgressState;
  }
}

/** The live state is the roster; `restoreProgress` repairs each entry while the roster is rebuilt. */
export const discipleSection: SaveSection<'disciples', DiscipleProgressState> = new SaveSection({
  key: 'disciples',
  create: () => ({}),
  collect: () => CurrentRoster.collectProgressState(),
});
