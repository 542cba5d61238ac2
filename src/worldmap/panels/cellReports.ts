/*
 * Turns the state of a world map cell into the texts, colours and actions of its popup. How much
 * it tells depends on what the player knows: a fixed report for unknown land, one without
 * resources for scouted land, and a full one for revealed land. The full report starts from the
 * facts of the land, and the first case that applies, in the order beasts, own land, a force's
 * land and a local controller, replaces parts of it by spreading over them. The caller chooses the
 * report that suits the cell's visibility. A report isn't updated when the game changes, so it has
 * to be built again.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { findWarAtCell } from '../../diplomacy/wars/warRecords';
import type { Color } from '../../engine';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { BeastTideGroup } from '../../events/beast_tides/WorldBeastTideState';
import { checkConquest } from '../../expansion/conquest/checkConquest';
import { listDefenders } from '../../expansion/conquest/listDefenders';
import { assessFighters, formatPower } from '../../expansion/screens/dispatch/fighters';
import { getRealmName } from '../../members/DiscipleTypes';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import { palette } from '../../ui';
import { isOwnCell } from '../../world/cells/cellLookup';
import { isUnincorporatedLandOwner, type WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldLocalController } from '../../world/controllers/WorldLocalController';
import { WORLD_LOCAL_CONTROLLER_KIND_NAMES } from '../../world/controllers/WorldLocalControllerRules';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { CellDetailedResourcePreview } from '../../world/resources/CellResourceRules';
import type { DangerLevel } from '../../world/terrain/DangerLevel';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import {
  type CellAction,
  listBeastActions,
  listControlledLandActions,
  listForceLandActions,
  listOwnLandActions,
  listScoutedLandActions,
} from './cellActions';

/** What the cell popup says about a cell. */
export interface CellReport {
  readonly landmass: string;
  readonly title: string;
  /**
   * Who holds the land, or the herd standing on it, which takes the owner's place.
   */
  readonly owner: string;
  readonly terrain: string;
  /** Null until the cell has been explored. */
  readonly resources: CellDetailedResourcePreview | null;
  /** The line above the buttons: usually the danger, and the strength of a local controller. */
  readonly summary: { readonly headline: string; readonly color: Color; readonly detail?: string };
  /** Empty for land that yields none. */
  readonly rareMaterialHint: string;
  /** Where to declare the war without which the sect can't attack the owner, or who attacks unowned land. */
  readonly warHint?: string;
  /**
   * Empty if nothing can be done, as on land whose local controller is gone.
   */
  readonly actions: readonly CellAction[];
}

/**
 * The type asks for an entry per danger level, so adding a level without a colour fails to
 * compile.
 */
const DANGER_COLORS: Readonly<Record<DangerLevel, Color>> = {
  低: palette.jade,
  偏低: 0x6f7f3c,
  中: 0xa87a26,
  高: palette.ember,
  极高: palette.cinnabar,
  绝危: 0x8e2346,
  凶地: 0x6c2f7c,
  禁区: 0x3a2452,
};

/**
 * One constant serves all unknown cells. It takes nothing from the cell, so it can't give away any
 * of its facts.
 */
export const UNKNOWN_CELL: CellReport = {
  landmass: '黑雾未散',
  title: '未知区域',
  owner: '掌控者 未知',
  terrain: '地势 未知',
  resources: null,
  summary: { headline: '危险 未知', color: palette.inkSoft },
  rareMaterialHint: '',
  actions: [],
};

/** The group of the beast tide that stands in a cell. Of several, one that is marching. */
export function findBeastsAt({ id }: WorldCell): BeastTideGroup | null {
  const groups = WorldBeastTideService.listVisibleGroups().filter(group => group.currentCellId === id);
  // An engaged herd can't be intercepted. Taking simply the first group could hide a marching one
  // behind it.
  return groups.find(({ status }) => status === 'marching') ?? groups[0] ?? null;
}

/** What can be seen from a neighbouring cell. */
function reportLand(cells: WorldMapCellData, cell: WorldCell) {
  // The danger decides the headline, its colour and the hint of rare materials. Title, resources
  // and actions are left out here, and callers have to add them to complete a report.
  const { danger } = cells.getResourcePreview(cell);
  const isOwn = isOwnCell(cell);
  return {
    landmass: cells.getLandmassName(cell),
    owner: `归属：${cells.getOwnerDisplayName(cell.owner)}`,
    terrain: `地势 ${cells.getTerrainDisplayName(cell)}`,
    summary: { headline: `危险 ${danger}`, color: DANGER_COLORS[danger] },
    rareMaterialHint: cell.isWater ? '' : ResourceProductionService.getRareMaterialRewardHint(danger, isOwn),
  };
}

