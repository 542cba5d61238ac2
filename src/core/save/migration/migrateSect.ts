import { isNumberFrom, readWhole } from '../../../base/fields';
import { maybe } from '../../../base/shapes';
import { isUsableEdition } from '../../../events/tournament/isUsableEdition';
import { PROFESSIONAL_PEAK_IDS } from '../../../members/peaks';
import { createInitialUnlockedPeaks } from '../../../sect/peaks/PeakUnlockRules';
import { normalizeSectLevel } from '../../../sect/SectLevelConfig';
import { DEFAULT_SECT_POLICY_ID, isSectPolicyId } from '../../../sect/SectPolicyTable';
import {
  createEnabledPeakStewardState,
  createInitialPeakAutoCraftPriorityState,
  createInitialPeakAutoCraftState,
  createInitialSect,
  createInitialSectStewardState,
  DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS,
} from '../../../sect/SectSection';
import { isMap, type MigrationRun, removeChanged, type Stored, setChanged } from './MigrationRun';

const AUTO_CRAFT_PRIORITIES: readonly unknown[] = ['random', 'high_grade', 'low_stock'];
const isBoolean = (value: unknown) => typeof value === 'boolean';

export function migrateSect(run: MigrationRun): void {
  const { save } = run;
  const pursuit = save.setup?.pursuit;
  if (save.sect) {
    save.sect.level = normalizeSectLevel(save.sect.level);
    if (!Array.isArray(save.sect.unlockedPeaks) || save.sect.unlockedPeaks.length === 0) {
      save.sect.unlockedPeaks = createInitialUnlockedPeaks(pursuit);
    }
  } else {
    save.sect = createMissingSect(pursuit);
  }
  const sect = save.sect;
  if (!maybe(isUsableEdition)(sect.kunlunTournament)) removeChanged(run, sect, 'kunlunTournament');
  repairOffices(run, sect);
  repairPeakMasters(run, sect);
  // Older saves had no switch for stewards, so they default to enabled.
  rebuildChoices(run, sect, 'peakStewardAuto', createEnabledPeakStewardState(), isBoolean);
  rebuildChoices(run, sect, 'peakAutoCraft', createInitialPeakAutoCraftState(), isBoolean);
  rebuildChoices(run, sect, 'peakAutoCraftPriority', createInitialPeakAutoCraftPriorityState(), value =>
    AUTO_CRAFT_PRIORITIES.includes(value),
  );
  repairStewardPosts(run, sect);
}

/** As in old saves, the stewards are on and the identity review is still to be set up. */
function createMissingSect(pursuit: string | undefined): Stored {
  const sect: Stored = { ...createInitialSect(pursuit), peakStewardAuto: createEnabledPeakStewardState() };
  delete sect.nextDiscipleIdentityReviewAtMonth;
  delete sect.discipleIdentityAutoMigrationVersion;
  return sect;
}

function repairOffices(run: MigrationRun, sect: Stored): void {
  const review = sect.nextDiscipleIdentityReviewAtMonth;
  if (!Number.isSafeInteger(review) || review < 0) {
    const next = run.month + DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS;
    setChanged(run, sect, 'nextDiscipleIdentityReviewAtMonth', next);
  }
  if (!isSectPolicyId(sect.policyId)) setChanged(run, sect, 'policyId', DEFAULT_SECT_POLICY_ID);

  for (const field of ['policyChangedAtMonth', 'sectMasterChangedAtMonth', 'sectMasterRosterIndex']) {
    if (sect[field] !== null && !isNumberFrom(0, sect[field])) setChanged(run, sect, field, null);
  }
  if (sect.sectMasterRosterIndex !== null)
    sect.sectMasterRosterIndex = Math.floor(sect.sectMasterRosterIndex);

  const boostUntil = sect.cultivationBoostUntilMonth;
  if (boostUntil === undefined) return;
  if (!Number.isFinite(boostUntil) || boostUntil <= 0) removeChanged(run, sect, 'cultivationBoostUntilMonth');
  else if (!Number.isInteger(boostUntil)) {
    setChanged(run, sect, 'cultivationBoostUntilMonth', Math.floor(boostUntil));
  }
}

function repairPeakMasters(run: MigrationRun, sect: Stored): void {
  const stored = sect.peakMasterRosterIndexByPeak;
  if (!isMap(stored)) run.changed = true;
  const masters: Record<string, number | null> = {};
  for (const peak of PROFESSIONAL_PEAK_IDS) {
    const index = stored?.[peak];
    if (index === undefined) continue;
    if (index === null) masters[peak] = null;
    else if (isNumberFrom(0, index)) masters[peak] = Math.floor(index);
    else run.changed = true;
  }
  sect.peakMasterRosterIndexByPeak = masters;
}

function rebuildChoices(
  run: MigrationRun,
  sect: Stored,
  field: string,
  defaults: Record<string, unknown>,
  isValid: (value: unknown) => boolean,
): void {
  const stored = sect[field];
  for (const key of Object.keys(defaults)) {
    if (isValid(stored?.[key])) defaults[key] = stored[key];
    else run.changed = true;
  }
  sect[field] = defaults;
}

function repairStewardPosts(run: MigrationRun, sect: Stored): void {
  const posts: Record<string, number | null> = createInitialSectStewardState();
  for (const post of Object.keys(posts)) {
    const index = sect.stewardPosts?.[post];
    posts[post] = readWhole(index, null);
    if (posts[post] === null && index !== null) run.changed = true;
  }
  sect.stewardPosts = posts;
}
