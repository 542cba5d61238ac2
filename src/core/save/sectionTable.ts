/*
 * Collects the save sections into two tables: those that each new game starts with and those that
 * are added later. `createInitialGameSave` goes through `SECTIONS` in order, calls `create` on
 * each entry and puts the results behind the header fields, so moving an entry moves its field in
 * new records. `as const` keeps the exact type of each entry, from which that function derives
 * which key holds which state. `satisfies` checks the entries without widening them to the common
 * type, which would lose this link. `OPTIONAL_SECTIONS` plays no part there, so its fields are
 * absent from a new game.
 */
import { arrayPlateInstanceSection } from '../../catalogs/instances/ArrayPlateInstanceSection';
import { equipmentInstanceSection } from '../../catalogs/instances/EquipmentInstanceSection';
import { warehouseSection } from '../../catalogs/items/WarehouseSection';
import { scriptureSection } from '../../catalogs/scriptures/ScriptureSection';
import { affairSection } from '../../events/affairs/AffairSection';
import { diplomaticAffairSection } from '../../events/trade/DiplomaticAffairSection';
import { wanderingCultivatorSection } from '../../events/visitors/WanderingCultivatorSection';
import { wanderingMerchantSection } from '../../events/visitors/WanderingMerchantSection';
import { trainingSection } from '../../growth/journeys/TrainingSection';
import { daoPartnerSection } from '../../growth/kinship/DaoPartnerSection';
import { offspringSection } from '../../growth/kinship/OffspringSection';
import { rationSection } from '../../growth/stipend/RationSection';
import { openingGuideSection } from '../../hud/services/OpeningGuideSection';
import { openingMainQuestSection } from '../../hud/services/OpeningMainQuestSection';
import { discipleSection } from '../../members/DiscipleSection';
import { memberSettingsSection } from '../../members/settings/MemberSettingsSection';
import { talentReshapeSection } from '../../members/talents/TalentReshapeSection';
import { alchemyRoomSection } from '../../production/alchemy/AlchemyRoomSection';
import { formationHallSection } from '../../production/formations/FormationHallSection';
import { mountainGuardArrayNexusSection } from '../../production/guard_array/MountainGuardArrayNexusSection';
import { herbGardenSection } from '../../production/herbs/HerbGardenSection';
import { refiningRoomSection } from '../../production/refining/RefiningRoomSection';
import { talismanSacrificePlatformSection } from '../../production/sacrifice/TalismanSacrificePlatformSection';
import { talismanHallSection } from '../../production/talismans/TalismanHallSection';
import { buildingSection } from '../../sect/buildings/BuildingSection';
import { economyLedgerSection } from '../../sect/economy/EconomyLedgerSection';
import { economySection } from '../../sect/economy/EconomySection';
import { shanmenSection } from '../../sect/gate/ShanmenSection';
import { sectSection } from '../../sect/SectSection';
import { taskSection } from '../../tasks/TaskSection';
import { dianjiangPlatformSection } from '../../training/deployment/DianjiangPlatformSection';
import { trainingGroundSection } from '../../training/ground/TrainingGroundSection';
import { worldSection } from '../../world/WorldSection';
import { notificationSettingsSection } from '../log/NotificationSettingsSection';
import { recordSection } from '../log/RecordSection';
import { timeSection } from '../time/TimeSection';
import type { GameSave } from './GameSave';

/** What every section's file promises in its addition to `GameSave`. */
type AnySection = {
  /**
   * Builds one pair of key and state for each field of `GameSave`, and the index at the end turns
   * these pairs into a union. An entry must therefore match a single field in both parts: a
   * section with the key of one field and the state of another, differently typed one fits no
   * member and is reported in the table. `-?` makes the optional fields required within this
   * mapping; otherwise `undefined` would join the union and be accepted as an entry.
   */
  [Key in keyof GameSave]-?: { readonly key: Key; readonly state: GameSave[Key] };
}[keyof GameSave];

/** The sections of every record, in the order in which they are stored. */
export const SECTIONS = [
  openingGuideSection,
  openingMainQuestSection,
  sectSection,
  worldSection,
  timeSection,
  warehouseSection,
  equipmentInstanceSection,
  arrayPlateInstanceSection,
  scriptureSection,
  economySection,
  economyLedgerSection,
  rationSection,
  buildingSection,
  alchemyRoomSection,
  refiningRoomSection,
  talismanHallSection,
  formationHallSection,
  talismanSacrificePlatformSection,
  mountainGuardArrayNexusSection,
  herbGardenSection,
  trainingGroundSection,
  dianjiangPlatformSection,
  shanmenSection,
  taskSection,
  diplomaticAffairSection,
  wanderingCultivatorSection,
  affairSection,
  daoPartnerSection,
  offspringSection,
  recordSection,
  memberSettingsSection,
  discipleSection,
] as const satisfies readonly AnySection[];

/** The sections that a record gains with their first `commit`. */
export const OPTIONAL_SECTIONS = [
  notificationSettingsSection,
  trainingSection,
  talentReshapeSection,
  wanderingMerchantSection,
] as const satisfies readonly AnySection[];
