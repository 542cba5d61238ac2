import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Grade } from '../../base/Grade';
import { GONGFA_CATALOG, UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { addRecruit, loadNewSave, reloadSave } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { GongfaAssignment } from './GongfaAssignment';
import { PeakGongfaResolver } from './PeakGongfaResolver';

const [fire, otherFire] = ['combat', 'alchemy'].map(
  focus =>
    Object.fromEntries(
      ['common', 'refined', 'spirit', 'treasure', 'immortal'].map(grade => [
        grade,
        GONGFA_CATALOG.find(
          each => each.grade === grade && each.attribute === 'fire' && each.focus === focus,
        )!.id,
      ]),
    ) as Record<Grade, string>,
);
const ice = GONGFA_CATALOG.find(({ attribute }) => attribute === 'ice')!.id;

let member: DiscipleRecord;
let proposal: string | null;
let heard: ReturnType<typeof vi.fn<() => void>>;
let stop: () => void;

beforeEach(() => {
  proposal = null;
  loadNewSave();
  vi.spyOn(PeakGongfaResolver, 'resolve').mockImplementation(() => proposal ?? '');
  member = addRecruit({ seed: 3, spiritRootId: 'fire' });
  heard = vi.fn<() => void>();
  stop = DiscipleRepository.onChanged(heard);
});
afterEach(() => {
  stop();
  GameSaveService.replaceCurrentSave(null);
});
afterAll(() => vi.restoreAllMocks());

const request = (id: string) => DiscipleRepository.requestGongfaSwitch(member.id, id);

describe('a switch requested by the player', () => {
  it.each([
    [0, 'refined', 1],
    [10, 'refined', 5],
    [30, 'immortal', 61],
  ] as const)('from realm %i to a %s technique takes %i months', (realm, grade, months) => {
    Object.assign(member, { realm, currentGongfaId: fire.common });
    expect(request(fire[grade])).toEqual({ member, targetId: fire[grade], months });
    expect(member).toMatchObject({ currentGongfaId: fire.common, pendingGongfaId: fire[grade] });
    expect(heard).toHaveBeenCalledOnce();
  });

  it('is immediate without a technique and does nothing for the current one', () => {
    expect(request(fire.common)?.months).toBe(0);
    expect(member.currentGongfaId).toBe(fire.common);
    expect(request(fire.common)?.months).toBe(0);
    expect(heard).toHaveBeenCalledOnce();
  });

  it('is refused for what is unknown, unfit or outgrown, and while another runs', () => {
    expect([request('x'), request(ice)]).toEqual([null, null]);
    member.realm = 20;
    expect(request(fire.common)).toBeNull();
    member.realm = 5;
    request(fire.common);
    request(fire.spirit);
    expect([request(fire.common), request(fire.refined)]).toEqual([null, null]);
  });
});

describe('the months of a switch', () => {
  const begin = (months: number) =>
    Object.assign(member, {
      currentGongfaId: fire.common,
      pendingGongfaId: fire.refined,
      gongfaSwitchMonthsLeft: months,
    });
  const advance = (months: number) => DiscipleRepository.advanceGongfaSwitch(member, months);

  it('are lost to cultivation, the rest is given back', () => {
    begin(5);
    expect(advance(1)).toBe(0);
    expect(member.gongfaSwitchMonthsLeft).toBe(4);
    expect(heard).not.toHaveBeenCalled();
    expect(advance(6)).toBe(2);
    expect(member).toMatchObject({ currentGongfaId: fire.refined, pendingGongfaId: null });
    expect([advance(3), advance(0), advance(-2)]).toEqual([3, 0, 0]);
    expect(heard).toHaveBeenCalledOnce();
  });

  it('are given back whole when the root no longer allows the technique', () => {
    begin(5);
    member.spiritRootId = 'ice';
    expect(advance(3)).toBe(3);
    expect(member).toMatchObject({
      currentGongfaId: fire.common,
      pendingGongfaId: null,
      gongfaSwitchMonthsLeft: 0,
    });
  });
});

describe('automatic assignment', () => {
  const reconcile = (current: string | null, proposed: string | null, collected?: string[]) => {
    Object.assign(member, { currentGongfaId: current, pendingGongfaId: null, gongfaSwitchMonthsLeft: 0 });
    proposal = proposed;
    GongfaAssignment.refresh(collected);
    return member.pendingGongfaId ?? member.currentGongfaId;
  };

  it('fills gaps and rises in grade, never sideways or down', () => {
    expect(reconcile(null, fire.common)).toBe(fire.common);
    expect(reconcile(UNIVERSAL_FAN_GONGFA.id, fire.common)).toBe(fire.common);
    expect(reconcile(ice, fire.common)).toBe(fire.common);
    expect(reconcile('unknown', fire.common)).toBe(fire.common);
    expect(reconcile(fire.spirit, otherFire.spirit)).toBe(fire.spirit);
    expect(reconcile(fire.spirit, fire.refined)).toBe(fire.spirit);
    expect(reconcile(fire.spirit, fire.treasure)).toBe(fire.treasure);
    expect(reconcile(fire.spirit, null)).toBe(fire.spirit);
  });

  it('is moved by new techniques only when one of them is better', () => {
    expect(reconcile(fire.spirit, fire.treasure, [fire.refined])).toBe(fire.spirit);
    expect(reconcile(fire.spirit, fire.treasure, ['unknown'])).toBe(fire.spirit);
    expect(reconcile(fire.spirit, fire.treasure, [ice, otherFire.treasure])).toBe(fire.treasure);
  });

  it('takes up a technique found during a settlement before that settlement ends', () => {
    GongfaAssignment.ensureStarted();
    member.currentGongfaId = fire.common;
    proposal = fire.treasure;
    GameTimeService.enqueueSimulationInitialization(() => ScriptureRepository.collect(fire.treasure), 'find');
    GameTimeService.finishMonthSettlementImmediately();
    expect(member.pendingGongfaId).toBe(fire.treasure);
    expect(heard).toHaveBeenCalled();
  });

  it('leaves the dead, the departed and those who are switching alone', () => {
    request(fire.common);
    request(fire.spirit);
    proposal = fire.immortal;
    GongfaAssignment.refresh();
    expect(member.pendingGongfaId).toBe(fire.spirit);
    DiscipleRepository.markFallen(member.id);
    GongfaAssignment.refresh();
    expect(member).toMatchObject({ currentGongfaId: fire.common, pendingGongfaId: null });
  });

  it('looks at all members over several turns, and gives up for a newer run or another game', async () => {
    for (let seed = 100; seed < 150; seed++) addRecruit({ seed, spiritRootId: 'fire' });
    const start = () => DiscipleRepository.refreshAllAutomaticGongfaAssignments();
    proposal = fire.common;
    heard.mockClear();
    const runs = [start(), start()];
    expect(member.currentGongfaId).toBeNull();
    // 51 recruits and the two founders, who have fire in their roots as well.
    expect(await Promise.all(runs)).toEqual([0, 53]);
    expect(heard).toHaveBeenCalledOnce();

    proposal = fire.refined;
    const run = start();
    reloadSave();
    expect(await run).toBe(0);
  });

  it('moves everybody to the technique of a new peak, whatever its grade', () => {
    member.currentGongfaId = fire.treasure;
    proposal = fire.common;
    DiscipleRepository.assignDiscipleToPeak(member.id, 'wu');
    expect(member).toMatchObject({ peak: 'wu', pendingGongfaId: fire.common });
  });
});
