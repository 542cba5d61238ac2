import { type BlownNote, blow } from './blown';
import { type Part, type Played, playedNotes } from './hands';

/** Taking a breath shortens the preceding note by this much. */
const BREATH_SECONDS = 0.28;

/**
 * Plays the bamboo flute. Notes are slurred until a rest or a breath mark `v`. `<` and `>` slide into a note, `^` and
 * `+` add a grace note above or below, and `.` tongues it.
 */
export function playXiao(part: Part, scale: readonly number[], pan: number): void {
  let breath: Played[] = [];
  const notes = playedNotes(part, 0.018);
  for (const [index, note] of notes.entries()) {
    breath.push(note);
    const next = notes[index + 1];
    const rests = !next || next.at - note.at > note.seconds + 0.2;
    if (!rests && !note.signs.includes('v')) continue;
    const start = breath[0].at;
    const blown = breath.map((played, place): BlownNote => {
      const { signs, pitch, force, at } = played;
      const end = breath[place + 1]?.at ?? at + played.seconds - BREATH_SECONDS;
      const above = scale.find(other => other > pitch) ?? pitch + 2;
      const below = scale.findLast(other => other < pitch) ?? pitch - 2;
      return {
        at: at - start,
        seconds: Math.max(0.2, end - at),
        pitch,
        force,
        slide: signs.includes('<') ? -1.6 : signs.includes('>') ? 1.6 : undefined,
        grace: signs.includes('^') ? above - pitch : signs.includes('+') ? below - pitch : undefined,
        tongued: signs.includes('.'),
      };
    });
    part.track.add(blow(blown, breath[0].seed), start, 1, pan);
    breath = [];
  }
}
