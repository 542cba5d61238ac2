import type { FrameSlices } from '../../time/FrameSlices';
import { CHECKSUM_KEY, type EncodedText, SaveTextEncoder, TextFingerprint } from './SaveText';

/** Shorter texts are concatenated; longer ones are passed on as they are, since every copy costs time and memory. */
const SHORT_LENGTH = 512;
/** The most that is serialized synchronously at the moment of the snapshot. */
const MAX_SYNC_READ_BYTES = 100_000;
/** After this many passes, a record that keeps changing is read synchronously: a late frame is better than no save. */
const MAX_PASSES = 8;
/** Units are split into pieces down to this depth, which is a single member of a force. */
const UNIT_DEPTH = 2;

type JsonObject = Record<string, unknown>;

/** The granularity at which passes are compared: one property of a section, or a section without properties. */
interface Unit {
  path: string;
  /** The JSON text between the last unit and this one. */
  lead: string;
  holder: JsonObject;
  key: string;
  /** Set when the unit was serialized at the moment of the snapshot. */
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

/** Yields the JSON text of a value in pieces; `short` buffers text that is too short to yield. */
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

/** The record's current structure: every key, without the texts of the units. */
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

/** Chooses as many of the units as fit into the synchronous read, smallest first. */
function chooseVolatileUnits(
  candidates: readonly string[],
  fingerprints: ReadonlyMap<string, TextFingerprint>,
): Set<string> {
  const volatile = new Set<string>();
  let length = 0;
  for (const path of candidates.toSorted(
    (a, b) => fingerprints.get(a)!.byteCount - fingerprints.get(b)!.byteCount,
  )) {
    length += fingerprints.get(path)!.byteCount;
    if (length > MAX_SYNC_READ_BYTES) break;
    volatile.add(path);
  }
  return volatile;
}

/**
 * Serializes a consistent snapshot of a record over several frames, without pausing the game or tracking changes.
 * Small, frequently changing units are read synchronously at the moment of the snapshot. All others are read before and
 * after it, and count as unchanged if both fingerprints match. On a mismatch the snapshot is retried, with the later
 * pass as the new baseline. `prepare` waits until the record is consistent; `stamp` then updates the fields that depend
 * on the moment.
 */
export async function takeRecordSnapshot(
  record: object,
  slices: FrameSlices,
  prepare: () => Promise<void>,
  stamp: () => void,
): Promise<EncodedText> {
  let before = new Map<string, TextFingerprint>();
  let volatile = new Set<string>();
  for (let round = 1; ; round++) {
    // Each attempt starts a fresh slice, so that its synchronous read doesn't add to other work.
    if (round > 1) await slices.rest();
    await prepare();
    slices.isUninterrupted = round > MAX_PASSES;
    stamp();
    const restsBefore = slices.restCount;
    const { units, tail } = listUnits(record as JsonObject);
    for (const unit of units) {
      if (volatile.has(unit.path)) unit.text = toJson(unit.holder[unit.key]);
    }

    const encoder = new SaveTextEncoder();
    const fingerprints = new Map<string, TextFingerprint>();
    const changed: string[] = [];
    for (const unit of units) {
      const fingerprint = new TextFingerprint();
      encoder.add(unit.lead);
      for (const piece of readUnit(unit)) {
        encoder.add(piece, fingerprint);
        if (!slices.isSpent) continue;
        // The first pass has no baseline to compare with, so once it is interrupted its text may be inconsistent.
        if (round === 1) encoder.dropText();
        await slices.rest();
      }
      fingerprints.set(unit.path, fingerprint);
      if (unit.text !== null || !fingerprint.isSameAs(before.get(unit.path))) changed.push(unit.path);
    }
    const isConsistent = slices.restCount === restsBefore || changed.every(path => volatile.has(path));
    if (isConsistent) return encoder.finish(record, tail);
    volatile = chooseVolatileUnits(changed, fingerprints);
    before = fingerprints;
  }
}

/** Serializes a record synchronously through one small buffer, which is much faster than building the whole text. */
export function streamRecord(record: object, onPart: (part: Uint8Array) => void): void {
  const encoder = new SaveTextEncoder(onPart);
  const { units, tail } = listUnits(record as JsonObject);
  for (const unit of units) {
    encoder.add(unit.lead);
    for (const piece of readUnit(unit)) encoder.add(piece);
  }
  encoder.finish(record, tail);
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
