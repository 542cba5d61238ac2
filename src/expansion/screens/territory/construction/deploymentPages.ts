/*
 * Builds the two steps of laying a fixed formation: pick a plate, then pick the member who carries
 * it. The choices travel as arguments of `screen.go`, not as state kept here, so each page looks
 * its plate and members up again when it is built. The second page ends in a dispatch for the
 * current cell, and a successful one leads back to the formation slots.
 */
import { compareNames } from '../../../../base/collation';
import { GRADES } from '../../../../base/Grade';
import { groupBy } from '../../../../base/groupBy';
import { ArrayPlateInstanceRepository } from '../../../../catalogs/instances/ArrayPlateInstanceRepository';
import { getArrayPlateDefinition } from '../../../../catalogs/recipes/ArrayPlateCatalog';
import { ToastCenter } from '../../../../core/log/ToastCenter';
import type { DiscipleRecord } from '../../../../members/DiscipleRecord';
import { getRealmName } from '../../../../members/DiscipleTypes';
import { memberList } from '../../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../../members/screens/memberRow';
import { getEffectiveDiscipleSkill } from '../../../../members/stats/DiscipleEffectiveStats';
import type { BusyMarks } from '../../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../../tasks/TaskDispatchService';
import { buttonRow, formatNumber, grow, type Item, palette, sectionHeading } from '../../../../ui';
import { backButton, goodOrBad, line, messageCard, report } from '../territoryPieces';
import type { ConstructionScreen } from './ConstructionScreen';
import {
  describeEffect,
  emptySocket,
  findDiagram,
  formationCard,
  formationIcon,
  formationTitle,
} from './formationPieces';
import { pagedList } from './pagedList';

const PLATES_PER_PAGE = 5;
const PLATE_CARD_HEIGHT = 198;
const PLATE_ICON_SIZE = 124;

/** Any other member is only said to be unavailable. */
const BUSY_MARKS: BusyMarks = {
  task: '任务中',
  woundedReturn: '返程中',
  recalled: '返程中',
  alchemy: '炼丹中',
  crafting: '炼器中',
  talisman: '制符中',
  formation: '制阵中',
  injured: '静养中',
};

/** The stored plates for fixed formations, one entry for each kind. */
function listPlateStacks() {
  // Grouping by template merges equal plates: three of one kind and two of another give two
  // entries, with three and two instances.
  const stacks = groupBy(ArrayPlateInstanceRepository.listStored(), ({ templateId }) => templateId);
  return [...stacks]
    .flatMap(([templateId, instances]) => {
      // Returning an empty array drops the kind. That happens to plates that are not of the fixed
      // class and to templates without a plate definition or diagram. The rest are sorted by their
      // grade's position in `GRADES`, then by name.
      const plate = getArrayPlateDefinition(templateId);
      const diagram = findDiagram(templateId);
      return plate?.formationClass === 'fixed' && diagram ? [{ ...plate, diagram, instances }] : [];
    })
    .sort((a, b) => GRADES.indexOf(a.grade) - GRADES.indexOf(b.grade) || compareNames(a.name, b.name));
}

/** The first step of laying a formation. */
export function platesPage(screen: ConstructionScreen): Item[] {
  // The card stands for the whole stack, but the next step needs one concrete plate, so the first
  // instance is passed on. This relies on each group holding at least one plate.
  const cards = listPlateStacks().map(({ name, diagram, instances }) =>
    formationCard(
      PLATE_CARD_HEIGHT,
      formationIcon(diagram, PLATE_ICON_SIZE),
      [
        formationTitle(diagram, undefined, `${name} ×${instances.length}`),
        line(describeEffect(diagram), 'detail'),
      ],
      { label: '选择', run: () => screen.go({ kind: 'deployers', plateId: instances[0].instanceId }) },
    ),
  );
  return [
    slot => sectionHeading(slot, '选择固定阵盘'),
    line('同类阵盘合并显示，每次布阵使用一个', 'caption'),
    ...(cards.length > 0
      ? pagedList(screen, cards, PLATES_PER_PAGE)
      : [
          messageCard([
            emptySocket(240),
            line('库房中没有可用的固定阵盘', 'heading'),
            line('固定阵盘可在阵堂制作', 'detail', palette.inkSoft),
          ]),
        ]),
    slot => buttonRow(slot, [backButton('返回阵位', () => screen.go({ kind: 'formations' }))]),
  ];
}

