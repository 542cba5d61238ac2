/*
 * Drives the member screen in a browser page, timing each step in the page through strings of code
 * that call the bench objects there. The panels page has to be prepared before the page module is
 * loaded, and the screen has to be open before its strip can be dragged or its tabs tapped. The
 * times are collected on the Node side, reduced to a median and a slowest value per row, and
 * printed as a table.
 */
import { finishDrawing, formatMs, loadPageModule, measureWork, median, withBenchPage } from './browserBench';
import type { MemberScreenBench } from './pages/memberScreenPage';
import { FRAME_LIMIT_MS, OPEN_LIMIT_MS, preparePanelsPage } from './panels';

/**
 * Types the function given to page.evaluate, which runs in the page and not in Node.
 */
declare const window: { memberScreenBench: MemberScreenBench };

const OPENINGS = 7;
const MEMBERS_PER_TAB = 20;
const STRIP_FRAMES = 300;
const DETAIL_TABS = ['status', 'attributes', 'equipment', 'talents'];

function summarize(times: readonly number[], limit: number) {
  return { median: formatMs(median(times), limit), slowest: formatMs(Math.max(...times), limit) };
}

/** Opens the member screen in a real browser, drags its strip and browses the members on every detail tab. */
export async function benchMemberScreen(saveText: string): Promise<void> {
  const table = await withBenchPage(async (page, session) => {
    await preparePanelsPage(page, saveText);
    await loadPageModule(page, 'memberScreenPage');
    // Goes through finishDrawing before each timed call, whereas opening and closing call
    // measureWork directly.
    const measure = async (call: string) => {
      await finishDrawing(page);
      return measureWork(session, `memberScreenBench.${call}`);
    };
    const rows: Record<string, object> = {};

    // The first opening also fetches the code and the pictures, so it isn't counted.
    const openings: number[] = [];
    for (let round = 0; round <= OPENINGS; round++) {
      await measureWork(session, 'panelsBench.close()');
      openings.push(await measureWork(session, "panelsBench.open('chengyuan')"));
      await measure('loadPictures()');
    }
    // Rounds 0 to 7 make eight openings; dropping the first leaves the seven of OPENINGS.
    rows.open = summarize(openings.slice(1), OPEN_LIMIT_MS);

    await measure("tap('Tab_disciple')");
    const frames: number[] = [];
    for (let frame = 1; frame <= STRIP_FRAMES; frame++)
      frames.push(await measure(`scrollStrip(${frame / STRIP_FRAMES})`));
    rows['drag the strip'] = summarize(frames, FRAME_LIMIT_MS);

    for (const tab of DETAIL_TABS) {
      await measure(`tap('Tab_${tab}')`);
      const selections: number[] = [];
      const drawings: number[] = [];
      for (let step = 0; step < MEMBERS_PER_TAB; step++) {
        await measure(`scrollStrip(${step / MEMBERS_PER_TAB})`);
        await measure('loadPictures()');
        // Looked up after the scroll, because the strip's position decides which entry is in the
        // middle. With 20 steps the share runs from 0 to 0.95.
        const entry = await page.evaluate(() => window.memberScreenBench.findMiddleEntry());
        // The tap and the next engine step are timed apart, so building a member and drawing the
        // frame get separate rows.
        selections.push(await measure(`tap('${entry}')`));
        drawings.push(await measure('draw()'));
      }
      rows[`${tab}: build another member`] = summarize(selections, FRAME_LIMIT_MS);
      rows[`${tab}: draw that frame`] = summarize(drawings, FRAME_LIMIT_MS);
    }
    return rows;
  });
  console.log(
    'The member screen: milliseconds of work. The slowest frames upload new portraits and characters.',
  );
  console.log(`Opening may take ${OPEN_LIMIT_MS}, everything else ${FRAME_LIMIT_MS}.`);
  console.table(table);
}
