/*
 * Draws the panel where a stored weapon is washed for a new affix. Each build asks WashingService
 * for the weapon and for any rolled affix still waiting, lists the cost against what is held, and
 * passes these values down to the cards. A wash leaves a pending affix, shown beside the current
 * one, and the start button stays blocked until the player adopts or discards it. Changes in
 * instances, inventory, economy or buildings redraw the panel by subscription; choosing a weapon
 * and settling a result ask for a redraw themselves.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import {
  applyWeaponQualityToAmpStats,
  describeWeaponWashAffix,
  type EquipmentInstance,
  WEAPON_QUALITY_NAMES,
} from '../../../catalogs/instances/EquipmentInstanceTypes';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import {
  button,
  card,
  column,
  costColor,
  drawChosenFrame,
  factRow,
  fixed,
  formatNumber,
  gradeColor,
  grid,
  grow,
  LING_SHI_ICON,
  onTap,
  PanelView,
  palette,
  picture,
  row,
  shape,
  text,
  tip,
  wash,
} from '../../../ui';
import { WashingService } from '../../washing/WashingService';
import { WASHING_PLATFORM_ID, type WashCost } from '../../washing/WashRules';
import { XilianPlatformRepository } from '../../washing/XilianPlatformRepository';
import { workshopPage } from '../facility/workshopPieces';
import { platformHeader, productIcon, showcase, startButton, vacantStand } from '../platforms/platformPieces';
import { showRulesPopup, showWeaponPicker, WASHING_UPGRADE } from './washingPopups';

const HELP_RADIUS = 26;
const POOL_ART = 'textures/refining/washing_pool';
const STAND_ART = 'textures/refining/sword_stand_empty';
/**
 * The decision buttons below the pool also take their width from this card, so changing it here
 * moves both.
 */
const AFFIX_CARD = { width: 250, height: 150 };
const SHOWCASE_SIZE = 180;
/** The washed weapon's icon and its distance from the pool's lower edge, as shares of the pool's height. */
const WASHED = { size: 0.55, lift: 0.31 };

/**
 * Gives ore and spirit stones one shape, so the same cell draws them and the same test finds a
 * shortage.
 */
interface Material {
  readonly name: string;
  readonly icon: string;
  readonly held: number;
  readonly needed: number;
}

function listMaterials({ oreId, oreCount, lingShi }: WashCost): Material[] {
  // The ore must exist in the item catalogue, because its name and icon are read without a check.
  const ore = getItemDefinition(oreId)!;
  return [
    { name: ore.name, icon: ore.iconPath, held: InventoryRepository.getQuantity(oreId), needed: oreCount },
    { name: '灵石', icon: LING_SHI_ICON, held: EconomyRepository.getLingShi(), needed: lingShi },
  ];
}

function materialCell(parent: GameNode, { name, icon, held, needed }: Material): void {
  // Having exactly the needed amount is enough, in agreement with the shortage test in build. If
  // the two differed, the colour and the start button would contradict each other.
  const color = costColor(held >= needed);
  row(parent, { name: 'Material', gap: 14 }, [
    slot => picture(slot, icon, { width: 76, height: 76 }),
    grow(slot =>
      column(slot, { height: 0, align: 'start' }, [
        slot => text(slot, name, { style: 'detail' }),
        slot => text(slot, `${formatNumber(held)} / ${formatNumber(needed)}`, { style: 'label', color }),
      ]),
    ),
  ]);
}

/** The weapon's own stats, without its wash affix. */
function buildStats(parent: GameNode, weapon: EquipmentInstance | null): void {
  // Both lookups may come up empty: with no weapon, or no recipe for its template, the stats stay
  // unset and each row prints -- instead.
  const recipe = getWeaponQipuByProductId(weapon?.templateId);
  const amp = weapon && recipe && applyWeaponQualityToAmpStats(recipe.ampStats, weapon.quality);
  // The keys double as row labels, and their order fills the two columns from left to right.
  // Attack speed is stored in hundredths, so 125 prints as 1.25; unlike the other three it isn't
  // adjusted for quality.
  const stats = {
    攻击: amp && `+${amp.attackAmp}%`,
    防御: amp && `+${amp.defenseAmp}%`,
    生命: amp && `+${amp.hpAmp}%`,
    攻速: recipe && (recipe.attackSpeed / 100).toFixed(2),
  };
  card(parent, { background: 'workshopBlock', name: 'WeaponStats', title: '武器属性' }, [
    slot =>
      grid(
        slot,
        { columns: 2, gap: 16, rowGap: 8 },
        Object.entries(stats).map(
          ([name, value]) =>
            slot =>
              factRow(slot, { name, value: value ?? '--' }, true),
        ),
      ),
  ]);
}

