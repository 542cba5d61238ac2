/*
 * Decides which forces are listed, in what order, and which filter options they fall under. The
 * panel takes its list from collectKnownForces, derives options and the favour summary from it,
 * and narrows it with matchesFilters. Each filter pairs its options with a classifier, and both
 * must use the same ids, since matching compares plain strings. Favour and defeat are read again
 * on each call, so results follow the current state.
 */
import { getDistance } from '../../../base/MapPoint';
import { getCurrentSave } from '../../../core/save/currentSave';
import { StartSetupData } from '../../../core/save/StartSetupData';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { getSectLevelDefinition } from '../../../sect/SectLevelConfig';
import type { DropdownOption } from '../../../ui';
import {
  FORCE_ALIGNMENT_NAMES,
  FORCE_TYPE_NAMES,
  type ForceDefinition,
  LANDMASS_CELL_COUNTS,
  listForces,
} from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import { getPlayerHeadquartersMapPoint } from '../../../world/WorldState';
import { FORCE_RELATION_TIERS, relationTierFor } from '../../ForceRelation';
import { ForceRelationService } from '../../ForceRelationService';

export type FilterKind = 'type' | 'alignment' | 'relation' | 'landmass' | 'level';

/** The id of the chosen option of each filter. */
export type ForceFilters = Readonly<Record<FilterKind, string>>;

interface Filter {
  listOptions(forces: readonly ForceDefinition[]): DropdownOption<string>[];
  /** The id of the option that the force falls under. */
  classify(force: ForceDefinition): string;
}

/**
 * Reserved: a filter with this value is skipped in matching, so it must not be the id of a real
 * option.
 */
export const ALL = 'all';
const DEFEATED = 'defeated';
/** Favour within this distance of 0 counts as neutral in the summary. */
const NEUTRAL_RANGE = 20;

export const NO_FILTERS: ForceFilters = {
  type: ALL,
  alignment: ALL,
  relation: ALL,
  landmass: ALL,
  level: ALL,
};

/**
 * The options keep the order of the record's entries.
 */
const toOptions = (names: Readonly<Record<string, string>>) =>
  Object.entries(names).map(([id, label]) => ({ id, label }));

const isDefeated = ({ id }: ForceDefinition) => ForceSettlementService.isDefeated(id);

const FILTERS: Readonly<Record<FilterKind, Filter>> = {
  type: { listOptions: () => toOptions(FORCE_TYPE_NAMES), classify: ({ type }) => type },
  alignment: {
    listOptions: () => toOptions({ ...FORCE_ALIGNMENT_NAMES, [DEFEATED]: '覆灭' }),
    // Defeat replaces the alignment: a defeated righteous force is found under 'defeated' and no
    // longer under 'righteous'.
    classify: force => (isDefeated(force) ? DEFEATED : force.alignment),
  },
  relation: {
    listOptions: () => FORCE_RELATION_TIERS.map(({ key, name }) => ({ id: key, label: name })),
    classify: ({ id }) => relationTierFor(ForceRelationService.getPlayerFavor(id)).key,
  },
  landmass: {
    // Offers only landmasses on which one of the given forces lies, in the order of the cell count
    // table.
    listOptions: forces =>
      Object.keys(LANDMASS_CELL_COUNTS)
        .filter(name => forces.some(({ landmass }) => landmass === name))
        .map(name => ({ id: name, label: name })),
    classify: ({ landmass }) => landmass,
  },
  level: {
    // The levels run from 1 to the highest one present, without gaps: forces of levels 2 and 4
    // give four options, though 1 and 3 match nothing. The leading 1 keeps one option when the
    // list is empty.
    listOptions: forces =>
      Array.from({ length: Math.max(1, ...forces.map(({ level }) => level)) }, (_, index) => ({
        id: String(index + 1),
        label: getSectLevelDefinition(index + 1).title,
      })),
    // Option ids are strings, so the number is converted to compare equal.
    classify: ({ level }) => String(level),
  },
};

export function listFilterOptions(
  kind: FilterKind,
  forces: readonly ForceDefinition[],
): DropdownOption<string>[] {
  return [{ id: ALL, label: '全部' }, ...FILTERS[kind].listOptions(forces)];
}

/** Defeated forces are listed only when they are asked for. */
export function matchesFilters(force: ForceDefinition, filters: ForceFilters): boolean {
  // Needed only for ALL. Any other alignment choice already leaves defeated forces out, because
  // classify answers DEFEATED for them.
  if (filters.alignment === ALL && isDefeated(force)) return false;
  const kinds = Object.keys(FILTERS) as FilterKind[];
  // A force must pass every filter that is set, not just one.
  return kinds.every(kind => filters[kind] === ALL || filters[kind] === FILTERS[kind].classify(force));
}

/** Forces without a territory come last, in the given order. */
function sortForcesByDistance(forces: ForceDefinition[]): ForceDefinition[] {
  // Without a headquarters on the map, distances are taken from the start position of the setup
  // data.
  const home = getPlayerHeadquartersMapPoint(getCurrentSave()?.world) ?? StartSetupData.playerStartCenter;
  const getDistanceFromHome = ({ id }: ForceDefinition) => {
    const center = ForceTerritoryService.getForceTerritoryCenter(id);
    // MAX_VALUE and not Infinity: two such forces then differ by 0 and keep their order, whereas
    // Infinity minus Infinity would be NaN.
    return home && center ? getDistance(center, home) : Number.MAX_VALUE;
  };
  // Sorts the array in place, so callers must pass one of their own; both callers here pass a
  // fresh array.
  return forces.sort((a, b) => getDistanceFromHome(a) - getDistanceFromHome(b));
}

/** The known forces, nearest first. The nearest merchant is always listed, so that a new sect has a market. */
export function collectKnownForces(): ForceDefinition[] {
  const [merchant] = sortForcesByDistance(listForces().filter(({ type }) => type === 'merchant'));
  // The set keeps the merchant from appearing twice when it is already known, and the second sort
  // puts it in its place by distance.
  return sortForcesByDistance([...new Set([...ForceKnowledgeService.listKnownForces(), merchant])]);
}

/**
 * Both limits are exclusive, so 20 and -20 are neutral: favours of 35, 20, -5 and -21 give 1, 2
 * and 1. It counts the list as given, and the panel passes the unfiltered one.
 */
export function summarizeFavors(forces: readonly ForceDefinition[]): string {
  const favors = forces.map(({ id }) => ForceRelationService.getPlayerFavor(id));
  const kind = favors.filter(favor => favor > NEUTRAL_RANGE).length;
  const hostile = favors.filter(favor => favor < -NEUTRAL_RANGE).length;
  return `亲善及以上 ${kind} · 中立 ${favors.length - kind - hostile} · 敌视及以下 ${hostile}`;
}