/**
 * The cases are tried in order: chosen, busy, too little skill, free. Being chosen comes first so
 * that the selected row keeps its mark and can still be tapped to undo the choice.
 */
function describeCandidate(
  member: DiscipleRecord,
  requirement: number,
  isChosen: boolean,
  toggle: () => void,
): MemberRowStyle {
  const skill = getEffectiveDiscipleSkill(member, 'zhenfa');
  const detail = `${getRealmName(member.realm)} · 阵法 ${skill}`;
  // The row and its button share one toggle, so tapping either has the same effect. The refusal
  // cases below spread this result and add a `reason`.
  const choice = (label: string) => ({ isChosen, detail, onTap: toggle, action: { label, run: toggle } });
  if (isChosen) return choice('已选择');
  const busy = TaskDispatchService.checkAvailability(member);
  if (busy) {
    // The row shows a short mark looked up by code, while the toast gives the service's full
    // reason. A code without a mark falls back to the general wording.
    return {
      ...choice('不可派遣'),
      reason: BUSY_MARKS[busy.code] ?? '不可派遣',
      onRefused: () => ToastCenter.show(`${member.name}：${busy.reason}`),
    };
  }
  // The requirement itself is enough: with 60 required, a skill of 59 is refused and 60 passes.
  return skill < requirement
    ? { ...choice('未达标'), reason: `阵法需要达到 ${requirement}` }
    : choice('选择');
}

/** The second step: who carries the plate. Null when the plate is gone. */
export function deployersPage(
  screen: ConstructionScreen,
  plateId: string,
  deployerId?: string,
): Item[] | null {
  // The plate may have left the store since it was picked. The template id is then undefined, and
  // the check below ends the page with null before the diagram is read.
  const templateId = ArrayPlateInstanceRepository.get(plateId)?.templateId;
  const plate = getArrayPlateDefinition(templateId);
  const diagram = findDiagram(templateId);
  if (!plate || !diagram) return null;
  const {
    zhenfaRequirement: requirement,
    activateSpiritStones: fee,
    monthlyUpkeepSpiritStones: upkeep,
  } = diagram;
  const members = TaskDispatchService.listMembersForDispatch();
  // An id that is no longer in the list gives no deployer, which disables the confirm button.
  // Taking the object from this same array is also what lets `describe` compare members by
  // identity.
  const deployer = members.find(({ id }) => id === deployerId);
  const describe = (member: DiscipleRecord) =>
    describeCandidate(member, requirement, member === deployer, () =>
      screen.go({ kind: 'deployers', plateId, deployerId: member === deployer ? undefined : member.id }),
    );
  // Leaves the page only when `report` accepts the result, so after a refusal the plate and the
  // chosen member stay on screen for another try.
  const dispatch = () => {
    if (!deployer) return ToastCenter.show('请先选择一名阵师');
    const result = TaskDispatchService.dispatchWorldFixedFormation(screen.cell.id, plateId, deployer.id);
    if (report(result, '阵师已经出发，阵盘将在现场布成后消耗')) screen.go({ kind: 'formations' });
  };
  return [
    slot => sectionHeading(slot, '选择布阵阵师'),
    line(`${plate.name} · 阵师要求 ${requirement}`, 'detail'),
    grow(slot => memberList(slot, { members, describe, emptyText: '宗门暂无成员' })),
    line(`布成即启阵，付 ${formatNumber(fee)} 灵石 · 此后每月维护 ${formatNumber(upkeep)} 灵石`, 'detail'),
    line(`阵师：${deployer?.name ?? '未选择'}`, 'label', goodOrBad(!!deployer)),
    slot =>
      buttonRow(slot, [
        backButton('上一步', () => screen.go({ kind: 'plates' })),
        { label: '确认布阵', enabled: !!deployer, run: dispatch },
      ]),
  ];
}
