/**
 * Wordings for a won fight, by whether the task goes on.
 */
export const COMPLETING_VICTORY = '战斗告捷，任务完成';
export const CONTINUING_VICTORY = '战斗告捷，任务继续';
