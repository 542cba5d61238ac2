import { SaveSection } from '../save/SaveSection';
import { type GameTimeSaveState, GameTimeService } from './GameTimeService';

declare module '../save/GameSave' {
  interface GameSave {
    time: GameTimeSaveState;
  }
}

export const timeSection: SaveSection<'time', GameTimeSaveState> = new SaveSection({
  key: 'time',
  create: () => ({ totalMonths: 0, speed: 0, monthProgress: 0 }),
  // The clock may not have been set to this game yet.
  collect: save => (GameTimeService.isClockOf(save) ? GameTimeService.toSaveState() : null),
});
