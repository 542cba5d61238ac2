import type { FrameSlices } from '../../time/FrameSlices';
import { CHECKSUM_KEY, type EncodedText, SaveTextEncoder, TextLook } from './SaveText';

/** Shorter texts are put together; longer ones are handed on as they are, since every copy costs time and memory. */
const SHORT_LENGTH = 512;
/** How much is read in one go at the moment of the snapshot itself. */
const MOMENT_BYTES = 100_000;
/** A record that never keeps still is read in one go in the end: one late frame is better than no save. */
const MOST_LOOKS = 8;
/** Units are cut into pieces down to this depth below them: to the single person of a force. */
const UNIT_DEPTH = 2;

type JsonObject = Record<string, unknown>;

/** A member of a section, or a section that has no members: what is compared between two looks. */
interface Unit {
  path: string;
  /** The JSON text between the last unit and this one. */
  lead: string;
  holder: JsonObject;
  key: string;
  /** The text, if it was read at the moment itself. */
  text: string | null;
}

function isLeaf(value: unknown): boolean {
  return typeof value !== 'object' || value === null || typeof (value as JsonObject).toJSON === 'function';
}

function isWritten(value: unknown): boolean {
  return value !== undefined && typeof value !== 'function' && typeof value !== 'symbol';
}

function toJson(value: unknown): string {
  return JSON.stringify(value) ?? 'null';
}

/** The JSON text of a value piece by piece; `short` holds what is too short for a piece of its own. */
function* writeJson(value: unknown, depth: number, short: { text: string }): Generator<string> {
  if (depth === 0 || isLeaf(value)) {
    const json = toJson(value);
    if (json.length < SHORT_LENGTH) {
      short.text += json;
      if (short.text.length >= SHORT_LENGTH) yield takeText(short);
    } else {
      yield takeText(short);
      yield json;
    }
    return;
  }
  const isArray = Array.isArray(value);
  const holder = value as JsonObject;
  short.text += isArray ? '[' : '{';
  let separator = '';
  for (const key of isArray ? value.keys() : Object.keys(holder)) {
    const member = holder[key];
    if (!isArray && !isWritten(member)) continue;
    short.text += isArray ? separator : `${separator}${JSON.stringify(key)}:`;
    separator = ',';
    yield* writeJson(member, depth - 1, short);
  }
  short.text += isArray ? ']' : '}';
}

function takeText(short: { text: string }): string {
  const { text } = short;
  short.text = '';
  return text;
}

/** The record's frame as it stands now: every key, but not yet the texts of the units. */
function listUnits(record: JsonObject): { units: Unit[]; tail: string } {
  const units: Unit[] = [];
  let lead = '{';
  const add = (holder: JsonObject, key: string, path: string) => {
    units.push({ path, lead, holder, key, text: null });
    lead = '';
  };
  let sectionSeparator = '';
  for (const section of Object.keys(record)) {
    const value = record[section];
    if (section === CHECKSUM_KEY || !isWritten(value)) continue;
    lead += `${sectionSeparator}${JSON.stringify(section)}:`;
    sectionSeparator = ',';
    if (isLeaf(value) || Array.isArray(value)) {
      add(record, section, section);
      continue;
    }
    const members = value as JsonObject;
    lead += '{';
    let separator = '';
    for (const member of Object.keys(members)) {
      if (!isWritten(members[member])) continue;
      lead += `${separator}${JSON.stringify(member)}:`;
      separator = ',';
      add(members, member, `${section}/${member}`);
    }
    lead += '}';
  }
  return { units, tail: lead };
}

/** As many of the units as can be read at the moment itself, the smallest first. */
function chooseRestless(candidates: readonly string[], looks: ReadonlyMap<string, TextLook>): Set<string> {
  const restless = new Set<string>();
  let length = 0;
  for (const path of candidates.toSorted((a, b) => looks.get(a)!.byteCount - looks.get(b)!.byteCount)) {
    length += looks.get(path)!.byteCount;
    if (length > MOMENT_BYTES) break;
    restless.add(path);
  }
  return restless;
}

/**
 * The stored text of a record as it stood at one moment, read over several frames while the game goes on.
 *
 * Nobody has to keep still or to tell what he changes. What is small and restless is read at the moment itself; all the
 * rest is read before it and again after it, and what looks the same both times was the same in between. If anything
 * differs, the later look serves as the earlier one of the next moment.
 *
 * `prepare` waits until the record makes sense as a whole; `stamp` then writes into it what belongs to the moment.
 */
export async function takeRecordSnapshot(
  record: object,
  slices: FrameSlices,
  prepare: () => Promise<void>,
  stamp: () => void,
): Promise<EncodedText> {
  let before = new Map<string, TextLook>();
  let restless = new Set<string>();
  for (let round = 1; ; round++) {
    // Each moment gets a fresh slice: what is read at it must not come on top of other work.
    if (round > 1) await slices.rest();
    await prepare();
    slices.isUninterrupted = round > MOST_LOOKS;
    stamp();
    const restsBefore = slices.restCount;
    const { units, tail } = listUnits(record as JsonObject);
    for (const unit of units) {
      if (restless.has(unit.path)) unit.text = toJson(unit.holder[unit.key]);
    }

    const encoder = new SaveTextEncoder();
    const looks = new Map<string, TextLook>();
    const changed: string[] = [];
    for (const unit of units) {
      const look = new TextLook();
      encoder.add(unit.lead);
      for (const piece of readUnit(unit)) {
        encoder.add(piece, look);
        if (!slices.isSpent) continue;
        // The first look has nothing to compare with. Once it is interrupted, its text is no moment's text.
        if (round === 1) encoder.dropText();
        await slices.rest();
      }
      looks.set(unit.path, look);
      if (unit.text !== null || !look.isSameAs(before.get(unit.path))) changed.push(unit.path);
    }
    const isOneMoment = slices.restCount === restsBefore || changed.every(path => restless.has(path));
    if (isOneMoment) return encoder.finish(record, tail);
    restless = chooseRestless(changed, looks);
    before = looks;
  }
}

/** The stored text of a record as it stands now, in one go. In pieces it takes a third of the time of one long text. */
export function encodeRecord(record: object): EncodedText {
  const encoder = new SaveTextEncoder();
  const { units, tail } = listUnits(record as JsonObject);
  for (const unit of units) {
    encoder.add(unit.lead);
    for (const piece of readUnit(unit)) encoder.add(piece);
  }
  return encoder.finish(record, tail);
}

function* readUnit(unit: Unit): Generator<string> {
  if (unit.text !== null) {
    yield unit.text;
    return;
  }
  const short = { text: '' };
  yield* writeJson(unit.holder[unit.key], UNIT_DEPTH, short);
  yield short.text;
}
