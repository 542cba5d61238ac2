/*
 * Looks for objects that pile up while a game goes through its scenes and panels again and again.
 * One round is played before the first stock is taken, so that what loads once belongs to the
 * baseline; further rounds follow until the page reports 200 scene changes, and a second stock is
 * compared with the first. Counts come from the browser's debugging session, and the names in the
 * queries are globals that loadPageModule has put into the page.
 */
import type { CDPSession, Page } from 'playwright-core';
import type { DebugApi } from '../../../src/shell/debug/DebugApi';
import { loadPageModule, readMemory, withBenchPage } from './browserBench';
import type { LeaksBench } from './pages/leaksPage';

declare const window: { __game: DebugApi; leaksBench: LeaksBench };

const SCENE_CHANGES = 200;
const GROWTH_LIMIT = 1.2;
const MEMORY_LIMIT_MB = 500;
/** Pictures stay loaded, each with a texture and often an image element, and time brings new faces and events. */
const PICTURE_CACHES = ['textures', 'DOM nodes'];

/** Applies a function of the page to all living instances of a prototype. The query collects garbage first. */
async function query(session: CDPSession, prototype: string, count = 'all => all.length'): Promise<number> {
  // The session's handles keep objects alive. Naming a group for them lets one call release them
  // all, so that a query doesn't add to the next count.
  const objectGroup = 'leaks';
  const { result } = await session.send('Runtime.evaluate', { expression: prototype, objectGroup });
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: result.objectId!,
    objectGroup,
  });
  // The array of instances is passed as "this", and the count is the source text of a function
  // applied to it, such as all => all.length.
  const counted = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId!,
    functionDeclaration: `function () { return (${count})(this); }`,
  });
  // Released before the check for an exception, so that a failed count doesn't keep its objects
  // either.
  await session.send('Runtime.releaseObjectGroup', { objectGroup });
  if (counted.exceptionDetails) throw new Error(counted.exceptionDetails.exception?.description);
  return counted.result.value;
}

/** Objects count as long as anything refers to them, destroyed or not. */
async function takeStock(page: Page, session: CDPSession): Promise<Record<string, number>> {
  // The order matters: tidying up first lets the collection take what it frees, and the heap is
  // read before the queries below create arrays of their own.
  await page.evaluate(() => window.leaksBench.tidyUp());
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize, backingStorageSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  return {
    'heap, MB': Math.round(usedSize / 1e6),
    'buffers, MB': Math.round(backingStorageSize / 1e6),
    'scene nodes': await query(session, 'leaksBench.prototypes.nodes'),
    'PixiJS containers': await query(session, 'leaksBench.prototypes.containers'),
    textures: await query(session, 'leaksBench.prototypes.textures'),
    'DOM nodes': nodes,
    'DOM listeners': jsEventListeners,
    'game listeners': await query(session, 'Set.prototype', 'leaksBench.countListeners'),
  };
}

/** Compares the page after a long session with the page after the first round through all scenes and panels. */
export function benchLeaks(saveText: string): Promise<void> {
  return withBenchPage(async (page, session) => {
    await page.evaluate(async text => {
      window.__game.drawOnlySettled();
      await window.__game.useSave(text);
      // From here on, only the benchmark runs frames.
      globalThis.requestAnimationFrame = () => 0;
    }, saveText);
    await loadPageModule(page, 'leaksPage');
    const playRound = () => page.evaluate(() => window.leaksBench.playRound());
    let done = await playRound();
    const first = await takeStock(page, session);
    const readPageMemory = () => readMemory(page.context().browser()!);
    let peak = 0;
    while (done.sceneChanges < SCENE_CHANGES) {
      done = await playRound();
      // Read without collecting garbage first, unlike the figure after the loop. An unknown size
      // counts as 0, which leaves the peak as it was.
      peak = Math.max(peak, (await readPageMemory()) ?? 0);
    }
    const last = await takeStock(page, session);
    // Taking stock has just collected the garbage, so this has to come after it.
    const memory = await readPageMemory();

    console.log(
      `${done.sceneChanges} scene changes, ${done.panelOpenings} panel openings, ${done.months} months.`,
    );
    console.log(`Each figure may grow to ${GROWTH_LIMIT} times what it was after the first round.`);
    const rows = Object.entries(first).map(([name, before]) => {
      // A heap that goes from 50 to 61 MB gives 1.22 and is marked. From 0, any increase gives
      // Infinity and is marked, while 0 to 0 gives NaN and is not.
      const growth = last[name]! / before;
      const times = `${growth.toFixed(2)}${growth > GROWTH_LIMIT ? ' (!)' : ''}`;
      return [name, { 'first round': before, end: last[name], times }];
    });
    console.table(Object.fromEntries(rows));
    console.log(
      `The ${PICTURE_CACHES.join(' and the ')} also count each picture that was shown for the first time.`,
    );
    // Where the system doesn't report the size, the peak has no meaning either, and the output
    // ends with the table and its note.
    if (memory === null) return;
    console.log(`Memory of the page: ${memory} MB of ${MEMORY_LIMIT_MB}, after collecting garbage.`);
    console.log(`With its garbage, right after an autosave, it took up to ${peak} MB.`);
  });
}
