import { createInitialGameSave, type GameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import type { StartSetupRecord } from '../core/save/StartSetupData';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import type { RecruitEntry } from '../sect/gate/RecruitEntry';
import { createTestSetup } from './createTestSetup';

/** A new game at the given month, for tests and measurements. */
export function startTestSect(choices: Partial<StartSetupRecord> = {}, month = 0): GameSave {
  const save = createInitialGameSave(createTestSetup(choices), 'slot_1');
  save.time.totalMonths = month;
  GameSaveService.replaceCurrentSave(save);
  return save;
}

/** Lets somebody join as the sect gate does: the member and its entry in one step. */
export function joinTestSect(entry: Partial<RecruitEntry> & { seed: number }): DiscipleRecord {
  const whole = { spiritRootId: 'metal_wood_water', age: 16, ...entry };
  const member = DiscipleRepository.buildRecruitedMember(whole);
  DiscipleRepository.addRecruitedMember(member);
  GameSaveService.getCachedCurrentSave()!.shanmen.recruits.push(whole);
  return member;
}

/** The running game as its save file would give it back. */
export function writeTestSect(): GameSave {
  const save = GameSaveService.getCachedCurrentSave()!;
  save.disciples = DiscipleRepository.collectProgressState() ?? save.disciples;
  return JSON.parse(JSON.stringify(save));
}

export function reloadTestSect(change: (save: GameSave) => void = () => {}): GameSave {
  const save = writeTestSect();
  change(save);
  GameSaveService.replaceCurrentSave(save);
  return save;
}
