/*
 * Carries out the player's decisions about members: renaming, succession, appointments, moves
 * between peaks and expulsion. Expected failures come back as a refusal with a text for the player
 * instead of an exception. The usual path is to check the request, let the repository change the
 * roster, and then write the log or run the peak stewards once the change has succeeded. The
 * repository has the final say, since it returns null when it rejects a change. The class holds no
 * state of its own; the month of the last succession is kept in the save.
 */
import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { isNumber } from '../base/fields';
import { RecordRepository } from '../core/log/RecordRepository';
import { getCurrentSave } from '../core/save/currentSave';
import { formatDuration } from '../core/time/calendar';
import { GameTimeService } from '../core/time/GameTimeService';
import { SectOffspringService } from '../growth/kinship/SectOffspringService';
import { PeakStewardService } from '../sect/peaks/PeakStewardService';
import { DianjiangPlatformRepository } from '../training/deployment/DianjiangPlatformRepository';
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';
import { DISCIPLE_IDENTITY_NAMES, formatDiscipleIdentity, SECT_PEAK_NAMES } from './DiscipleTypes';
import { findPerson } from './findPerson';
import { MAX_NAME_LENGTH, normalizeName } from './generation/DiscipleNames';
import { MemberLoadoutService } from './loadout/MemberLoadoutService';
import { isFallen } from './membership';
import type { MainPeakRecall } from './offices/PeakMoves';
import { type SectMasterTransfer, SUPREME_ELDER_SLOT_LIMIT } from './offices/SectOffices';
import type { ProfessionalPeakId } from './peaks';

/**
 * Ten years of twelve months; the refusal text in `transferSectMaster` spells out 十年, so the two
 * must change together.
 */
export const SECT_MASTER_CHANGE_COOLDOWN_MONTHS = 120;

const NO_SAVE = '当前没有可用存档';
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what the rule is about
const BLANK_OR_CONTROL = /[\s\p{White_Space}\u0000-\u001f\u007f]/u;
/**
 * Without the `u` flag this matches UTF-16 units, so characters stored as surrogate pairs are
 * rejected. The `*` also accepts an empty string, which the length check has to catch first.
 */
const NAME_CHARACTERS = /^[\u3400-\u9fff\uf900-\ufaffA-Za-z·]*$/;

export interface MemberRenaming {
  member: DiscipleRecord;
  /**
   * Kept separately because the returned member already has the new name.
   */
  previousName: string;
}

/**
 * Only null means failure, so values such as 0 or an empty string would still count as success.
 */
function orRefuse<Value>(value: Value | null, reason: string): ActionResult<Value> {
  return value === null ? refuse(reason) : succeed(value);
}

/** The player's member-management actions. Each is validated, applied and written to the event log. */
export class SectMemberManagementService {
  // Names

  static normalizeMemberName(text: string | null | undefined): string {
    return normalizeName(text);
  }

  /** Applies to both members and children of the sect. */
  static getRenameBlockReason(memberId: string, newName: string | null | undefined): string | null {
    // The checks run from the general to the specific, and the first that fails supplies the text.
    // A blank name is therefore reported for its length, not for its characters.
    if (!getCurrentSave()) return NO_SAVE;
    const { normalizeMemberName } = SectMemberManagementService;
    const member = findPerson(memberId);
    if (!member) return '未找到该宗门成员';
    if (isFallen(member)) return '陨落成员无法更名';
    const name = normalizeMemberName(newName);
    // Spreading counts code points: 云𠮷 has length 2 here, while `.length` would give 3.
    const length = [...name].length;
    if (length < 1 || length > MAX_NAME_LENGTH) return '姓名须为1至4个字符';
    if (BLANK_OR_CONTROL.test(name)) return '姓名不能包含空格或控制字符';
    if (!NAME_CHARACTERS.test(name)) return '姓名只能使用汉字、字母或间隔号';
    // The stored name is normalized as well, so adding spaces around the old name is not a change.
    if (name === normalizeMemberName(member.name)) return '新姓名与原姓名相同';
    // The full list includes fallen members, so their names stay taken. Children count too,
    // because they share the same names.
    const others = [...DiscipleRepository.listAll(), ...SectOffspringService.listChildren()];
    const isTaken = others.some(other => other.id !== memberId && normalizeMemberName(other.name) === name);
    return isTaken ? '宗门中已有同名成员' : null;
  }

