/*
 * Writes the spoken lines for the dialogue steps of the opening guide. Names and peaks are taken
 * from the save and the roster at each call, with general words wherever one is missing, and the
 * wording depends on whether the chosen pursuit has all five peaks or one.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { getSectName, START_PURSUIT_NAMES } from '../../core/save/StartSetupData';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  DISCIPLE_SKILL_LIST,
  DISCIPLE_SKILL_NAMES,
  getRealmName,
  SECT_PEAK_NAMES,
} from '../../members/DiscipleTypes';
import type { GuideDialogueLine, GuideSpeaker } from './GuideDialogueLine';
import type { OpeningGuideStep } from './OpeningGuideSection';

/**
 * Fixes the speaker first and takes the text later, so that a scene reads as a list of lines.
 */
const voice =
  (speaker: GuideSpeaker, speakerName: string) =>
  (text: string): GuideDialogueLine => ({ speaker, speakerName, text });

/** By the member's own skills, without bonuses. A tie goes to the earlier skill. */
function getStrongestSkillName({ skills }: DiscipleRecord): string {
  // The strict comparison keeps the earlier skill: 30, 45, 45 gives the second. Without a starting
  // value, `reduce` needs a list that isn't empty.
  const strongest = DISCIPLE_SKILL_LIST.reduce((best, skill) =>
    skills[skill] > skills[best] ? skill : best,
  );
  return DISCIPLE_SKILL_NAMES[strongest];
}

/** The lines of a step of the opening guide; none unless the step is a dialogue. */
export function writeGuideDialogue(
  step: OpeningGuideStep,
  guide: DiscipleRecord | null,
): GuideDialogueLine[] {
  const setup = getCurrentSave()?.setup;
  // `||` passes over empty names as well as absent ones, and a ruler's name of spaces alone is
  // trimmed to nothing and skipped too.
  const masterName = DiscipleRepository.getSectMaster()?.name || setup?.rulerName?.trim() || '宗主';
  const peakName = guide?.peak ? SECT_PEAK_NAMES[guide.peak] : '门中';
  // Without a save the scene is written for `recruitment`, the one pursuit with all five peaks.
  const pursuit = setup?.pursuit ?? 'recruitment';
  const hasAllPeaks = pursuit === 'recruitment';
  const master = voice('sect_master', `${masterName} · 宗主`);
  const peakMaster = voice('guide_peak_master', guide ? `${guide.name} · ${peakName}峰主` : '门中峰主');

  switch (step) {
    case 'world_intro':
      return [
        voice('narrator', '旁白')('开山令一路发烫，引着众人走了七天。\n荒草里露出一座旧山门，灵气正往回流。'),
        peakMaster('灵脉是活了。可大殿漏雨，护山阵也哑着。\n不趁早扎下根，这山明年就跟别人姓了。'),
        master('三百年前灵潮一退，多少宗门没熬过去。\n这座山门荒过一回，不会有第二回。'),
        peakMaster(
          hasAllPeaks
            ? `既然立志${START_PURSUIT_NAMES[pursuit]}，山门就由五峰共守。\n不过屋顶可以先漏着，人得先有。`
            : `${peakName}交给我，${getSectName()}的传承断不了。\n不过屋顶可以先漏着，人得先有。`,
        ),
        master('那就先进山门。\n数一数，随我上山的还剩几个。'),
      ];
    case 'sect_intro':
      return [
        peakMaster('远看倒还像个宗门。可光有屋子不算数，\n峰主、长老、弟子各司其职，才立得住。'),
        master('名册拿来。\n我先看看，眼下都有谁。'),
      ];
    case 'member_intro':
      // The guide introduces themself by realm and best skill; without a guide a general remark
      // fills the same line.
      return [
        peakMaster(
          `各人的身份、境界、技艺，名册上都记着。\n${
            guide
              ? `比如我：${getRealmName(guide.realm)}，最拿手的是${getStrongestSkillName(guide)}。`
              : '要用人，总得先认得人。'
          }`,
        ),
        peakMaster(
          hasAllPeaks
            ? '五座峰，五位峰主，弟子还凑不成个班底。\n如今扫台阶，都是我们五个轮着来。'
            : `${peakName}有峰主，缺弟子，台阶都是我在扫。\n往后收徒、传艺、派职，都从这名册起。`,
        ),
        master('扫帚你再拿两天。\n先安顿好眼前的人，就去收第一代弟子。'),
        voice('narrator', '首要目标')('【开山纳徒】打开山门，收下第一名弟子。'),
      ];
    default:
      return [];
  }
}
