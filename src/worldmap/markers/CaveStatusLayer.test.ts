/*
 * Sends a team to a cave that is still closed and checks that the countdown there stays legible.
 * The status must be drawn above the travellers and must not touch any visible traveller label at
 * three zoom levels; in a farther view it must stay near the cave.
 */
import { expect, it } from 'vitest';
import { type GameNode, Label, type Rect } from '../../engine';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { enterWorld, play } from '../../testing';
import { addRival, getCave, getCaveTask, startCaveGame } from '../../testing/events/caves';
import { idsOf, unwrap, waitForTask } from '../../testing/teams';
import { getCellPoint } from '../../world/cells/cellLookup';

function overlap(...nodes: [GameNode, GameNode]): boolean {
  const [a, b] = nodes.map(node => node.worldBounds()) as [Rect, Rect];
  // The comparisons are strict, so boxes that merely touch do not overlap.
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

it('keeps the countdown readable among the parties that wait at the cave', async () => {
  const members = await startCaveGame();
  addRival(10);
  // Keeps the cave closed, so the status remains a countdown while the team waits.
  getCave().opensAtMonth += 60;
  unwrap(TaskDispatchService.dispatchWorldCaveExpedition(getCave().id, idsOf(members)));
  await waitForTask(getCaveTask()!, 'working');
  const map = await enterWorld();
  const { caveStatus, travellers } = map.layers;
  const layers = map.root.children;
  expect(layers.indexOf(caveStatus.node)).toBeGreaterThan(layers.indexOf(travellers.node));
  const { x, y } = getCellPoint(getCave().cellId)!;
  for (const scale of [2, 0.85, 0.5]) {
    map.camera.lookAt(x, y, scale);
    await play(0.5);
    const [status] = caveStatus.node.getComponentsInChildren(Label);
    expect(status!.text).toMatch(/^\d+月后开启$/);
    const shown = travellers.node.getComponentsInChildren(Label).filter(({ node }) => node.activeInHierarchy);
    // Proves at the nearer scales that the team's label is there to collide with.
    if (scale > 0.5) expect(shown.map(({ text }) => text)).toContain('等待开启');
    expect(shown.filter(({ node }) => overlap(node, status!.node))).toEqual([]);
  }
  // The team is a dot from there, so the countdown stays close to the cave.
  map.camera.lookAt(x, y, 0.25);
  await play(0.5);
  // Dividing by the camera scale turns 40 units on screen into map units, here 160.
  expect(map.layers.cave.getBox()!.y - caveStatus.getBox()!.y).toBeLessThan(40 / map.camera.scale);
});
