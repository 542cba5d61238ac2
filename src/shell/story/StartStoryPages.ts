/**
 * Holds the script of the opening story: the order of its steps, and the title, text and picture
 * of each. `StartStory` walks this list by index, and the step type is derived from it, so the
 * compiler demands a page for every step listed. The order also carries the plot: the `token` page
 * begins with the last stroke just written and so has to follow `rulerName`. The variant root page
 * stands outside the list and takes its picture key from the finished page table.
 */
export const START_STORY_STEPS = [
  'introRetreat',
  'introReturn',
  'introToken',
  'identity',
  'motive',
  'spiritualRoot',
  'talent',
  'rulerName',
  'token',
  'pursuit',
  'sectName',
] as const;
export type StartStoryStep = (typeof START_STORY_STEPS)[number];

/**
 * Pages are built by `page`, which freezes them, as they are shared constants.
 */
export interface StartStoryPage {
  readonly title: string;
  /**
   * Lines joined by line breaks, and an entry may hold a break of its own: `motive` has two
   * entries but gives three lines. `StoryWords` may split them further to fit the width.
   */
  readonly body: string;
  /**
   * The last part of the texture path. Two pages with the same key count as the same picture, so
   * turning between them loads nothing.
   */
  readonly imageKey: string;
  /** Describes the picture, and is shown in its place while it is missing. */
  readonly imagePrompt: string;
}

function page(title: string, imageKey: string, scene: string, lines: readonly string[]): StartStoryPage {
  const imagePrompt = `横屏4:3，适配浅米白宣纸淡青山水背景，${scene}。`;
  return Object.freeze({ title, body: lines.join('\n'), imageKey, imagePrompt });
}

/** The opening story, a page for each step. */
export const START_STORY_PAGES: Readonly<Record<StartStoryStep, StartStoryPage>> = Object.freeze({
  introRetreat: page('灵潮已退', 'intro_retreat', '暮色里的残破山门与封闭仙山，山下凡镇亮着几点灯火', [
    '三百年前的一夜，灵潮退尽。',
    '大宗封山，小宗散伙，佩剑拿去换了米。',
    '从此山归妖兽，路归劫匪。',
  ]),
  introReturn: page(
    '新潮复起',
    'intro_return',
    '灵潮自地下涌起，旧碑、荒废灵田与残破山门被金色和淡青的光照亮',
    [
      '今年开春，枯井里有了水声，水里有光。',
      '旧山门、秘境、矿脉、药谷，都从荒草里露了头。',
      '这样的年头，谁肯上山，谁就能开宗。',
    ],
  ),
  introToken: page('开山令', 'intro_token', '雨夜将尽的路边破庙，旧供桌上一枚开山令泛着微光', [
    '雨夜，你在路边一座破庙里醒来。',
    '供桌上有枚令牌，贼来过几回，都没看上它。',
    '你拿起来，是热的。该刻宗名的地方，还空着。',
  ]),
  identity: page('你从何处来', 'identity_mirror', '一面裂开的青铜古镜，映出六种可能的过往', [
    '供桌底下压着一面铜镜，裂成六片。',
    '令牌一靠近，每一片里都有个人回过头来。',
    '都像你。你认得的是哪一个？',
  ]),
  motive: page('你为何不退', 'motive_rain_gate', '风雨将歇，主角立于破庙门口的背影', [
    '走到今天，总有样东西撑着你。是哪一样？',
    '根骨定寿元，天资定快慢，气运管收成，\n道心管破境，神识管手艺，威望管人心。',
  ]),
  spiritualRoot: page('灵根显现', 'spiritual_root', '悬空的令牌映出灵根异象', [
    '灵根是根骨与天资的底子，七门技艺也跟着它分长短。',
    '五行里占一样，叫天灵根；五行里找不着的，叫异灵根。',
  ]),
  talent: page('旧事成才', 'talent_memory', '令牌中浮现丹火、剑影、阵纹、符光与药田的记忆碎片', [
    '灵根是天给的，手艺是饿出来的。',
    '最难的那几年，你靠一样本事活了下来。',
    '往后的路能走多远，多半看它。',
  ]),
  rulerName: page('写下姓名', 'ruler_name', '黎明时分，主角以发光的指尖在令牌上写下姓名', [
    '雨停了，天边有一点白。',
    '开宗之前，令牌得先认得持令的人。',
    '指尖按上去，它烫了一下，等你落笔。',
  ]),
  token: page('木匣开启', 'founding_token', '一只旧木匣缓缓打开，里面是六件磨旧的信物', [
    '最后一笔写完，墙根下有东西响了一声。',
    '一只木匣自己开了，里头躺着六件旧物。',
    '都是从前开宗的人留下的，只许带走一件。',
  ]),
  pursuit: page('开宗明义', 'sect_pursuit', '黎明云海之上，主角手持令牌站在岔路口', [
    '天亮了。出庙门是个岔路口，路口底下是云。',
    '宗门还没有一个弟子，可迟早会有人问：',
    '“咱们这一宗，是干什么的？”',
  ]),
  sectName: page('宗门立名', 'sect_name', '云开日出，一块断裂的古碑等着刻上宗门之名', [
    '山选好了，路也选好了，碑是捡来的。',
    '就差一个名字。',
    '写得端正些，往后几百年都得用它。',
  ]),
});

/** Replaces the root page while the variant roots are shown; the picture stays. */
export const VARIANT_ROOT_PAGE: StartStoryPage = page(
  '异灵根显现',
  START_STORY_PAGES.spiritualRoot.imageKey,
  '悬空的令牌映出灵根异象',
  ['令牌的光换了十二副样子，各有各的长处。', '点一种，看它偏向什么；认准了，再写进令牌。'],
);

/**
 * Listed by name and not by position, so a new narration step must be added here as well, or
 * `canGoNext` will wait for an answer that no option can give.
 */
const INTRO_STEPS: readonly StartStoryStep[] = ['introRetreat', 'introReturn', 'introToken'];

/** Narration pages, which offer neither Back nor Skip. */
export function isIntroStep(step: StartStoryStep): boolean {
  return INTRO_STEPS.includes(step);
}
