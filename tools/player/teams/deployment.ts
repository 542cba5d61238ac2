/*
 * Creates, changes and dissolves deployment presets and plans what their members carry. Creating
 * and rebuilding share one editing routine, which works on a draft; the platform is given the
 * result only when the draft is saved. Supply plans for one member and for a whole preset share
 * one random choice of slot and rule, and differ in how it is stored. Apart from creation, the
 * moves start from a preset drawn at play time.
 */
import { pickOne } from '../../../src/base/random';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../../../src/members/DiscipleTypes';
import { PeakUnlockService } from '../../../src/sect/peaks/PeakUnlockService';
import type {
  DeploymentAutonomySettings,
  DeploymentPresetView,
} from '../../../src/training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../../src/training/deployment/DianjiangPlatformRepository';
import { listTeamPlateOptions, PresetDraft } from '../../../src/training/deployment/PresetDraft';
import { recallPresetTeams } from '../../../src/training/deployment/presetActions';
import {
  applyBatchSupplies,
  createBatchSupplyEdit,
  listSharedSupplyProducts,
  SUPPLY_KINDS,
  saveSupplyRule,
} from '../../../src/training/deployment/supplyPlans';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';
import { listSpareMembers } from './spareMembers';

const withPreset =
  (act: (preset: DeploymentPresetView, random: Random) => Outcome): Move['play'] =>
  random =>
    withOneOf(random, Platform.listPresets(), preset => act(preset, random));

/**
 * A null preset starts a new one. For an existing preset one member is toggled and one leader is
 * set, so a rebuild changes it only a little.
 */
function edit(preset: DeploymentPresetView | null, random: Random): Outcome {
  const draft = new PresetDraft(preset);
  // Draws from a copy, so that toggling can't change the list while it is in use.
  withOneOf(random, [...draft.memberIds], id => draft.toggleMember(id));
  const spare = listSpareMembers(random);
  // Compares by identity, so both lists must hold the same record objects. The result isn't
  // renewed between the taps.
  const candidates = draft.candidates.filter(member => spare.includes(member));
  // A new preset gets three taps, an existing one a single tap. The same candidate can be drawn
  // twice, so three taps may reach fewer than three members.
  for (let taps = 0; taps < (preset ? 1 : 3); taps++) {
    withOneOf(random, candidates, ({ id }) => draft.setLeader(id));
  }
  // Any earlier plate is replaced by the drawn one.
  draft.plateId = withOneOf(random, listTeamPlateOptions(), ({ plate }) => plate.productId);
  return draft.save().ok;
}

/** A slot, and what these members are to carry in it: a product, nothing, or whatever the sect's rules say. */
function chooseSupply(memberIds: string[], random: Random) {
  const kind = pickOne(random, SUPPLY_KINDS)!;
  // Only products shared by all the given members are considered, so that one rule can suit the
  // whole group.
  const product = pickOne(random, listSharedSupplyProducts(kind, Platform.getMembers({ memberIds })));
  const productId = random() < 0.2 ? null : (product?.id ?? null);
  // A null rule differs from a rule with a null product: the first leaves the slot to the sect's
  // rules, the second keeps it empty. If a product is found, the odds are 30% for no rule, 14% for
  // an empty slot (0.7 × 0.2) and 56% for the product. A substitute is allowed only where there is
  // a product to replace.
  const rule = random() < 0.3 ? null : { productId, allowSubstitute: productId !== null && random() < 0.7 };
  // Slots count from 0, so rounding down gives 0 up to the slot count less one.
  return { kind, slot: Math.floor(random() * MEMBER_LOADOUT_SLOT_COUNT), rule };
}

export const DEPLOYMENT_MOVES: readonly Move[] = [
  {
    name: 'create a preset',
    timesPerYear: 0.2,
    play: random => (PeakUnlockService.isUnlocked('wu') ? edit(null, random) : null),
  },
  { name: 'rebuild a preset', timesPerYear: 0.3, play: withPreset(edit) },
  { name: 'dissolve a preset', timesPerYear: 0.08, play: withPreset(({ id }) => Platform.removePreset(id)) },
  {
    name: "switch a preset's duty",
    timesPerYear: 1,
    play: withPreset(({ id, autonomy }, random) => {
      // Flips one setting and copies the rest, so the preset's own object isn't modified.
      const key = pickOne(random, Object.keys(autonomy)) as keyof DeploymentAutonomySettings;
      return Platform.setAutonomy(id, { ...autonomy, [key]: !autonomy[key] });
    }),
  },
  {
    name: "plan a member's supplies",
    timesPerYear: 0.7,
    play: withPreset(({ id, memberIds }, random) => {
      const memberId = pickOne(random, memberIds)!;
      const { kind, slot, rule } = chooseSupply([memberId], random);
      return saveSupplyRule(id, memberId, kind, slot, rule).ok;
    }),
  },
  {
    name: "plan a preset's supplies",
    timesPerYear: 0.4,
    play: withPreset(({ id, memberIds }, random) => {
      const batch = createBatchSupplyEdit(id, memberIds);
      const { kind, slot, rule } = chooseSupply(memberIds, random);
      // Replaces one slot in the batch; the others are applied as createBatchSupplyEdit filled
      // them in.
      batch.slots[kind][slot] = rule;
      return applyBatchSupplies(batch).ok;
    }),
  },
  {
    name: "recall a preset's teams",
    timesPerYear: 0.2,
    play: withPreset(({ id }) => (Platform.hasActiveDeployment(id) ? recallPresetTeams(id).ok : null)),
  },
];
