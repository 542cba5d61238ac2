/*
 * Holds the state of one fight and carries out what its fighters and formations do to each other.
 * A turn enters through `act`, which heals or strikes; blows and formation strikes both end in
 * `wound`, where fighters go down and defeats are recorded. The two sides keep the counts of
 * standing fighters, and `checkFinished` turns these into an outcome. Neither `act` nor
 * `strikeWithFormations` calls it, so the scheduler has to do so after each of them. Rolls are
 * hashed from the seed, which makes a fight repeatable.
 */
import { hashToUnit } from '../base/random';
import { roundDecimal } from '../base/rounding';
import type { ArrayPlateDefinition } from '../catalogs/recipes/ArrayPlateCatalog';
import type { CombatPillCategory } from '../members/loadout/CombatPillTable';
import {
  type CombatSide,
  getTeamFormationDamageTakenMultiplier,
} from '../members/stats/TeamFormationService';
import type { BattleSide } from './BattleSide';
import { type Combatant, getRollName, isShentongReady } from './Combatant';
import { CombatLog, type CombatVisibleEvent } from './CombatLog';
import {
  calculateDamage,
  calculateRecoveryMonths,
  calculateWarfareDeathChance,
  isLethalBlow,
} from './CombatRules';
import {
  type AttackTalisman,
  CombatSupplies,
  getNextAttackTalisman,
  needsHealingPill,
  type UsedPill,
} from './CombatSupplies';
import type { TaskCombatOutcome } from './task/TaskCombatResult';

/** One fighter downed by a blow or by a formation. */
export interface CombatDefeatEvent {
  side: CombatSide;
  combatantId: string;
  name: string;
  /**
   * Null for a fighter without a place in the roster; the casualty lists of the result leave such
   * fighters out.
   */
  rosterIndex: number | null;
  fallen: boolean;
  /** 0 for the dead. */
  recoveryMonths: number;
  /** The combat day. */
  second: number;
}

export interface BattleSetup {
  readonly seed: number;
  readonly usesWarfareDeathRules: boolean;
  /**
   * Turns off the log and the recording of defeats and deaths. Health, supplies and the counts of
   * standing fighters still change, so the fight reaches an outcome as usual.
   */
  readonly evaluationOnly: boolean;
  readonly teamFormation: ArrayPlateDefinition | null;
  readonly player: BattleSide;
  readonly enemy: BattleSide;
}

/** The parameters of one attack. */
interface Blow {
  readonly multiplier: number;
  /**
   * Its presence is what makes `finishBlow` treat the blow as an art and reset the charges.
   */
  readonly shentongName?: string;
  readonly talisman?: AttackTalisman;
}

/** The fighter or formation that dealt the damage. */
interface Striker {
  readonly name: string;
  /**
   * Weighed against the target's display power when the warfare rules decide about death; it has
   * no part in the damage.
   */
  readonly power: number;
  /** Represents the striker in rolls. */
  readonly combatant: Combatant;
}

const KILLING_FORMATION_NAME = '驻地杀阵';
/**
 * The cap for speed pills. At 300 a fighter gains 3 gauge points a day, which fits into the four
 * passes of a combat day.
 */
const HIGHEST_ATTACK_SPEED = 300;

const PILL_STAT_NAMES: Readonly<Record<CombatPillCategory, string>> = {
  restore_hp: '气血',
  max_hp: '气血上限',
  attack: '攻击',
  defense: '防御',
  speed: '攻速',
};

/** Resolves the actions between the fighters of a battle. The engine decides when they happen. */
export class Battle {
  readonly log: CombatLog;
  readonly supplies = new CombatSupplies();
  /** The player's side comes first. */
  readonly combatants: readonly Combatant[];
  /** The fighters that have changed since the battle was last written to its record. */
  readonly changed = new Set<Combatant>();
  /** The number of combat days begun. */
  day = 0;
  finished = false;
  outcome: TaskCombatOutcome | undefined;
  /**
   * Goes up when an enemy's defeat is recorded, or when one dies outside the battle while still
   * standing.
   */
  enemyDefeatedCount = 0;
  /** Covers the player's side only. */
  defeatHistory: CombatDefeatEvent[] = [];
  /**
   * Receives the defeats of both sides, unlike the history above; this class only appends to it.
   */
  pendingDefeats: CombatDefeatEvent[] = [];

