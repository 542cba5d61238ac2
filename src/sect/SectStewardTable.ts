/*
 * Fixed descriptions of the posts a sect steward can hold. Each post id leads to its display texts
 * and to the skill by which candidates are ranked.
 */
import type { DiscipleSkill } from '../members/DiscipleTypes';
import type { SectStewardPost } from './SectSection';

export interface SectStewardDefinition {
  readonly id: SectStewardPost;
  readonly title: string;
  readonly effect: string;
  /** What the sect is without while nobody holds the post. */
  readonly vacancy: string;
  /** Ranks the candidates; without one they stand in roster order. */
  readonly skill: DiscipleSkill | null;
}

/**
 * The effect text of the farmland post spells out the same 10 by hand, so a change here must be
 * repeated there.
 */
export const FARMLAND_STEWARD_BONUS_PERCENT = 10;

/**
 * The compiler checks that these are valid posts but not that the list is complete, so a new post
 * has to be added here by hand.
 */
export const SECT_STEWARD_POST_IDS: readonly SectStewardPost[] = Object.freeze([
  'residence',
  'farmland',
  'shanmen',
  'task_hall',
]);

export const SECT_STEWARD_POSTS: Readonly<Record<SectStewardPost, SectStewardDefinition>> = Object.freeze({
  residence: {
    id: 'residence',
    title: '居所管事',
    effect: '静养恢复速度 +10%',
    vacancy: '静养恢复不再加快',
    skill: 'yaodao',
  },
  farmland: {
    id: 'farmland',
    title: '灵田看守',
    effect: '晶穗收成 +10%，灵植妙法额外加成',
    vacancy: '晶穗收成失去岗位加成',
    skill: 'yaodao',
  },
  shanmen: {
    id: 'shanmen',
    title: '山门管事',
    effect: '每年来投人数 +1',
    vacancy: '每年来投之人少一名',
    skill: 'waiwu',
  },
  task_hall: {
    id: 'task_hall',
    title: '任务堂主',
    effect: '允许开启任务榜自动派遣',
    vacancy: '任务榜无人代为派遣',
    skill: null,
  },
});