function reportBeasts(beasts: BeastTideGroup): Pick<CellReport, 'owner' | 'summary' | 'actions'> {
  // The minions don't include the leader, hence the added one: two minions are shown as 共3只. Realm
  // is the leader's alone.
  const { speciesName, minionIds, leaderRealm, combatPower } = beasts;
  const detail = `${speciesName}王 · ${getRealmName(leaderRealm)} · 战力 ${formatPower(combatPower)}`;
  return {
    owner: `兽潮 ${speciesName}群 · 共${minionIds.length + 1}只`,
    summary: { headline: '兽潮威胁', color: palette.cinnabar, detail },
    actions: listBeastActions(beasts),
  };
}

function describeStrength(cell: WorldCell, { members }: WorldLocalController): string {
  const { count, power, topRealm } = assessFighters(listDefenders(cell));
  // Members who aren't among the defenders count as hurt: of 5 members with 3 able to fight, the
  // line ends in 伤2. At 0 that part is left out. The controller passed in must be the one of this
  // cell, since the defenders are looked up by cell.
  const hurt = members.length - count;
  return `战力 ${formatPower(power)} · 最高 ${topRealm}${hurt > 0 ? ` · 伤${hurt}` : ''}`;
}

function summarizeHeadquarters(): CellReport['summary'] {
  const presets = DianjiangPlatformRepository.listPresets();
  // The two counts overlap, as a team can be autonomous and deployed at once. With three presets,
  // two of them autonomous and one of those two deployed, the line reads 2 and 1.
  const autonomous = presets.filter(({ autonomy }) => autonomy.enabled).length;
  const active = presets.filter(({ id }) => DianjiangPlatformRepository.hasActiveDeployment(id)).length;
  const detail = `自主编队 ${autonomous} 支 · 行动中 ${active} 支`;
  return { headline: '宗门总驻地', color: palette.accent, detail };
}

/** An envoy may come too late. */
function describeSiege({ id }: WorldCell): string | undefined {
  // Without a war at the cell the lookup gets undefined and is relied on to find no force, which
  // leaves the report without a hint.
  const attacker = getForceDefinition(findWarAtCell(id)?.attackerForceId);
  return attacker ? `${attacker.name}已出兵攻打，此地可能很快易主` : undefined;
}

export function reportScoutedCell(cells: WorldMapCellData, cell: WorldCell): CellReport {
  const land = reportLand(cells, cell);
  // Replaces the owner's line only for unincorporated land; the land of a force or of the sect is
  // named as usual. No controller is looked up, so none is created by a mere look.
  const owner = isUnincorporatedLandOwner(cell.owner) ? '掌控者 尚未查明' : land.owner;
  return { ...land, title: '已侦明区域', owner, resources: null, actions: listScoutedLandActions() };
}

function describeWayToWar({ id, name }: ForceDefinition): string {
  // With 7 months left the text counts them down; at 0 it tells where to declare the war.
  const months = ForceDiplomacyService.getMonthsUntilWar(id);
  return months > 0 ? `停战期还剩${months}个月，期间不能宣战` : `攻占前，须在“势力”中向${name}宣战`;
}

/** Creates and stores the local controller of unowned land that has none yet. */
export function reportRevealedCell(cells: WorldMapCellData, cell: WorldCell): CellReport {
  const report: CellReport = {
    ...reportLand(cells, cell),
    title: cells.getDisplayName(cell),
    resources: cells.getDetailedResourcePreview(cell),
    actions: [],
  };
  const beasts = findBeastsAt(cell);
  // Comes first, so a herd at the headquarters hides the sect's own actions. It also returns
  // before a controller could be created.
  if (beasts) return { ...report, ...reportBeasts(beasts) };
  if (isOwnCell(cell)) {
    const isSeat = cell.id === getPlayerHeadquartersCellId(getCurrentSave()?.world);
    // At the seat, the overview of the teams takes the place of the danger.
    const summary = isSeat ? summarizeHeadquarters() : report.summary;
    return { ...report, summary, actions: listOwnLandActions(cell) };
  }
  // An owner that is no force, such as none, finds no definition and falls through to the local
  // controller.
  const force = getForceDefinition(cell.owner);
  if (force) {
    // Relies on `checkConquest` naming a lack of reach ahead of the missing war. Land out of reach
    // thus gets no hint, as declaring war alone wouldn't open it to an attack.
    const lacksOnlyWar = checkConquest({ cells, cell, isRevealed: true })?.code === 'notAtWar';
    const warHint = lacksOnlyWar ? describeWayToWar(force) : undefined;
    return { ...report, warHint, actions: listForceLandActions(cells, cell) };
  }
  // Writes to the save if the land has no controller yet, so it must stay below the returns for
  // beasts, own land and forces.
  const controller = WorldNpcGenerator.getOrCreateLocalController(cells, cell);
  // Null for instance after the controller's defeat: the bare land remains, with no actions.
  if (!controller) return report;
  const { name, kind, members } = controller;
  return {
    ...report,
    owner: `掌控 ${name} · ${WORLD_LOCAL_CONTROLLER_KIND_NAMES[kind]}${members.length}人`,
    summary: { ...report.summary, detail: describeStrength(cell, controller) },
    warHint: describeSiege(cell),
    actions: listControlledLandActions(cells, cell),
  };
}