  constructor(readonly setup: BattleSetup) {
    this.log = new CombatLog(!setup.evaluationOnly);
    this.combatants = [...setup.player.combatants, ...setup.enemy.combatants];
  }

  sideOf({ side }: Combatant): BattleSide {
    return this.setup[side];
  }

  private opponentsOf({ side }: Combatant): BattleSide {
    return side === 'player' ? this.setup.enemy : this.setup.player;
  }

  /**
   * `side` decides whose share of the few retained lines the event takes up. Events written on day
   * 0 are held back by the log and shown with the first day.
   */
  private writeEvent(
    kind: CombatVisibleEvent['kind'],
    side: CombatSide,
    names: Pick<CombatVisibleEvent, 'actorName' | 'targetName'>,
    text: string,
  ): void {
    this.log.write({ second: this.day, kind, ...names, text, side });
  }

  /** A uniform number in [0, 1), determined by the purpose, the two fighters and the day. */
  private roll(purpose: string, actor: Combatant, target: Combatant): number {
    const names = `${getRollName(actor)}:${getRollName(target)}`;
    // Within a day, the same purpose and the same ordered pair give the same number, so a fighter
    // who attacks one target twice that day gets the same illusion roll both times.
    return hashToUnit(`${this.setup.seed}:${purpose}:${this.day}:${names}`);
  }

  /**
   * Belongs before the first day, while `day` is still 0. The pills leave their slots as they are
   * taken, so a repeated call doesn't apply them again.
   */
  takeOpeningPills(): void {
    for (const combatant of this.combatants) {
      for (const pill of this.supplies.takeOpeningPills(combatant)) this.applyOpeningPill(combatant, pill);
    }
  }

  /**
   * Pills of one category compound, because each raises the value left by the one before.
   */
  private applyOpeningPill(user: Combatant, { name, category, percent }: UsedPill): void {
    const raise = (value: number) => roundDecimal(value * (1 + percent / 100));
    if (category === 'max_hp') {
      const gain = roundDecimal((user.maxHp * percent) / 100);
      user.maxHp += gain;
      // Current health rises by the same amount, so the missing health stays the same: 150 of 200
      // with a 10% pill becomes 170 of 220.
      user.hp += gain;
    }
    if (category === 'attack') user.attack = Math.max(1, raise(user.attack));
    if (category === 'defense') user.defense = Math.max(1, raise(user.defense));
    if (category === 'speed') user.attackSpeed = Math.min(HIGHEST_ATTACK_SPEED, raise(user.attackSpeed));
    const text = `${user.name}服用${name}，${PILL_STAT_NAMES[category]}提升${percent}%`;
    this.writeEvent('pill', user.side, { actorName: user.name }, text);
  }

  /** Advances the action gauge of every standing fighter by one day. */
  fillGauges(): void {
    for (const combatant of this.combatants) {
      if (combatant.downed) continue;
      // Each turn costs one point and the rest carries over. At speed 150 a fighter gains 1.5,
      // acts once and keeps 0.5; the next day it has 2 and acts twice.
      combatant.gauge += this.getActionSpeed(combatant) / 100;
      this.changed.add(combatant);
    }
  }

  /** An attack talisman sets the speed of the attack it is used for. */
  private getActionSpeed(combatant: Combatant): number {
    // Follows the priorities of `act` and `prepareBlow`: a healing pill or a ready art goes first
    // and leaves the attack talisman in its slot, so its speed must not count yet.
    if (isShentongReady(combatant) || needsHealingPill(combatant)) return combatant.attackSpeed;
    return getNextAttackTalisman(combatant)?.effect.attackSpeedValue ?? combatant.attackSpeed;
  }

