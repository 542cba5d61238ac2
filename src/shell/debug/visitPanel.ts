import { Engine, SceneDirector } from '../../engine';
import { HUDRootBottomNav } from '../../hud/HUDRootBottomNav';
import { PEAK_ENTRIES, SECT_SCENE } from '../../hud/PeakTable';
import { PANEL_ROWS } from '../../hud/panels/PanelTable';
import { sectGrounds } from '../../ui/places/sectGrounds';

/** Loads the scene in which a panel is found and opens the panel through the hub, as a tap would. */
export async function visitPanel(idOrView: string): Promise<void> {
  const row = PANEL_ROWS.find(({ id, view }) => id === idOrView || view === idOrView);
  if (!row)
    throw new Error(`no panel is called ${idOrView}; try ${PANEL_ROWS.map(({ id }) => id).join(', ')}`);
  const sceneName = PEAK_ENTRIES.find(({ id }) => row.id in sectGrounds[id].buildings)?.scene ?? SECT_SCENE;
  if (!(await SceneDirector.load(sceneName))) throw new Error(`the scene ${sceneName} did not open`);
  // The hub creates its parts in its first frame.
  Engine.step(0);
  const { panels } = SceneDirector.scene!.getComponentsInChildren(HUDRootBottomNav)[0]!;
  panels.open(row.id);
  if (!(await panels.whenBuilt())) throw new Error(`the panel ${row.view} could not be built`);
}
