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

  /** The tournament keeps the reminder on for as long as it lasts. */
  static hasReminder(): boolean {
    return affairSection.state.entries.some(
      ({ status, sourceType }) => status === 'pending' || sourceType === 'kunlun_tournament',
    );
  }

  /** An existing entry keeps its id and its place. Returns whether anything changed. */
  static upsertSource(sourceType: AffairSourceType, open: OpenAffair): boolean {
    const { entries } = affairSection.state;
    // A realm's notice is dated before its opening, which may be before the first month.
    const fields = omitUndefined({ ...open, createdAtMonth: Math.max(0, open.createdAtMonth) });
    const index = entries.findIndex(
      each => each.sourceType === sourceType && each.sourceId === open.sourceId,
    );
    if (index < 0) entries.push({ id: takeId(), sourceType, ...fields });
    else if (MIRRORED_FIELDS.every(field => entries[index][field] === fields[field])) return false;
    else entries[index] = { id: entries[index].id, sourceType, ...fields };
    affairSection.commit();
    return true;
  }

  /** Returns whether any entry was removed. */
  static removeSourcesExcept(sourceType: AffairSourceType, keptIds: ReadonlySet<string>): boolean {
    const { state } = affairSection;
    const kept = state.entries.filter(each => each.sourceType !== sourceType || keptIds.has(each.sourceId));
    if (kept.length === state.entries.length) return false;
    state.entries = kept;
    affairSection.commit();
    return true;
  }
}
