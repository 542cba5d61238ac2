/*
 * Drives the member picker through a running engine, tapping nodes and labels and then reading
 * back the chosen ids, screen texts and toasts. The picker tests share one list of 200 members.
 * The last cases need no screen and check only which portrait path a member's fields lead to.
 */
import { expect, it, vi } from 'vitest';
import { ScrollView } from '../../engine';
import { createTestMember, findNode, play, readScreen, readToasts, startEngine, tap } from '../../testing';
import { getPortraitPath } from '../generation/DisciplePortraits';
import { MemberPicker, type MemberPickerOptions } from './MemberPicker';

/**
 * Only the last member belongs to 'dan' and none to 'wu', which gives the tabs a long, a single
 * and an empty list.
 */
const members = Array.from({ length: 200 }, (_, index) =>
  createTestMember({ id: `m${index}`, name: `弟子${index}`, peak: index < 199 ? 'main' : 'dan' }),
);

async function open(options: Partial<MemberPickerOptions>): Promise<MemberPicker> {
  startEngine();
  const picker = MemberPicker.open({ title: '选择', members, emptyText: '无人', ...options });
  await play();
  return picker;
}

const chosenIds = (picker: MemberPicker) => picker.chosen.map(({ id }) => id);

it('keeps the order of picking across peaks, up to the limit', async () => {
  const picker = await open({
    peaks: ['main', 'dan', 'wu'],
    selection: { limit: 2, limitText: '已满' },
    buttons: ({ chosen }) => [{ label: `出发（${chosen.length}）`, run() {} }],
  });
  expect(await tap('Tab_wu')).toContain('无人');
  // The third pick exceeds the limit of 2, so it only brings up the toast. The last member in the
  // list comes first because it was tapped first.
  for (const target of ['Tab_dan', '弟子199', 'Tab_main', '弟子1', '弟子0']) await tap(target);
  expect([chosenIds(picker), readToasts()]).toEqual([['m199', 'm1'], ['已满']]);
  // Tapping a chosen member again removes it, so the button count drops from 2 to 1.
  expect(await tap('弟子1')).toContain('出发（1）');
});

it('moves a single mark without losing the scroll position, and builds only the rows in view', async () => {
  const picker = await open({ selection: { limit: 1, initial: [members[0]] } });
  const view = findNode('Scroller')!.getComponent(ScrollView)!;
  view.scrollTo(view.getMaxOffset());
  await play();
  // With a limit of 1, the tap replaces the initial mark instead of being refused. The last row
  // still being visible shows that the list stayed at its end.
  expect(await tap('弟子198')).toContain('弟子199');
  expect(chosenIds(picker)).toEqual(['m198']);
  expect(readScreen().filter(text => text.startsWith('弟子')).length).toBeLessThan(15);
});

it('answers row and button of an unavailable member with the reason', async () => {
  const run = vi.fn();
  const picker = await open({
    selection: { limit: 3 },
    describe: ({ id }) => ({ reason: id === 'm0' ? '外出中' : null, action: { label: `派${id}`, run } }),
  });
  // The row and the button of m0 both give the reason, while the button of m1 runs its action
  // without choosing anyone.
  for (const target of ['弟子0', '派m0', '派m1']) await tap(target);
  expect(readToasts()).toEqual(['弟子0：外出中', '弟子0：外出中']);
  expect([chosenIds(picker), run.mock.calls.length]).toEqual([[], 1]);
});

// Ages 3 and 7 lead to shared child thumbnails and age 8 to the set's own teen portrait. An
// appearance age of 20 takes precedence over the real age of 90.
it.each([
  [{ age: 3, portraitSetId: 'f007' }, 'member_portrait_thumbs/common/nv/nv001'],
  [{ age: 7, portraitSetId: 'f003' }, 'member_portrait_thumbs/common/nv/nv003'],
  [{ age: 8, portraitSetId: 'f003', portraitLook: 0 }, 'member_portraits/female/f003/teen'],
  [
    { age: 90, appearanceAge: 20, portraitSetId: 'f003', portraitLook: 2 },
    'member_portraits/female/f003/adult2',
  ],
])('shows %o with the portrait %s', (fields, path) => {
  const member = createTestMember({ gender: 'female', lifespan: 100, ...fields });
  expect(getPortraitPath(member)).toBe(`textures/common/${path}`);
});
