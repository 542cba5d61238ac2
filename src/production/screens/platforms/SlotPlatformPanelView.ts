import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Assets } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { getPlatePath, PanelView } from '../../../ui';

const PLATES = ['workshopStrip', 'workshopCard', 'workshopCardChosen', 'workshopBlock'] as const;

/** The base of the panels of the sacrifice platform and the array nexus. */
export abstract class SlotPlatformPanelView extends PanelView {
  protected abstract readonly repository: { onChanged(listener: () => void): () => void };

  /** The rebuild turns back to the page of the selected slot. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  protected override async load(): Promise<void> {
    await Promise.all(PLATES.map(name => Assets.loadFrame(getPlatePath(name))));
  }

  protected override subscribe(): void {
    const sources = [this.repository, BuildingRepository, InventoryRepository];
    this.watch(
      ...sources.map(source => source.onChanged(this.requestRefresh)),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: this.node.name, phase: 'ui' }),
    );
  }
}