  /**
   * The caller has already paid the gauge point. Healing uses up the whole turn, and so does a
   * miss, but a miss spends no talisman and adds no charge.
   */
  act(actor: Combatant): void {
    this.changed.add(actor);
    if (this.heal(actor)) return;
    const target = this.resolvePairedTarget(actor);
    if (target && !this.missesByIllusion(actor, target)) this.strike(actor, target);
  }

  private heal(actor: Combatant): boolean {
    // Null unless health is at 40% or less and a healing pill is equipped. Taking the pill also
    // empties its slot.
    const pill = this.supplies.takeHealingPill(actor);
    if (!pill) return false;
    const healed = Math.max(1, roundDecimal((actor.maxHp * pill.percent) / 100));
    actor.hp = Math.min(actor.maxHp, actor.hp + healed);
    const text = `${actor.name}服用${pill.name}，恢复${healed}气血`;
    this.writeEvent('pill', actor.side, { actorName: actor.name }, text);
    return true;
  }

  /**
   * A pairing lasts until the target is down. It isn't saved: downed fighters never get up, so the search from the same
   * rank finds the same target after a load.
   */
  private resolvePairedTarget(actor: Combatant): Combatant | null {
    if (!actor.pairedTarget || actor.pairedTarget.downed) {
      // The search starts at the actor's own rank, wrapped to the size of the other side. Rank 5
      // against three opponents starts at 5 % 3 = 2 and then tries ranks 1 and 0.
      actor.pairedTarget = this.opponentsOf(actor).findOpponent(actor.battleRank);
    }
    return actor.pairedTarget;
  }

  private missesByIllusion(actor: Combatant, target: Combatant): boolean {
    // The chance is read from the actor's own side, so it must hold what that side suffers, not
    // what it inflicts. With 0.2, rolls below 0.2 miss.
    const { missChance } = this.sideOf(actor).formations;
    if (missChance <= 0 || this.roll('fixed-illusion', actor, target) >= missChance) return false;
    const names = { actorName: actor.name, targetName: target.name };
    this.writeEvent('attack', actor.side, names, `${actor.name}受幻阵迷惑，攻击落空`);
    return true;
  }

  private strike(actor: Combatant, target: Combatant): void {
    const blow = this.prepareBlow(actor, target);
    const full = calculateDamage(actor.attack, blow.multiplier, target.defense);
    // The barrier absorbs damage before the formations reduce it. With attack 100, multiplier 1
    // and defense 40 the full damage is 100 - 22 = 78; a barrier of half the defense leaves 58,
    // and a formation multiplier of 0.5 leaves 29. A barrier that absorbs everything leaves 0.
    const damage = this.soften(full - this.block(actor, target, full), target);
    // Comes before `wound` so that the line about the blow precedes the one about the target going
    // down.
    this.finishBlow(actor, target, blow, damage);
    this.wound(target, damage, { name: actor.name, power: actor.displayPower, combatant: actor });
  }

  private prepareBlow(actor: Combatant, target: Combatant): Blow {
    // The attack talisman is taken only here, for a plain blow; a ready art looks for an
    // empowering talisman instead.
    if (!isShentongReady(actor)) {
      const talisman = this.supplies.takeAttackTalisman(actor);
      return talisman ? { multiplier: talisman.effect.value, talisman } : { multiplier: 1 };
    }
    const shentongName = actor.shentong!.name;
    const empowerment = this.supplies.takeEmpowerTalisman(actor);
    if (!empowerment) return { multiplier: actor.shentongMultiplier, shentongName };
    const { productName, effect } = empowerment;
    const names = { actorName: actor.name, targetName: target.name };
    const text = `${actor.name}催动${productName}，神通威力提升${effect.value}%`;
    this.writeEvent('talisman', actor.side, names, text);
    // A bonus of 25 turns a multiplier of 2 into 2.5.
    return { multiplier: actor.shentongMultiplier * (1 + effect.value / 100), shentongName };
  }

