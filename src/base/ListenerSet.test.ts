/*
 * Checks that one notification survives a listener that throws and skips a listener removed while
 * it runs.
 */
import { expect, it, vi } from 'vitest';
import { ListenerSet } from './ListenerSet';

it('calls everybody who still listens, past one that throws', () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const calls: string[] = [];
  const set = new ListenerSet<string>('Test');
  set.add(() => {
    // Runs only during `notify`, by which time the constant declared below is set.
    closePanel();
    throw new Error('broken');
  });
  const closePanel = set.add(() => calls.push('panel'));
  set.add(event => calls.push(event));
  set.notify('change');
  expect(calls).toEqual(['change']);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});
