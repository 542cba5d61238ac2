/*
 * Turns a member's record into the short Chinese texts that the member screens show: status,
 * title, stipend or cause of death, speed and best skill. The functions keep no state and change
 * nothing; they ask the services for current values at each call. Where several texts could apply,
 * the order of the checks decides which one wins.
 */
import { formatNumber } from '../base/formatNumber';
import { CultivationService } from '../growth/cultivation/CultivationService';
import { DiscipleTrainingService } from '../growth/journeys/DiscipleTrainingService';
import { SectOffspringService } from '../growth/kinship/SectOffspringService';
import { CultivationRationService } from '../growth/stipend/CultivationRationService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import {
  DISCIPLE_IDENTITY_NAMES,
  DISCIPLE_SKILL_NAMES,
  DISCIPLE_STATUS_NAMES,
  SECT_PEAK_NAMES,
} from '../members/DiscipleTypes';
import { isFallen } from '../members/membership';
import {
  getEffectiveDiscipleSkill,
  getPrimaryEffectiveDiscipleSkill,
} from '../members/stats/DiscipleEffectiveStats';

const UNKNOWN_REASON = '不明原因';
const MAX_REASON_LENGTH = 12;

/**
 * A journey hides both pregnancy and the stored status, and pregnancy hides the status.
 */
export function formatMemberStatus(member: DiscipleRecord): string {
  const journey = DiscipleTrainingService.getJourney(member.id);
  if (journey) return `历练中 · ${journey.currentActivity}`;
  return SectOffspringService.isPregnant(member.id) ? '怀孕中' : DISCIPLE_STATUS_NAMES[member.status];
}

/** The office or rank with the peak: "丹峰·内门弟子". The sect's two highest offices have no peak. */
export function formatMemberIdentity({ identity, position, peak }: DiscipleRecord): string {
  // A blank position counts as none and falls back to the identity's name. Spaces around the dot
  // go, so "器峰 · 长老" becomes "器峰·长老".
  const title = (position?.trim() || DISCIPLE_IDENTITY_NAMES[identity]).replace(/\s*·\s*/g, '·');
  if (identity === 'supreme_elder') return DISCIPLE_IDENTITY_NAMES.supreme_elder;
  if (identity === 'sect_master' || title === DISCIPLE_IDENTITY_NAMES.sect_master) {
    return DISCIPLE_IDENTITY_NAMES.sect_master;
  }
  // A dot means that the title already names a peak, so none is put in front.
  return title.includes('·') ? title : `${SECT_PEAK_NAMES[peak]}·${title}`;
}

/**
 * Strips the fixed frame around the cause: "执行「清剿 黑风寨」时陨落" becomes "清剿黑风寨陨落". Whitespace goes
 * first, because the later patterns are tied to the start and the end. If nothing is left, the
 * unknown reason stands in.
 */
export function compactFallenReason(reason: string | null): string {
  const compact = (reason ?? '')
    .replace(/\s/g, '')
    .replace(/^执行[「『]?/, '')
    .replace(/[」』]时陨落$/, '陨落');
  // Spreading splits by code point, so a rare character is never cut in half. The ellipsis counts
  // towards the limit: eleven characters stay before it.
  const characters = [...(compact || UNKNOWN_REASON)];
  if (characters.length > MAX_REASON_LENGTH) characters.splice(MAX_REASON_LENGTH - 1, Infinity, '…');
  return characters.join('');
}

/**
 * A child is checked first and gets neither a stipend nor a cause of death here.
 */
export function formatHeaderStipendOrFallenReason(member: DiscipleRecord): string {
  if (SectOffspringService.isChild(member.id)) return '供养：由父母照料';
  if (isFallen(member)) return `陨落：${compactFallenReason(member.fallenReason)}`;
  const { promised, ceilingReduced } = CultivationRationService.getMonthlyStipend(member);
  return `月俸：${formatNumber(promised)} 灵石${ceilingReduced ? '（已达境界上限）' : ''}`;
}

export function formatSpeedValue(member: DiscipleRecord): string {
  if (SectOffspringService.isChild(member.id)) return '尚未启蒙';
  return `${Math.round(CultivationService.computeSpeedPercent(member))}%`;
}

export function getStrongestSkillSummary(member: DiscipleRecord): { name: string; value: number } {
  const skill = getPrimaryEffectiveDiscipleSkill(member);
  return { name: DISCIPLE_SKILL_NAMES[skill], value: getEffectiveDiscipleSkill(member, skill) };
}
