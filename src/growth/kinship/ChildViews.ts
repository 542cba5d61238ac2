import { clamp } from '../../base/rounding';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { refreshDiscipleRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { materializeChild, YOUNGEST_MEMBER_AGE } from '../../members/roster/RecruitedMembers';
import type { OffspringChild } from './OffspringChild';

const views = new WeakMap<OffspringChild, DiscipleRecord>();

/** A child as a member record, for the screens. It is not in the roster, and changes to it are not saved. */
export function getChildView(child: OffspringChild): DiscipleRecord {
  let view = views.get(child);
  if (!view) {
    view = Object.assign(materializeChild(child, 0), { status: 'idle', loyalty: null } as const);
    refreshDiscipleRealmCeiling(view);
    views.set(child, view);
  }
  const years = Math.floor((GameTimeService.totalMonths - child.bornAtMonth) / MONTHS_PER_YEAR);
  view.age = clamp(years, 0, YOUNGEST_MEMBER_AGE - 1);
  view.name = child.name;
  view.surname = child.surname;
  return view;
}

/** Call after changing what a view is generated from. */
export function dropChildView(child: OffspringChild): void {
  views.delete(child);
}
