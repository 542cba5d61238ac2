/*
 * Supplies the spoken scenes of the opening main quest, keyed by quest step. A scene is built
 * afresh whenever its lines are asked for, so names, facility, aid route and income figures
 * reflect the quest state at that moment. Small helpers pair a text with its speaker, and each
 * scene closes with a `newChapter` line that states the next objective. Some scenes also have an
 * `onFinished` hook, which changes the quest state or the inventory so that the player can carry
 * out that objective.
 */
import { formatNumber } from '../../../base/formatNumber';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getSectName } from '../../../core/save/StartSetupData';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { isFallen } from '../../../members/membership';
import type { GuideDialogueLine } from '../GuideDialogueLine';
import { type OpeningMainQuestStep, openingMainQuestSection } from '../OpeningMainQuestSection';
import {
  ensureAidRequestCreated,
  getAid,
  getAidRequestEntry,
  getAidRewardScripture,
  getAidRoute,
  grantAidStarterMaterials,
} from './aidRequest';
import { getNewTerritoryIncomeContext } from './firstTerritory';
import { getLegacy, getLegacyActivity, grantLegacyStarterAssets } from './legacy';
import { getTargetMember, getTargetPeakName } from './questTarget';

interface QuestDialogue {
  getLines(): GuideDialogueLine[];
  /** Hands over what the speakers have promised. */
  onFinished?(): void;
}

/**
 * Passes on the null of an unset target peak. Callers have to cope with null, which they do with a
 * general title or by treating nobody as the speaker.
 */
export function getTargetPeakMaster(): DiscipleRecord | null {
  const { targetPeak } = openingMainQuestSection.state;
  return targetPeak && DiscipleRepository.getPeakMaster(targetPeak);
}

/** Dialogues don't wait for the return of those who are travelling. */
function speak(speaker: DiscipleRecord | null, text: string): string {
  return speaker?.status === 'out' ? `（千里传音）${text}` : text;
}

function peakMaster(text: string): GuideDialogueLine {
  const master = getTargetPeakMaster();
  const speakerName = master ? `${master.name} · ${getTargetPeakName()}峰主` : '门中峰主';
  // The speaker key stays the same when there is no master; only the displayed name falls back to
  // a general one.
  return { speaker: 'target_peak_master', speakerName, text: speak(master, text) };
}

function sectMaster(text: string): GuideDialogueLine {
  const master = DiscipleRepository.getSectMaster();
  return {
    speaker: 'sect_master',
    speakerName: master ? `${master.name} · 宗主` : '代宗主',
    text: speak(master, text),
  };
}

function messenger(defaultName: string, text: string): GuideDialogueLine {
  // The publisher's name is available just while the request is on the board. Otherwise the
  // default is shown, so each scene passes a name that fits its own setting.
  return { speaker: 'messenger', speakerName: getAidRequestEntry()?.publisherName ?? defaultName, text };
}

function narrator(speakerName: string, text: string): GuideDialogueLine {
  return { speaker: 'narrator', speakerName, text };
}

/**
 * The full stop is added here, so objectives are passed without one.
 */
const newChapter = (title: string, objective: string) => narrator('新主线', `【${title}】${objective}。`);

/**
 * What a speaker calls the quest's disciple, who may be that speaker, or may have died before the reward of the last
 * chapter was claimed. The narrator is null.
 */
function callTarget(speaker: DiscipleRecord | null, unnamed: string): string {
  const target = getTargetMember();
  // This test comes before the comparison, so a fallen or missing disciple is never named, whoever
  // speaks.
  if (!target || isFallen(target)) return unnamed;
  // Compares the record objects themselves, not ids. With a null speaker the comparison can't
  // hold, because the target is known to exist by now, and the name is used.
  return target === speaker ? '我自己' : target.name;
}

function getLegacyDialogue(): GuideDialogueLine[] {
  const { facility, action } = getLegacy();
  const leftovers = getLegacyActivity() === 'training' ? '一套入门把式、几根木桩' : '一份入门传承、一点材料';
  return [
    peakMaster(`名册是好看了。可光记名字不派活，${getSectName()}的道统也就只是个名字。`),
    sectMaster(
      `${callTarget(DiscipleRepository.getSectMaster(), '新入门的弟子')}有这手本事，不该拿来扫台阶。先把${facility}的门打开。`,
    ),
    peakMaster(`我翻过了，老屋里还剩${leftovers}，够试一回。只要${action}，香火就算续上了。`),
    newChapter('重续道统', `前往${facility}，${action}`),
  ];
}

/**
 * The peak master's line depends on the route: `wu` means a fight, and the other routes name the
 * scripture just gained. The three batches mentioned there have to agree with `STARTER_BATCHES` in
 * the aid request code.
 */
