import type { GameNode } from '../../../engine';
import type { PanelContext } from '../../../hud/panels/PanelContext';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  button,
  dropdown,
  foldingList,
  grid,
  grow,
  PanelView,
  page,
  pin,
  row,
  summaryStrip,
  tabs,
  text,
  vignette,
} from '../../../ui';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { readStanding, watchForces } from './ForceStanding';
import { FORCE_CARD_HEIGHT, forceCard } from './forceCard';
import { type DrawerHost, forceDrawer, getDrawerHeight } from './forceDrawer';
import {
  ALL,
  collectKnownForces,
  type FilterKind,
  listFilterOptions,
  matchesFilters,
  NO_FILTERS,
  summarizeFavors,
} from './forceList';
import { showRefusal } from './forceOperations';

const DROPDOWNS = [
  { kind: 'alignment', prefix: '正魔' },
  { kind: 'relation', prefix: '关系' },
  { kind: 'landmass', prefix: '地域' },
  { kind: 'level', prefix: '宗门等级' },
] as const;
/** So few cards leave most of the list bare. */
const FEW_FORCES = 3;

/** The post exists only on this card: nobody can be appointed to it yet. */
function stewardCard(parent: GameNode): void {
  row(parent, { name: 'StewardCard', background: 'card', height: 116, padding: { x: 28 }, gap: 20 }, [
    slot => memberPortrait(slot, null, 84),
    grow(slot => text(slot, '外务长老：空缺', { style: 'label' })),
    slot => button(slot, '任免', () => showRefusal(slot, '外务长老任免即将开放'), { width: 160 }),
  ]);
}

/** The summary has three classes, the cards ten: the two around zero favour count as one. */
const neutralNote = (slot: GameNode) => text(slot, '中立含冷淡', { style: 'caption' });

/** The forces that the sect knows, each with a drawer of details and diplomatic operations. */
export class ForcePanelView extends PanelView<PanelContext> {
  private readonly view = this.viewState({ filters: NO_FILTERS });
  private openForce: ForceDefinition | null = null;

  /** The filters keep their values, but the list starts over. */
  override onShownAgain(): void {
    this.applyFilters({});
  }

  protected override subscribe(): void {
    this.watch(...watchForces(this.requestRefresh));
  }

  protected override build(): void {
    const forces = collectKnownForces();
    const types = listFilterOptions('type', forces);
    page(this.node, { gap: 14 }, [
      slot =>
        tabs(slot, types, this.view.filters.type, type => this.applyFilters({ type }), {
          gap: 8,
        }),
      slot => this.buildDropdowns(slot, forces),
      grow(slot => this.buildList(slot, forces)),
      slot => summaryStrip(slot, [summarizeFavors(forces)], { trailing: neutralNote }),
      stewardCard,
    ]);
  }

  /** Closes the drawer. The new `filters` object also sends the list back to its top. */
  private applyFilters(change: Partial<Record<FilterKind, string>>): void {
    this.openForce = null;
    this.view.set({ filters: { ...this.view.filters, ...change } });
  }

  private buildDropdowns(parent: GameNode, forces: readonly ForceDefinition[]): void {
    const fields = DROPDOWNS.map(({ kind, prefix }) => {
      const options = listFilterOptions(kind, forces).map(option => ({
        ...option,
        shortLabel: `${prefix}：${option.label}`,
      }));
      // The nearest merchant changes when the sect moves, and may take the only match for an option with it.
      const chosen = options.find(({ id }) => id === this.view.filters[kind])?.id ?? ALL;
      const choose = (id: string) => this.applyFilters({ [kind]: id });
      if (chosen !== this.view.filters[kind]) choose(chosen);
      const style = { height: 58, isHighlighted: chosen !== ALL };
      return (slot: GameNode) =>
        dropdown(slot, this.node, options, chosen, choose, { ...style, menuWidth: slot.width });
    });
    grid(parent, { columns: 2, gap: 12 }, fields);
  }

  private buildList(parent: GameNode, allForces: readonly ForceDefinition[]): void {
    const { filters } = this.view;
    const forces = allForces.filter(force => matchesFilters(force, filters));
    const open = this.openForce ? forces.indexOf(this.openForce) : -1;
    if (open < 0) this.openForce = null;
    const standings = forces.map(readStanding);
    const { width } = parent;
    const host: DrawerHost = {
      node: this.node,
      showOnMap: point => void this.context.showOnWorldMap(point),
    };
    if (forces.length > 0 && forces.length <= FEW_FORCES) pin(vignette(parent), { bottom: 120 });
    foldingList(parent, {
      count: forces.length,
      gap: 12,
      cardHeight: FORCE_CARD_HEIGHT,
      drawerHeight: index => getDrawerHeight(standings[index], width),
      open: open < 0 ? null : open,
      drawCard: (card, index) =>
        forceCard(card, standings[index], { background: 'card', padding: { left: 28, right: 60 } }),
      drawDrawer: (drawer, index) => forceDrawer(drawer, standings[index], host, 'section'),
      onToggled: index => {
        this.openForce = index === null ? null : forces[index];
      },
      emptyText: '没有符合条件的势力',
      resetOn: [filters],
    });
  }
}