  /** Returns the damage absorbed by the target's barrier talisman. */
  private block(actor: Combatant, target: Combatant, damage: number): number {
    const barrier = this.supplies.takeBarrierTalisman(target);
    if (!barrier) return 0;
    const strength = Math.max(1, roundDecimal(target.defense * barrier.effect.defenseRatio));
    // Capped at the damage so that the remainder can't go negative. The talisman is spent even if
    // the blow is weaker than the barrier.
    const blocked = Math.min(damage, strength);
    const names = { actorName: target.name, targetName: actor.name };
    const text = `${target.name}催动${barrier.productName}，抵挡${blocked}点伤害`;
    this.writeEvent('talisman', target.side, names, text);
    return blocked;
  }

  private soften(damage: number, target: Combatant): number {
    const byTeam = getTeamFormationDamageTakenMultiplier(this.setup.teamFormation, target.side);
    return roundDecimal(damage * byTeam * this.sideOf(target).formations.damageTakenMultiplier);
  }

  private finishBlow(actor: Combatant, target: Combatant, blow: Blow, damage: number): void {
    const { shentongName, talisman } = blow;
    const names = { actorName: actor.name, targetName: target.name };
    if (shentongName) {
      actor.normalAttackCharges = 0;
      const text = `${actor.name}施展「${shentongName}」重创${target.name}（-${damage}）`;
      this.writeEvent('shentong', actor.side, names, text);
      return;
    }
    // A plain blow adds one charge towards the next art, while a talisman can set its own number,
    // 0 included. Plain blows write no line of their own.
    actor.normalAttackCharges += talisman?.effect.shentongChargePerUse ?? 1;
    if (!talisman) return;
    const text = `${actor.name}祭出${talisman.productName}攻击${target.name}（-${damage}）`;
    this.writeEvent('talisman', actor.side, names, text);
  }

  /** The daily strike of a side's killing formations at the foremost opponent. */
  strikeWithFormations(side: CombatSide): void {
    const own = this.setup[side];
    const { killAttack } = own.formations;
    // Stands in for the formation in rolls. A side without standing fighters has no attacker, and
    // its formations stay silent.
    const attacker = own.getFirstStanding();
    const target = attacker && this.opponentsOf(attacker).getFirstStanding();
    // The player's formations strike first and may decide the battle, in which case the enemy's
    // must not answer.
    if (killAttack <= 0 || !target || this.finished) return;
    // Formation strikes bypass barrier talismans and the damage multipliers of `soften`.
    const damage = calculateDamage(killAttack, 1, target.defense);
    const names = { actorName: KILLING_FORMATION_NAME, targetName: target.name };
    this.writeEvent('attack', side, names, `${KILLING_FORMATION_NAME}轰击${target.name}（-${damage}）`);
    this.wound(target, damage, { name: KILLING_FORMATION_NAME, power: 3 * killAttack, combatant: attacker });
  }

  private wound(target: Combatant, damage: number, striker: Striker): void {
    const hpBefore = target.hp;
    // Health may fall below zero and is left there, because the recovery time depends on it.
    target.hp -= damage;
    this.changed.add(target);
    // The check for `downed` keeps `leave` from subtracting the same fighter from its side twice.
    if (target.hp > 0 || target.downed) return;
    this.sideOf(target).leave(target);
    if (this.setup.evaluationOnly) return;
    // Must be set before `recordDefeat`, which copies it and derives the recovery time from it.
    target.fallen = this.isKilled(target, damage, hpBefore, striker);
    this.recordDefeat(target);
    const [kind, end] = target.fallen
      ? (['fallen', '击杀，已然陨落'] as const)
      : (['downed', '重创，失去战力'] as const);
    const names = { actorName: striker.name, targetName: target.name };
    this.writeEvent(kind, target.side, names, `${target.name}被${striker.name}${end}`);
  }