  static renameMember(memberId: string, newName: string | null | undefined): ActionResult<MemberRenaming> {
    const reason = SectMemberManagementService.getRenameBlockReason(memberId, newName);
    if (reason) return refuse(reason);
    // Must be read before the rename, since the log and the result both need the old name. The
    // check above has already found this person, hence the `!`.
    const previousName = findPerson(memberId)!.name;
    const name = SectMemberManagementService.normalizeMemberName(newName);
    // Children and members are stored by different services, so the id decides which one applies
    // the new name.
    const member = SectOffspringService.isChild(memberId)
      ? SectOffspringService.renameChild(memberId, name)
      : DiscipleRepository.renameMember(memberId, name);
    if (!member) return refuse('更名失败：成员状态已经变化，请重新操作');
    RecordRepository.addRecent('disciple', 'disciple_renamed', [previousName, name]);
    return succeed({ member, previousName });
  }

  // Sect master

  static getRemainingSectMasterCooldownMonths(): number {
    const changedAtMonth = getCurrentSave()?.sect?.sectMasterChangedAtMonth;
    // With no save or no recorded succession there is nothing to wait for.
    if (!isNumber(changedAtMonth)) return 0;
    // A change recorded in a later month counts as zero months passed and gives the full 120. For
    // a change at month -119 and a current month of 0, 119 have passed and 1 remains.
    const passed = Math.max(0, GameTimeService.totalMonths - Math.floor(changedAtMonth));
    return Math.max(0, SECT_MASTER_CHANGE_COOLDOWN_MONTHS - passed);
  }

  /** "1年1个月" */
  static formatCooldownDuration(months: number): string {
    return formatDuration(months);
  }

  static listSectMasterCandidates(): DiscipleRecord[] {
    return DiscipleRepository.getSectMasterCandidates();
  }

  static transferSectMaster(heirId: string): ActionResult<SectMasterTransfer> {
    const save = getCurrentSave();
    if (!save) return refuse(NO_SAVE);
    // The cooldown and the seat check matter only while a master is in office. After a death the
    // succession is immediate and nobody needs a seat.
    if (DiscipleRepository.getSectMaster()) {
      const remaining = SectMemberManagementService.getRemainingSectMasterCooldownMonths();
      if (remaining > 0) {
        const duration = SectMemberManagementService.formatCooldownDuration(remaining);
        return refuse(`宗主更替需间隔十年，还需${duration}`);
      }
      // The outgoing master becomes a supreme elder. An heir who already is one frees a seat by
      // leaving it, so full seats block other heirs only.
      const takesSeat = DiscipleRepository.getById(heirId)?.identity !== 'supreme_elder';
      if (takesSeat && DiscipleRepository.getSupremeElders().length >= SUPREME_ELDER_SLOT_LIMIT) {
        return refuse('太上长老席位已满，请先撤去一位太上长老再传位');
      }
    }
    const transfer = DiscipleRepository.transferSectMaster(heirId);
    // The earlier checks cover time and seats; whether the heir qualifies is decided by the
    // repository.
    if (!transfer) return refuse('传位失败：候选人当前已有安排或不具备继任资格');
    const { newMaster, previousMaster } = transfer;
    // When two members claim the office in a rebuilt roster, this entry decides between them.
    RecordRepository.addMajor('disciple', 'sect_master_succeeded', [
      newMaster.name,
      previousMaster?.name ?? '',
    ]);
    // Set only after a successful transfer, so a refused attempt does not restart the cooldown. A
    // succession after a death does restart it.
    save.sect.sectMasterChangedAtMonth = GameTimeService.totalMonths;
    return succeed(transfer);
  }

  // Supreme elders

  static listSupremeElderCandidates(): DiscipleRecord[] {
    return DiscipleRepository.getSupremeElderCandidates();
  }

  static appointSupremeElder(memberId: string): ActionResult<DiscipleRecord> {
    const member = DiscipleRepository.appointSupremeElder(memberId);
    // The repository gives no cause with its null, so one text covers both the rank and the seat
    // limit.
    return orRefuse(member, '册封失败：只能册封主峰弟子，且太上长老最多三位');
  }

  static removeSupremeElder(memberId: string): ActionResult<DiscipleRecord> {
    return orRefuse(DiscipleRepository.removeSupremeElder(memberId), '撤职失败：该成员已不再是太上长老');
  }

  // Peak masters

  /** The peak's automatic assignment, which needs a master, runs immediately. */
  static appointPeakMaster(memberId: string, peak: ProfessionalPeakId): ActionResult<DiscipleRecord> {
    const member = DiscipleRepository.appointPeakMaster(memberId, peak);
    // Returning here keeps the stewards from running for a peak whose appointment failed.
    if (!member) return refuse('册封失败：峰主须为本峰或主峰的在世成员，且未任其他职司');
    PeakStewardService.processPeak(peak);
    return succeed(member);
  }

