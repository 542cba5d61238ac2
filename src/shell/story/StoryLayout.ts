/*
 * Works out where the parts of a story page stand and how large they are, from the visible size of
 * the window and the kind of page. `layStory` picks one of three arrangements and returns plain
 * numbers; it keeps no state, so it has to be called again after a resize. The origin is the
 * middle of the window and y grows upwards.
 */
import { View } from '../../engine';
import { DESIGN_HEIGHT, DESIGN_WIDTH } from '../../ui/ScreenAdapter';

export interface StoryPlace {
  x: number;
  y: number;
  scale: number;
}

/** The positions of a page's parts: beside the text in a wide window, below it in a tall one. */
export interface StoryLayout {
  heading: StoryPlace;
  illustration: StoryPlace;
  words: StoryPlace;
  answers: StoryPlace;
  navigation: StoryPlace;
  skip: StoryPlace;
  titleSize: number;
  bodySize: number;
  lineHeight: number;
}

/** Applies to narration pages only; question pages need the whole height. */
const LARGEST_TALL_SCALE = 1.25;
/**
 * From this visible width on, a window that is not wider than tall gets the broad arrangement for
 * questions.
 */
const BROAD_WIDTH = 1700;

const at = (x: number, y: number, scale = 1): StoryPlace => ({ x, y, scale });

/**
 * Sizes before scaling; the `scale` of `words` enlarges them further.
 */
const INTRO_SIZES = { titleSize: 58, bodySize: 36, lineHeight: 70 };
const QUESTION_SIZES = { titleSize: 48, bodySize: 31, lineHeight: 50 };

function layTall(isIntro: boolean): StoryLayout {
  const { visibleWidth, visibleHeight } = View;
  // Shorter phones show less than the designed height.
  const room = Math.min(1, visibleHeight / DESIGN_HEIGHT);
  // Shrinks distance and size together, so parts keep their proportions: at 0.9 of the designed
  // height a part at y 1080 moves to 972.
  const put = (y: number, scale = 1) => at(0, y * room, scale * room);
  const skip = at(visibleWidth / 2 - 125, visibleHeight / 2 - 110 * room, room);
  if (isIntro) {
    // Heading and words move away from the picture as it grows. At scale 1 they stand at 900 and
    // -50, at 1.25 at 1017.5 and -170.
    const scale = Math.min(visibleWidth / DESIGN_WIDTH, LARGEST_TALL_SCALE);
    return {
      ...INTRO_SIZES,
      heading: put(430 + 470 * scale, scale),
      illustration: put(430, scale),
      words: put(430 - 480 * scale, scale),
      answers: put(0),
      navigation: put(-860),
      skip,
    };
  }
  return {
    ...QUESTION_SIZES,
    heading: put(1080),
    illustration: put(740, 0.8),
    words: put(415),
    answers: put(155),
    navigation: put(-860),
    skip,
  };
}

/** Questions on a tablet: picture and words side by side leave the answers more room. */
function layBroad(): StoryLayout {
  const { visibleWidth, visibleHeight } = View;
  return {
    ...QUESTION_SIZES,
    heading: at(0, 1120, 1.2),
    illustration: at(-430, 740, 0.9),
    words: at(420, 850, 1.1),
    answers: at(0, 370, 1.34),
    navigation: at(0, -970, 1.25),
    skip: at(visibleWidth / 2 - 150, visibleHeight / 2 - 90, 1.2),
  };
}

function layWide(isIntro: boolean): StoryLayout {
  const { visibleWidth, visibleHeight } = View;
  // Centre of each half, measured from the middle of the window. A visible width of 4000 gives 940
  // and a `room` of 0.94; the cap of 1100 keeps parts from drifting apart and growing in very wide
  // windows.
  const middle = Math.min(visibleWidth * 0.235, 1100);
  const room = middle / 1000;
  const skip = at(visibleWidth / 2 - 190, visibleHeight / 2 - 140, 1.4);
  if (isIntro) {
    return {
      ...INTRO_SIZES,
      heading: at(middle, 640, 1.7 * room),
      illustration: at(-middle, 60, 2 * room),
      words: at(middle, 330, 1.7 * room),
      answers: at(0, 0),
      navigation: at(middle, -560, 1.6 * room),
      skip,
    };
  }
  // The picture and words share the left half here, which leaves the right one to the answers.
  return {
    ...QUESTION_SIZES,
    heading: at(-middle, 1060, 1.5 * room),
    illustration: at(-middle, 400, 1.6 * room),
    words: at(-middle, -330, 1.6 * room),
    answers: at(middle, 860, 1.5 * room),
    navigation: at(middle, -930, 1.5 * room),
    skip,
  };
}

export function layStory(isIntro: boolean): StoryLayout {
  const { visibleWidth, visibleHeight } = View;
  // A square window counts as tall. At 2000 by 2600 a question gets the broad arrangement and a
  // narration page the tall one.
  if (visibleWidth > visibleHeight) return layWide(isIntro);
  return visibleWidth >= BROAD_WIDTH && !isIntro ? layBroad() : layTall(isIntro);
}
