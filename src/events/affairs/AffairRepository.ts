import { compareIds } from '../../base/collation';
import { omitUndefined } from '../../base/fields';
import { type AffairEntry, type AffairSourceType, affairSection } from './AffairSection';
import type { OpenAffair } from './AffairSource';

const MIRRORED_FIELDS = [
  'category',
  'priority',
  'status',
  'createdAtMonth',
  'expiresAtMonth',
  'taskId',
] as const;

function takeId(): string {
  const { state } = affairSection;
  const id = `affair_${(state.sequence++).toString(36)}`;
  return state.entries.some(entry => entry.id === id) ? takeId() : id;
}

/** Returns whether any entry was removed. */
function removeWhere(isRemoved: (entry: AffairEntry) => boolean): boolean {
  const { state } = affairSection;
  const kept = state.entries.filter(entry => !isRemoved(entry));
  if (kept.length === state.entries.length) return false;
  state.entries = kept;
  affairSection.commit();
  return true;
}

/** Stores one entry for each open matter. `AffairService` decides which there are. */
export class AffairRepository {
  static onChanged(listener: () => void): () => void {
    return affairSection.onChanged(listener);
  }

  /** Urgent entries first, then the oldest. */
  static list(): AffairEntry[] {
    const rank = ({ priority }: AffairEntry) => (priority === 'urgent' ? 0 : 1);
    return [...affairSection.state.entries].sort(
      (a, b) => rank(a) - rank(b) || a.createdAtMonth - b.createdAtMonth || compareIds(a.id, b.id),
    );
  }

  /** The number of affairs that wait for a decision. */
  static countPending(): number {
    return affairSection.state.entries.filter(({ status }) => status === 'pending').length;
  }

  /** The tournament keeps the reminder on for as long as it lasts. */
  static hasReminder(): boolean {
    return affairSection.state.entries.some(
      ({ status, sourceType }) => status === 'pending' || sourceType === 'kunlun_tournament',
    );
  }

  static getBySource(sourceType: AffairSourceType, sourceId: string): AffairEntry | null {
    return (
      affairSection.state.entries.find(
        entry => entry.sourceType === sourceType && entry.sourceId === sourceId,
      ) ?? null
    );
  }

  /** An existing entry keeps its id and its place. Returns whether anything changed. */
  static upsertSource(sourceType: AffairSourceType, open: OpenAffair): boolean {
    const { entries } = affairSection.state;
    // A realm's notice is dated before its opening, which may be before the first month.
    const fields = omitUndefined({ ...open, createdAtMonth: Math.max(0, open.createdAtMonth) });
    const existing = AffairRepository.getBySource(sourceType, open.sourceId);
    if (!existing) entries.push({ id: takeId(), sourceType, ...fields });
    else if (MIRRORED_FIELDS.every(field => existing[field] === fields[field])) return false;
    else entries[entries.indexOf(existing)] = { id: existing.id, sourceType, ...fields };
    affairSection.commit();
    return true;
  }

  static removeBySource(sourceType: AffairSourceType, sourceId: string): boolean {
    return removeWhere(entry => entry.sourceType === sourceType && entry.sourceId === sourceId);
  }

  static removeSourcesExcept(sourceType: AffairSourceType, keptIds: ReadonlySet<string>): boolean {
    return removeWhere(entry => entry.sourceType === sourceType && !keptIds.has(entry.sourceId));
  }
}