  // Peak elders and disciples

  static appointPeakElder(memberId: string, peak: ProfessionalPeakId): ActionResult<DiscipleRecord> {
    // An unknown id has no peak and is refused here as well.
    if (DiscipleRepository.getById(memberId)?.peak !== peak) return refuse('只能册封本峰弟子为长老');
    // With the peak and the eligibility checked beforehand, a null from the appointment itself can
    // be reported as a lack of seats.
    const isEligible = DiscipleRepository.getAppointableCandidates(peak).some(({ id }) => id === memberId);
    if (!isEligible) return refuse('该弟子当前不能册封为长老');
    return orRefuse(
      DiscipleRepository.appointPeakElder(memberId, peak),
      `${SECT_PEAK_NAMES[peak]}长老席位已满`,
    );
  }

  /** A move by hand, which peak stewards never undo. */
  static enlistToPeak({ id, name }: DiscipleRecord, peak: ProfessionalPeakId): ActionResult {
    // The mode is left out, which makes this a manual move; automatic ones pass `auto`.
    if (!DiscipleRepository.assignDiscipleToPeak(id, peak)) {
      return refuse(`${name}当前身份或状态已不符合编入条件，名册已刷新`);
    }
    RecordRepository.addRecent('disciple', 'disciple_assigned_peak', [name, SECT_PEAK_NAMES[peak], 'manual']);
    return succeed();
  }

  // Main peak

  static listMainPeakRecallCandidates(): DiscipleRecord[] {
    return DiscipleRepository.getMainPeakRecallCandidates();
  }

  static listManualMainPeakCandidates(): DiscipleRecord[] {
    return DiscipleRepository.getManualMainPeakCandidates();
  }

  static recallMemberToMainPeak(memberId: string): ActionResult<MainPeakRecall> {
    const recall = DiscipleRepository.recallMemberToMainPeak(memberId);
    if (!recall) return refuse('调回失败：该成员已不在诸峰，或当前身份不能直接调回');
    // The peak and identity come from the recall result, because the member record already shows
    // the new ones.
    const peakName = SECT_PEAK_NAMES[recall.fromPeak];
    // The title is joined by hand so that it names the peak for elders too: 丹峰·长老, where
    // `formatDiscipleIdentity` would give just 长老.
    RecordRepository.addRecent('disciple', 'member_recalled_main_peak', [
      recall.member.name,
      peakName,
      `${peakName}·${DISCIPLE_IDENTITY_NAMES[recall.previousIdentity]}`,
      recall.officeVacated ? 'office' : 'disciple',
    ]);
    return succeed(recall);
  }

  /** Runs the stewards immediately, so the member may be transferred within the same action. */
  static releaseMainPeakMemberToSteward(memberId: string): ActionResult<DiscipleRecord> {
    const member = DiscipleRepository.releaseMainPeakMemberToSteward(memberId);
    // Refusing first means the stewards run only when a member has really been released.
    if (!member) return refuse('该弟子已不需要解除主峰固定');
    PeakStewardService.processAllEnabledPeaks();
    return succeed(member);
  }

  // Expulsion

  static getExpelBlockReason(memberId: string): string | null {
    return DiscipleRepository.getExpelBlockReason(memberId);
  }

  static expelDisciple(memberId: string): ActionResult<DiscipleRecord> {
    const reason = DiscipleRepository.getExpelBlockReason(memberId);
    if (reason) return refuse(reason);
    const member = DiscipleRepository.getById(memberId);
    if (!member) return refuse('未找到该宗门成员');
    // Taken before anything changes, so the log shows the rank that the member held, such as
    // 主峰·圣子.
    const title = formatDiscipleIdentity(member);
    // The equipment goes back to storage while the member still belongs to the sect. If that
    // fails, the expulsion stops before the presets or the roster are touched.
    const returned = MemberLoadoutService.returnAllLoadoutToStorage(memberId);
    if (!returned.ok) return refuse(returned.reason);
    // Otherwise saved line-ups would go on naming someone who has left.
    DianjiangPlatformRepository.removeMemberFromAllPresets(memberId);
    if (!DiscipleRepository.expelDisciple(memberId)) {
      return refuse('逐出失败：成员状态已经变化，请重新操作');
    }
    // Logged last, so the entry exists only for an expulsion that took effect.
    RecordRepository.addRecent('disciple', 'disciple_expelled', [title, member.name]);
    return succeed(member);
  }
}
