/*
 * Pins exact outputs of the hashes and generators, so that a changed constant or step fails here.
 */
import { describe, expect, it } from 'vitest';
import { fnv1a32, hashSeed, linearCongruential, mulberry32, npcHash, npcRoll } from './random';

describe('repeatable numbers', () => {
  it('give the values that stored games rely on', () => {
    expect(fnv1a32('')).toBe(2166136261);
    expect(fnv1a32('a')).toBe(0xe40c292c);
    // For `abc`: (97 × 31 + 98) × 31 + 99 = 96354. A hash of 0 becomes 1.
    expect([hashSeed('abc'), hashSeed('')]).toEqual([96354, 1]);
    expect([npcHash(0, 0), npcHash(1, 101)]).toEqual([1834104592, 3227144897]);
    expect(npcRoll(1, 101)).toBe(3227144897 / 4294967296);
    const draw = linearCongruential(0);
    // From state 0, the first draw is the bare increment.
    expect([draw(), draw()].map(value => value * 4294967296)).toEqual([1013904223, 1196435762]);
  });

  it('read a seed as 32 bits, signed or not', () => {
    expect(mulberry32(-1)()).toBe(mulberry32(4294967295)());
    expect(npcHash(-1, 3)).toBe(npcHash(4294967295, 3));
  });
});