function affixCard(parent: GameNode, title: string, value: string, isFresh = false): void {
  const color = isFresh ? palette.jade : palette.ink;
  const style = { ...AFFIX_CARD, name: `Affix_${title}`, padding: 16, gap: 8 };
  const node = card(parent, { ...style, background: 'workshopBlock', align: 'center', justify: 'center' }, [
    slot => text(slot, title, { style: 'detail', color: palette.accent }),
    slot => text(slot, value, { style: 'heading', color }),
  ]);
  // Drawn after the card exists, because the frame takes its measurements from the finished node.
  if (isFresh) shape(node, drawing => drawChosenFrame(drawing, node.width, node.height));
}

/** The weapon over the pool, between its affix and the one that waits for a decision. */
function washingPool(parent: GameNode, weapon: EquipmentInstance | null, pending: string | null): void {
  // Read once from the parent, which must therefore have its size before this runs. At a height of
  // 400 the weapon icon is 220 high and is lifted 124 from the lower edge.
  const { width, height } = parent;
  // describeWeaponWashAffix takes a list, as a weapon may carry several affix IDs, so the single
  // pending one is wrapped.
  const rolled = pending ? describeWeaponWashAffix([pending]) : '尚未洗炼';
  picture(parent, POOL_ART, { width, height, fallback: wash(palette.jade) });
  // The current affix stands on the left and the new one on the right, with the jade frame on the
  // new one while it is pending. Without a weapon the bottom padding is 0, so the arrow is
  // centred.
  row(parent, { name: 'Comparison', padding: { x: 24 } }, [
    slot => affixCard(slot, '当前属性', describeWeaponWashAffix(weapon?.affixIds)),
    grow(slot =>
      column(slot, { justify: 'center', padding: { bottom: weapon ? height * WASHED.lift : 0 } }, [
        slot => text(slot, '→', { style: 'title', height: 48, color: palette.accent }),
        productIcon(weapon?.templateId, height * WASHED.size),
      ]),
    ),
    slot => affixCard(slot, '新洗炼结果', rolled, pending !== null),
  ]);
}

/** The washing platform: a stored weapon gets a new affix, which the player adopts or discards. */
export class XilianPlatformPanelView extends PanelView {
  protected override subscribe(): void {
    // Weapons, materials, spirit stones and the platform's level can each change outside this
    // panel and alter what it shows. Neither WashingService nor XilianPlatformRepository is
    // watched, so a change confined to them needs an explicit requestRefresh.
    const sources = [EquipmentInstanceRepository, InventoryRepository, EconomyRepository, BuildingRepository];
    this.watch(...sources.map(source => source.onChanged(this.requestRefresh)));
  }

  protected override build(): void {
    // May be null when there is no weapon to wash; the cards below accept that and show
    // placeholders.
    const weapon = WashingService.ensureSelectedWeapon();
    const pendingAffixId = WashingService.getPendingAffixId();
    // With no weapon the cost shown is that of the common grade, so the materials card is never
    // blank.
    const materials = listMaterials(XilianPlatformRepository.getCost(weapon?.grade ?? 'common'));
    const facts = [
      `洗炼台  Lv.${BuildingRepository.getLevel(WASHING_PLATFORM_ID)}`,
      `可洗${GRADE_NAMES[XilianPlatformRepository.getGradeCap()]}武器`,
    ];
    // The first reason that applies labels the start button. A pending result comes before missing
    // materials, because it has to be settled before another wash however much is in stock.
    const obstacle =
      (!weapon && '请选择武器') ||
      (pendingAffixId && '请先处理洗炼结果') ||
      (materials.some(({ held, needed }) => held < needed) && '材料不足');
    workshopPage(this.node, [
      slot => platformHeader(slot, this.node, facts, WASHING_UPGRADE, '升级'),
      slot => this.buildWeapon(slot, weapon),
      slot => buildStats(slot, weapon),
      grow(slot => washingPool(slot, weapon, pendingAffixId)),
      slot => this.buildDecision(slot, pendingAffixId !== null),
      slot => this.buildMaterials(slot, materials),
      startButton(obstacle || '开始洗炼', !obstacle, () => this.startWash()),
    ]);
  }

