import { loudness, master } from './master';
import { type Room, reverberate } from './room';
import { decibel } from './signal';
import { Track } from './Track';

export interface Voice {
  track: Track;
  /** Loudness while playing, in decibels relative to the other voices. */
  level: number;
  /** Reverb send; distant instruments have more. */
  echo: number;
}

/** Mixes the voices with one shared reverb. */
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
