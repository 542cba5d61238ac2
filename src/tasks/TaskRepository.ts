// Not built yet: the board and the active commissions; until then only the lookup of a stored one.
import type { ActiveTaskEntry } from './TaskEntry';
import { taskSection } from './TaskSection';

export class TaskRepository {
  static getActiveById(id: string | null): ActiveTaskEntry | null {
    return taskSection.state.active.find(task => task.id === id) ?? null;
  }
}