  private buildWeapon(parent: GameNode, weapon: EquipmentInstance | null): void {
    // Tells apart a chosen weapon that is no longer in storage, for instance because it was
    // equipped, from having nothing to wash at all. Used below when weapon is null.
    const absence = WashingService.hasChosen()
      ? ['所选武器已不在库房', '请更换武器；', '若已装备，可先卸下']
      : ['库房中没有可洗炼武器', '武器需卸下后才能洗炼'];
    // The first string becomes the heading and the rest become detail lines, so the absence texts
    // must keep their headline first too.
    const [name, ...details] = weapon
      ? [
          `武器：${getItemDefinition(weapon.templateId)!.name}`,
          `品级：${WEAPON_QUALITY_NAMES[weapon.quality]} · ${GRADE_NAMES[weapon.grade]}`,
          `洗炼：${describeWeaponWashAffix(weapon.affixIds)}`,
        ]
      : absence;
    const color = weapon ? gradeColor(weapon.grade) : palette.ink;
    // When productIcon gives nothing, the showcase falls back to the empty stand. The icon is 160
    // wide in a showcase of 180.
    const icon = productIcon(weapon?.templateId, SHOWCASE_SIZE - 20);
    card(parent, { background: 'workshopBlock', name: 'Weapon', title: '选择洗炼武器' }, [
      slot =>
        row(slot, { gap: 24 }, [
          slot => showcase(slot, SHOWCASE_SIZE, icon ?? vacantStand(STAND_ART, '尚未选择')),
          grow(slot =>
            column(slot, { height: 0, gap: 12, align: 'start' }, [
              slot => text(slot, name, { style: 'label', color }),
              ...details.map(line => (slot: GameNode) => text(slot, line, { style: 'detail' })),
            ]),
          ),
          slot =>
            button(slot, '更换武器', () => showWeaponPicker(this.node, this.requestRefresh), {
              width: 180,
              size: 30,
            }),
        ]),
    ]);
  }

  private buildDecision(parent: GameNode, isPending: boolean): void {
    // The callback tests isPending itself besides disabling the button, so a tap that still
    // arrives gets a tip and never reaches resolvePendingResult without a result to settle.
    const choice = (caption: string, adopt: boolean) =>
      fixed(AFFIX_CARD.width + 48, slot =>
        button(
          slot,
          caption,
          () => (isPending ? this.resolvePendingResult(adopt) : tip(slot, '眼下没有待取舍的洗炼')),
          {
            kind: adopt ? 'primary' : 'plain',
            enabled: isPending,
          },
        ),
      );
    // Keep on the left and adopt on the right, matching the order of the two affix cards in the
    // pool above.
    row(parent, { justify: 'between' }, [choice('保留原属性', false), choice('采用新属性', true)]);
  }

  private buildMaterials(parent: GameNode, materials: readonly Material[]): void {
    card(parent, { background: 'workshopBlock', name: 'Materials', title: '所需材料' }, [
      slot =>
        row(
          slot,
          { gap: 16 },
          materials.map(material => grow(slot => materialCell(slot, material))),
        ),
      slot =>
        row(slot, {}, [
          grow(slot => text(slot, '洗炼概率：+1 60%　·　+2 30%　·　+3 10%', { style: 'caption' })),
          slot => this.buildHelpButton(slot),
        ]),
    ]);
  }

  private buildHelpButton(parent: GameNode): void {
    const { node } = shape(parent, drawing =>
      drawing.circle(0, 0, HELP_RADIUS).fill(palette.paperShade).stroke(palette.gold, 3),
    );
    // The node is given the circle's diameter, 2 × 26 = 52, as its width and height before the
    // question mark and the tap handler are added.
    node.setSize(2 * HELP_RADIUS, 2 * HELP_RADIUS);
    text(node, '?', { style: 'label', color: palette.accent });
    onTap(node, () => showRulesPopup(this.node));
  }

  private startWash(): void {
    // The result's value is read after the success check, since a failed wash has no affix to
    // announce.
    const result = WashingService.washSelected();
    if (!succeededOrToast(result)) return;
    ToastCenter.show(`洗炼完成：${describeWeaponWashAffix([result.value.affixId])}`, true);
  }

  private resolvePendingResult(adopt: boolean): void {
    // True adopts the pending affix and false keeps the old one; the toast that confirms either
    // choice appears on success alone.
    if (succeededOrToast(WashingService.resolvePendingResult(adopt))) {
      ToastCenter.show(adopt ? '已采用新的洗炼属性' : '已保留原洗炼属性', true);
    }
    // Runs after a failure as well, so that the panel shows again what the service now holds.
    // Discarding a result may touch none of the watched sources, and without this call the pending
    // card could stay on screen.
    this.requestRefresh();
  }
}
