import { TaskRepository } from '../../tasks/TaskRepository';
import { startGame } from '../game';
import { readScreen } from '../screen';
import { revealLand } from './board';

export const readTip = () => readScreen('PendingTip')[0];

export function clearBoard(): void {
  TaskRepository.removeBoardEntries(() => true);
}

/** Starts a seated sect whose board stays empty until next January. */
export async function startHall(): Promise<void> {
  await startGame({ land: true });
  revealLand(1);
  TaskRepository.markRefreshYear(0);
  clearBoard();
}
