import type { GameSave } from '../../core/save/GameSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { WorldNpcGroup, WorldNpcGroupMember } from '../groups/WorldNpcGroup';
import type { ForceRosterMember } from './ForceRosterMember';

/** Makes a fighter share the roster member's record, so that injuries and deaths apply to both. */
export function attachForceRosterDiscipleReference<Member extends Partial<WorldNpcGroupMember>>(
  groupMember: Member,
  record: DiscipleRecord,
): Member & { disciple: DiscipleRecord; sourceForceMemberId: string } {
  groupMember.sourceForceMemberId = record.id;
  // Not enumerable, so that the save stores the record only in the roster.
  Object.defineProperty(groupMember, 'disciple', {
    configurable: true,
    enumerable: false,
    writable: true,
    value: record,
  });
  return groupMember as Member & { disciple: DiscipleRecord; sourceForceMemberId: string };
}

/** Finds roster members by record id or, failing that, by a seed that is unique among them. */
class RosterIndex {
  private readonly byId: ReadonlyMap<string, ForceRosterMember>;
  private readonly bySeed = new Map<number, ForceRosterMember | null>();

  constructor(roster: readonly ForceRosterMember[]) {
    this.byId = new Map(roster.map(member => [member.disciple.id, member]));
    for (const member of roster) {
      this.bySeed.set(member.seed, this.bySeed.has(member.seed) ? null : member);
    }
  }

  find(recordId: string | undefined, seed: number): ForceRosterMember | null {
    return this.byId.get(recordId ?? '') ?? this.bySeed.get(seed) ?? null;
  }
}

type SavedGroupMember = Omit<WorldNpcGroupMember, 'disciple'> & { disciple?: DiscipleRecord };

function getWantedRecordId(member: SavedGroupMember, forceId: string): string | undefined {
  const prefix = `force-member:${forceId}:`;
  const ownId = typeof member.id === 'string' && member.id.startsWith(prefix) ? member.id : undefined;
  return member.sourceForceMemberId ?? member.disciple?.id ?? ownId?.slice(prefix.length);
}

function relinkGroup(group: WorldNpcGroup, forceId: string, roster: readonly ForceRosterMember[]): boolean {
  const index = new RosterIndex(roster);
  let changed = false;
  const kept = (group.members as SavedGroupMember[]).filter(member => {
    const match = index.find(getWantedRecordId(member, forceId), member.seed);
    if (!match) return Boolean(member.disciple);
    const isStoredInline = Object.prototype.propertyIsEnumerable.call(member, 'disciple');
    if (isStoredInline || member.sourceForceMemberId !== match.disciple.id) changed = true;
    attachForceRosterDiscipleReference(member, match.disciple);
    return true;
  });
  if (kept.length === group.members.length) return changed;
  group.members = kept as WorldNpcGroupMember[];
  return true;
}

/** Relinks a force's fighters to their records after a load. Returns whether the save should be written. */
export function rehydrateForceRosterGroupReferences(save: GameSave): boolean {
  const { forceRosters, wildNpcGroups } = save.world;
  if (!forceRosters || !wildNpcGroups) return false;
  let changed = false;
  for (const group of Object.values(wildNpcGroups)) {
    if (!group?.sourceForceId || !Array.isArray(group.members)) continue;
    const { sourceForceId } = group;
    if (relinkGroup(group, sourceForceId, forceRosters[sourceForceId] ?? [])) changed = true;
  }
  return changed;
}
