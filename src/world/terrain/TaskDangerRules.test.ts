/*
 * Checks the realm ranges, loadouts and aptitude tiers that TaskDangerRules gives to enemies, with
 * fixed examples for single labels and a loop over all danger levels for the link between tier and
 * realm.
 */
import { describe, expect, it } from 'vitest';
import { NPC_REALM_CAPS } from '../../members/npc/AptitudeTier';
import { DANGER_LEVELS } from './DangerLevel';
import {
  getEnemyTier,
  getTaskDangerNpcRealmRange,
  getTaskGradeNpcRealmRange,
  getWorldDangerIndex,
  type NpcLoadoutGrades,
  resolveDangerLoadouts,
  TASK_GRADE_LOADOUT_DANGER,
} from './TaskDangerRules';

const common: NpcLoadoutGrades = { gongfa: 'common', weapon: 'common', shentong: null };

describe('how strong the enemies of a place or a commission are', () => {
  it('counts the dangers up from the lowest', () => {
    expect(['低', '极高', '禁区', '', '无'].map(getWorldDangerIndex)).toEqual([0, 4, 7, 0, 0]);
  });

  it('rises with danger and grade, and is at its highest for martial enemies', () => {
    expect(getTaskDangerNpcRealmRange('低', 'regular', false)).toEqual([5, 13]);
    expect(getTaskDangerNpcRealmRange('低', 'strong', false)).toEqual([14, 14]);
    expect(getTaskDangerNpcRealmRange('低', 'regular', true)).toEqual([14, 14]);
    // The dao range is 39 to 49: regular enemies stop one below the top, and strong ones stand
    // exactly on it.
    expect(getTaskGradeNpcRealmRange('dao', 'regular', false)).toEqual([39, 48]);
    expect(getTaskGradeNpcRealmRange('dao', 'strong', false)).toEqual([49, 49]);
    expect(getTaskGradeNpcRealmRange('common', 'regular', true)).toEqual([14, 14]);
  });

  it('gives martial enemies a combat art in every place', () => {
    expect(resolveDangerLoadouts('低', 'standard')).toEqual({ regular: common, leader: null });
    // The lowest danger has no shentong of its own, so the martial variant fills it in from the
    // gongfa grade.
    expect(resolveDangerLoadouts('低', 'martial').regular).toEqual({ ...common, shentong: 'common' });
    expect(resolveDangerLoadouts('禁区', 'martial').leader?.shentong).toBe('immortal');
    expect(resolveDangerLoadouts(TASK_GRADE_LOADOUT_DANGER.dao, 'standard').leader?.weapon).toBe('dao');
  });

  it('asks for people who are up to their realm and their arms', () => {
    const spirit: NpcLoadoutGrades = { gongfa: 'spirit', weapon: 'spirit', shentong: 'spirit' };
    // Realm 3 alone gives T1 and realm 8 gives T2, but spirit arms lift realm 3 to T4.
    expect([getEnemyTier(3, common), getEnemyTier(8, common), getEnemyTier(3, spirit)]).toEqual([
      'T1',
      'T2',
      'T4',
    ]);
    // Common arms ask for T1 only, so here the realm decides the tier, whose cap must reach that
    // realm.
    for (const danger of DANGER_LEVELS) {
      const [realm] = getTaskDangerNpcRealmRange(danger, 'strong', true);
      expect(NPC_REALM_CAPS[getEnemyTier(realm, common)]).toBeGreaterThanOrEqual(realm);
    }
  });
});
