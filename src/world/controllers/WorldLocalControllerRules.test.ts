/*
 * Runs the renaming of beasts on small hand-made saves and reads the names back from the same
 * objects, since the function changes the save in place. The first case takes one save through
 * controllers, wild groups and tasks, then runs it again; the second looks only at the species
 * chosen from a controller's name.
 */
import { describe, expect, it } from 'vitest';
import { normalizeWorldBeastSpeciesInSave } from './WorldLocalControllerRules';

/**
 * Without a disciple id, a group's beasts cannot copy names from a controller's pack and are named
 * by species instead.
 */
const beast = (name: string, isLeader = false) => ({
  isLeader,
  disciple: { name, worldCreatureKind: 'wild_beast' },
});
const human = (name: string) => ({ isLeader: false, disciple: { name } });

describe('the names of beasts in older games', () => {
  it('become those of the known species, once and for all', () => {
    const save = {
      world: {
        localControllers: {
          bears: {
            kind: 'wild_beast',
            name: '黑熊洞',
            members: [beast('甲'), beast('乙'), beast('丙', true)],
          },
          foxes: {
            kind: 'yaoxiu',
            name: '青丘妖修众',
            members: [beast('白狐'), human('胡九')],
            fallenMembers: [{ member: beast('老狐', true) }],
          },
        },
        wildNpcGroups: {
          conquest: { sourceLocalControllerCellId: 'bears', members: [beast('某兽', true)] },
          tutorial: { members: [beast('受伤的低阶山兽', true)] },
          force: { sourceForceId: 'kunlun_shengdi', members: [beast('灵鹿')] },
        },
      },
      tasks: {
        board: [{ prototypeId: 'world_conquest_v1', locationId: 'bears', targetName: '黑熊洞' }],
        active: [{ prototypeId: 'gather', locationId: 'bears', targetName: '药草' }],
      },
    };
    const { localControllers, wildNpcGroups } = save.world;
    const namesOf = (group: { members: { disciple: { name: string } }[] }) =>
      group.members.map(({ disciple }) => disciple.name);
    expect(normalizeWorldBeastSpeciesInSave(save)).toBe(true);
    expect(localControllers.bears.name).toBe('玄岩熊群');
    // Three beasts make a pack, so those beside the leader carry their place in the list.
    expect(namesOf(localControllers.bears)).toEqual(['玄岩熊1', '玄岩熊2', '玄岩熊王']);
    expect(localControllers.foxes.name).toBe('青丘妖修众');
    expect(namesOf(localControllers.foxes)).toEqual(['青背狼', '胡九']);
    expect(localControllers.foxes.fallenMembers![0].member.disciple.name).toBe('青背狼王');
    expect(Object.values(wildNpcGroups).map(group => namesOf(group))).toEqual([
      ['玄岩熊王'],
      ['玄岩熊王'],
      ['灵鹿'],
    ]);
    expect(save.tasks.board[0].targetName).toBe('玄岩熊群');
    expect(save.tasks.active[0].targetName).toBe('药草');
    // A new name must lead back to the same species, or a second run would report changes again.
    expect(normalizeWorldBeastSpeciesInSave(save)).toBe(false);
    expect(normalizeWorldBeastSpeciesInSave({})).toBe(false);
  });

  it('fall back to the bear', () => {
    // An array serves as the map, and the missing member lists count as empty. `虎面熊` must come out
    // as the leopard although it contains 熊; `石头` names no species and gets the default.
    const localControllers = ['碧鳞蟒', '虎面熊', '石头'].map(name => ({ kind: 'wild_beast', name }));
    normalizeWorldBeastSpeciesInSave({ world: { localControllers } });
    expect(localControllers.map(({ name }) => name)).toEqual(['碧鳞蟒群', '赤纹豹群', '玄岩熊群']);
  });
});
