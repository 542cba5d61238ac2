import { loudness, master } from './master';
import { type Room, reverberate } from './room';
import { decibel } from './signal';
import { Track } from './Track';

export interface Voice {
  track: Track;
  /** How loud it is where it plays, in decibels against the other voices. */
  level: number;
  /** Its share in the echo: far players have more. */
  echo: number;
}

/** Puts the voices into one room. */
export function mix(voices: readonly Voice[], room: Room): Track {
  const [{ track: first }] = voices;
  const dry = new Track(first.seconds);
  const sent = new Track(first.seconds);
  for (const { track, level, echo } of voices) {
    const gain = decibel(level - 20 - loudness(track));
    dry.mix(track, gain);
    sent.mix(track, gain * echo);
  }
  dry.mix(reverberate(sent, room), 1);
  return master(dry);
}