function getAidRequestDialogue(): GuideDialogueLine[] {
  const { incident, requestName } = getAid();
  return [
    narrator('山门石阶', '山上头一回起了烟火。第二天就有人爬上石阶，草鞋磨穿了，开口只要见宗主。'),
    messenger('山下邻村来客', `${incident}。能求的都求过了，看见山上有烟，才敢上来。求仙长搭把手。`),
    peakMaster(
      getAidRoute() === 'wu'
        ? '木桩不会还手，妖兽会。弟子们头一回下山，拿它试手正合适。'
        : `他连材料都背上来了，够做三回的。巧了，新得的《${getAidRewardScripture()?.name ?? '谱录'}》正对得上。`,
    ),
    sectMaster('山门既然开了，就不能只朝里开。这事我们接了，记到任务堂去。给他找双鞋。'),
    newChapter('山下求援', `前往任务堂，查看委托“${requestName}”`),
  ];
}

function getTerritoryExpansionDialogue(): GuideDialogueLine[] {
  return [
    messenger('山下来客', '村里缓过来了，都让我捎句谢。只是山道没人守，哪天来一窝妖兽、几个散修，路就得断。'),
    peakMaster('救得了一回，救不了回回。出了山门没有一寸地是我们的，巡山、采药、接应，连个歇脚处都没有。'),
    sectMaster('那就从家门口起。挑一处挨着宗门的地方，拿下来，立块界碑。'),
    newChapter('开拓山界', '前往世界地图，占领一块与宗门领地相邻的地块'),
  ];
}

function getCultivationGrowthDialogue(): GuideDialogueLine[] {
  // Without a cell name the figures cover the whole territory, so the first line switches from
  // what was added to what there is in total. The rate of 100 stones for 10 people is plain text
  // and has to follow any change to the tribute calculation.
  const { cellName, population, monthlyLingShi } = getNewTerritoryIncomeContext();
  return [
    peakMaster(
      cellName
        ? `界碑立好了，${cellName}归了宗门。添了 ${formatNumber(population)} 口人，每月多 ${formatNumber(monthlyLingShi)} 灵石。我数了两遍。`
        : `界碑立好了。领地上如今共有 ${formatNumber(population)} 口人，每月 ${formatNumber(monthlyLingShi)} 灵石。我数了两遍。`,
    ),
    sectMaster('每多 10 口人，每月就多 100 灵石。往后挑人烟稠的地方去，灵田也别荒着。'),
    peakMaster('先别高兴，筑了基的人，月俸也跟着涨。不过有这笔进项，总算供得起头一位了。'),
    sectMaster('挑个合适的，让他修到炼气圆满。筑基那天，我亲自护法。'),
    peakMaster('库房里给他留了一颗聚气丹，能快些。谁亮起“待突破”，就到成员详情里替他点个头。'),
    newChapter('筑基立道', '使宗门任意成员晋升筑基初期'),
  ];
}

/**
 * The disciple may be the peak master, who then says "myself" in the first line. The closing line
 * belongs to the narrator and passes null, so it gives the name even then.
 */
function getCultivationAutomationDialogue(): GuideDialogueLine[] {
  const unnamed = '门中弟子';
  return [
    peakMaster(
      `名册上${callTarget(getTargetPeakMaster(), unnamed)}那一行，已经改成筑基了。可往后人一多，吃颗丹、破个关都等宗主点头，队要排到山脚去。`,
    ),
    sectMaster('那就各峰立个规矩：该服丹的自己服，修为满了照章破关，不必来敲我的门。'),
    peakMaster('规矩记在成员界面的丹药设置里，按职位分组。新进哪一组，就守哪一组的。'),
    newChapter('丹助修行', `打开成员设置，为${callTarget(null, unnamed)}所在的分组开启“修炼丹”`),
  ];
}

/** The steps that the guide's overlay shows while time stands still. */
export const QUEST_DIALOGUES: Readonly<Partial<Record<OpeningMainQuestStep, QuestDialogue>>> = {
  renew_legacy_dialogue: { getLines: getLegacyDialogue, onFinished: () => grantLegacyStarterAssets() },
  aid_request_dialogue: {
    getLines: getAidRequestDialogue,
    // The order matters: creating the request may first record a fitting scripture in an older
    // save, and the materials are those of that scripture. The other way round, such a save would
    // get none.
    onFinished: () => {
      ensureAidRequestCreated();
      grantAidStarterMaterials();
    },
  },
  territory_expansion_dialogue: { getLines: getTerritoryExpansionDialogue },
  cultivation_growth_dialogue: {
    getLines: getCultivationGrowthDialogue,
    // Adds a pill on each call, with no flag like that of the aid materials, so it relies on being
    // run once per finished scene.
    onFinished: () => InventoryRepository.add('pill_juqi', 1),
  },
  cultivation_automation_dialogue: { getLines: getCultivationAutomationDialogue },
};
