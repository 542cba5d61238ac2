/*
 * Builds the page that manages one standing formation: its effect at the present wear, its
 * durability, its costs and the buttons that act on it. The record is looked up by id at each
 * build, and the buttons pass that id to the formation service and the outcome to `report`. No
 * button changes the record directly.
 */
import { InventoryRepository } from '../../../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../../../catalogs/items/ItemCatalog';
import {
  type Build,
  buttonRow,
  card,
  divider,
  formatCost,
  formatNumber,
  grow,
  type Item,
  progressBar,
  sectionHeading,
} from '../../../../ui';
import type { FixedFormationRecord } from '../../../formations/FixedFormationRecord';
import { getRepairMaterials } from '../../../formations/FixedFormationRules';
import { WorldFixedFormationService as Formations } from '../../../formations/WorldFixedFormationService';
import { backButton, centredLines, goodOrBad, line, report } from '../territoryPieces';
import { type ConstructionScreen, dismantleButton } from './ConstructionScreen';
import {
  describeEffect,
  findDiagram,
  formationIcon,
  formationTitle,
  getFormationStatus,
  getStrength,
  isDamaged,
} from './formationPieces';

/**
 * Lists what is held against what is needed for each material. The line has one colour for all of
 * them, so a single shortage marks the whole of it: needing 4 and 2 while holding 4 and 1 counts
 * as not enough. An item without a definition is shown by its id.
 */
function repairCost(formation: FixedFormationRecord): Build {
  const materials = getRepairMaterials(formation).map(({ itemId, count }) => ({
    name: getItemDefinition(itemId)?.name ?? itemId,
    held: InventoryRepository.getQuantity(itemId),
    count,
  }));
  const prices = materials.map(({ name, held, count }) => `${name} ${formatCost(held, count)}`);
  const isEnough = materials.every(({ held, count }) => held >= count);
  return centredLines(`修复消耗：${prices.join(' · ')}`, 'detail', goodOrBad(isEnough));
}

/** Switches, repairs and dismantles one standing formation. Null when it no longer exists. */
export function formationPage(screen: ConstructionScreen, id: string): Item[] | null {
  // The formation can vanish while its page is open, for instance by being dismantled from here,
  // so both lookups are checked before any field is used.
  const formation = Formations.get(id);
  const diagram = findDiagram(formation?.arrayPlateTemplateId);
  if (!formation || !diagram) return null;
  // One fraction drives both the effect text and the bar. At 45 of 60 durability it is 0.75, so
  // the bar and the scaled effect agree.
  const strength = getStrength(formation);
  const wearColor = goodOrBad(!isDamaged(formation));
  const fee = formatNumber(diagram.activateSpiritStones);
  const upkeep = formatNumber(diagram.monthlyUpkeepSpiritStones);
  return [
    slot => sectionHeading(slot, '管理固定阵法'),
    grow(slot =>
      card(slot, { align: 'center', justify: 'center', padding: 50, gap: 30 }, [
        formationIcon(diagram, 360),
        formationTitle(diagram, getFormationStatus(formation)),
        line(describeEffect(diagram, strength)),
        divider(),
        line(`耐久 ${formation.currentDurability}/${formation.maxDurability}`, 'label', wearColor),
        slot => progressBar(slot, strength, { color: wearColor }),
        line(`首次启阵 ${fee} 灵石 · 每月维护 ${upkeep} 灵石`, 'detail'),
        isDamaged(formation) && repairCost(formation),
        divider(),
        slot =>
          buttonRow(slot, [
            formation.active
              ? { label: '停止阵法', run: () => report(Formations.deactivate(id), '停阵成功') }
              : { label: '启动阵法', run: () => report(Formations.activate(id), '启阵成功') },
            {
              label: '修复阵法',
              enabled: isDamaged(formation),
              // The button depends on damage alone. Whether the materials suffice is settled by
              // the repair call, whose result is reported.
              run: () => report(Formations.repair(id), '修复成功'),
            },
          ]),
      ]),
    ),
    slot =>
      buttonRow(slot, [
        backButton('返回', () => screen.go({ kind: 'formations' })),
        dismantleButton(screen, '拆除阵法', () =>
          report(Formations.dismantle(id), '固定阵法已拆除，返还一半材料'),
        ),
      ]),
  ];
}