  private isKilled(target: Combatant, damage: number, hpBefore: number, striker: Striker): boolean {
    const { usesWarfareDeathRules } = this.setup;
    const isEnemy = target.side === 'enemy';
    // Members of a force or a local controller return to their roster injured.
    if (usesWarfareDeathRules && isEnemy) return false;
    // Read from the target's own side: whoever can't retreat dies when downed. Under the warfare
    // rules only the player's fighters get this far.
    if (this.sideOf(target).formations.retreatPrevented) return true;
    if (usesWarfareDeathRules) {
      // Equal powers give 2%, a striker twice as strong 8%; the result stays between 0.5% and 15%.
      const chance = calculateWarfareDeathChance(striker.power, target.displayPower);
      return this.roll('warfare-death', striker.combatant, target) < chance;
    }
    // Enemies always die here. A member with 100 maximum health and 10 left dies from 50 damage,
    // as the excess of 40 reaches 35, but survives 40 damage.
    return isEnemy || isLethalBlow(damage, hpBefore, target.maxHp);
  }

  private recordDefeat(target: Combatant): void {
    const { id: combatantId, name, side, rosterIndex, fallen } = target;
    // Negative health lengthens the recovery: -25 of 100 gives 8 × 1.25 = 10 months. The limits
    // are 2 and 12.
    const recoveryMonths = fallen ? 0 : calculateRecoveryMonths(target);
    const defeat = { side, combatantId, name, rosterIndex, fallen, recoveryMonths, second: this.day };
    // Both lists share this one object, so a change made through one shows in the other.
    this.pendingDefeats.push(defeat);
    if (side === 'player') this.defeatHistory.push(defeat);
    else this.enemyDefeatedCount++;
  }

  /** Removes fighters who have died outside the battle, for instance of old age. */
  removeDead(): void {
    for (const combatant of this.combatants) {
      // Checking `fallen` first keeps the dead from being processed again every day.
      if (!combatant.fallen && combatant.disciple?.status === 'fallen') this.markDead(combatant);
    }
  }

  markDead(combatant: Combatant): void {
    // A downed fighter has already left its side's count, so only its state changes from injured
    // to dead.
    if (!combatant.downed) {
      this.sideOf(combatant).leave(combatant);
      if (combatant.side === 'enemy') this.enemyDefeatedCount++;
    }
    combatant.fallen = true;
    combatant.hp = 0;
    this.leaveField(combatant);
    this.checkFinished();
  }

  /** Removes a fighter from the battle without counting a defeat. */
  leaveField(combatant: Combatant): void {
    // Without gauge the fighter loses any turn it was still waiting for. The side's count isn't
    // touched here; that is the job of `leave`.
    combatant.gauge = 0;
    combatant.pairedTarget = null;
    this.opponentsOf(combatant).forgetOpponent(combatant);
    this.changed.add(combatant);
  }

  /** Once decided, the outcome is final, even if fighters die before the battle is settled. */
  checkFinished(): void {
    const { player, enemy } = this.setup;
    if (this.finished || (player.alive > 0 && enemy.alive > 0)) return;
    this.finished = true;
    // If neither side has anyone standing, the player wins.
    this.outcome = enemy.alive === 0 ? 'victory' : 'defeat';
  }

  /** Returns whether any fighter regained health. */
  recover(ratio: number): boolean {
    let gained = false;
    for (const combatant of this.combatants) {
      const { hp, maxHp, downed } = combatant;
      // Heals a share of maximum health, not of the missing part: 50 of 200 with a ratio of 0.1
      // becomes 70. A negative ratio counts as 0.
      const healed = Math.min(maxHp, hp + maxHp * Math.max(0, ratio));
      if (downed || healed <= hp) continue;
      combatant.hp = healed;
      this.changed.add(combatant);
      gained = true;
    }
    return gained;
  }
}
