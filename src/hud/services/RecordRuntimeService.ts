/*
 * Turns events in the members' lives into entries of the sect's chronicle. Services for
 * recruiting, cultivation, breakthroughs and pills report to listeners here, which put together
 * the arguments of an entry and file it as major or recent. Deaths and revivals are major, the
 * rest is recent. Starting prepares the chronicle first and then registers the listeners, so that
 * an entry has somewhere to go.
 */
import { once } from '../../base/once';
import { getGongfaDefinition, UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { type BreakthroughResult, BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { EnlightenmentPillService } from '../../growth/pills/EnlightenmentPillService';
import { RevivePillService } from '../../growth/pills/RevivePillService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  DISCIPLE_IDENTITY_NAMES,
  DISCIPLE_SKILL_NAMES,
  getRealmName,
  SECT_PEAK_NAMES,
} from '../../members/DiscipleTypes';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { evaluatePeakRecommendation } from '../../sect/peaks/PeakRecommendation';

/** How an entry names a member: by office and name. */
function describeMember(member: DiscipleRecord): [identity: string, name: string] {
  // The pair opens the arguments of most entries. They are passed by position, so its order must
  // not change.
  return [DISCIPLE_IDENTITY_NAMES[member.identity] ?? '弟子', member.name];
}

function recordFallen(member: DiscipleRecord): void {
  // `||` also replaces an empty reason, whereas `??` keeps a death in month 0. The entry is dated
  // by the death itself, which may lie before the current month.
  RecordRepository.addMajor(
    'disciple',
    'disciple_fallen',
    [...describeMember(member), member.fallenReason || '不明原因', getRealmName(member.realm)],
    member.fallenAtMonth ?? GameTimeService.totalMonths,
  );
}

function recordRecruited(member: DiscipleRecord): void {
  RecordRepository.addRecent('shanmen', 'disciple_joined', describeMember(member));

  // Judged by the gongfa the library holds at the moment of joining; it may recommend no peak, and
  // the name is then left empty.
  const peak = evaluatePeakRecommendation(member, ScriptureRepository.listGongfa()).recommendedPeak;
  // A recruit without a gongfa, or with an id the catalogue doesn't know, is treated as practising
  // the universal one, and the entry then says that no suitable heritage was found.
  const gongfa = getGongfaDefinition(member.currentGongfaId ?? '') ?? UNIVERSAL_FAN_GONGFA;
  RecordRepository.addRecent('disciple', 'disciple_waiting_main', [
    member.name,
    peak ? SECT_PEAK_NAMES[peak] : '',
    gongfa.name,
    gongfa.id === UNIVERSAL_FAN_GONGFA.id ? '藏经阁尚无首荐方向的适配传承' : '已取得适配传承，等待分峰',
  ]);
}

/**
 * The realm is passed separately because an advance event names the realm reached, which is used
 * rather than the record's.
 */
function recordAdvance(member: DiscipleRecord, realm: number): void {
  RecordRepository.addRecent('disciple', 'disciple_advanced', [
    ...describeMember(member),
    getRealmName(realm),
  ]);
}

function describeFailure({ disciple, failurePenalty }: BreakthroughResult): string {
  // Without penalty details only the member's status tells what happened.
  if (!failurePenalty) return disciple.status === 'injured' ? '受伤静养' : '修为受损';
  // Keeping 80 percent, 3 months of injury and a loss of 5 years give “修为保留 80%，静养 3 个月，永久损寿 5 年”.
  // An exhausted lifespan takes the place of the months of rest, and a loss of 0 is left out.
  const { keepCultivationPercent, injuredMonths, lifespanLoss, willExhaustLifespan } = failurePenalty;
  const consequences = [
    `修为保留 ${keepCultivationPercent}%`,
    willExhaustLifespan ? '寿元耗尽，已陨落' : `静养 ${injuredMonths} 个月`,
  ];
  if (lifespanLoss > 0) consequences.push(`永久损寿 ${lifespanLoss} 年`);
  return consequences.join('，');
}

function recordBreakthrough(result: BreakthroughResult): void {
  const { disciple, succeeded } = result;
  // A success is worded like an ordinary advance; only a failure has an entry of its own.
  if (succeeded) recordAdvance(disciple, disciple.realm);
  else {
    const args = [...describeMember(disciple), describeFailure(result)];
    RecordRepository.addRecent('disciple', 'disciple_breakthrough_failed', args);
  }
}

/** Writes what happens to the members into the sect's chronicle. */
export class RecordRuntimeService {
  static ensureStarted(): void {
    RecordRepository.ensureInitialized();
    RecordRuntimeService.listenToMembers();
    // Members whose lifespan has already expired die now, after the listeners above are registered to log it.
    CultivationService.reconcileExpiredLifespans();
  }

  /**
   * `once` keeps a repeated start from registering the listeners again, which would write each
   * entry twice.
   */
  private static readonly listenToMembers = once(() => {
    DiscipleRepository.onFallen(recordFallen);
    ShanmenRepository.onRecruited(({ member }) => recordRecruited(member));
    CultivationService.onAdvance(({ disciple, toRealm, reachedGate }) => {
      // An advance that stops at a gate writes nothing here. Passing the gate is logged from the
      // breakthrough's result.
      if (!reachedGate) recordAdvance(disciple, toRealm);
    });
    BreakthroughService.onResult(recordBreakthrough);
    EnlightenmentPillService.onResult(({ disciple, skill }) => {
      const skillName = DISCIPLE_SKILL_NAMES[skill];
      RecordRepository.addRecent('disciple', 'disciple_enlightenment_pill', [
        ...describeMember(disciple),
        getRealmName(disciple.realm),
        skillName,
      ]);
    });
    RevivePillService.onResult(({ disciple, pill }) => {
      RecordRepository.addMajor('disciple', 'disciple_revived', [...describeMember(disciple), pill.name]);
    });
    RevivePillService.onAdResult(disciple => {
      RecordRepository.addMajor('disciple', 'disciple_revived_by_ad', describeMember(disciple));
    });
  });
}
