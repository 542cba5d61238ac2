/** Where the buildings of a peak stand: the middle of their base line, in pixels of the painting from the top left. */
export interface SectGround {
  /** Path of the painting; all are 922 x 2048. */
  picture: string;
  /** The landscape on both sides, for wide windows. It is as high as the painting, which covers its middle. */
  wings: string;
  buildings: Record<string, readonly [x: number, y: number]>;
  /** Stairs that join the level places, from the gate upwards. */
  stairs: readonly (readonly [from: string, to: string])[];
}

export const SECT_GROUND_SIZE = [922, 2048] as const;

const background = 'textures/sect_base/background/';

export const sectGrounds = {
  main: {
    picture: `${background}sect_base_map`,
    wings: `${background}sect_base_map_wide`,
    buildings: {
      shanmen: [461, 1770],
      renwutang: [232, 1500],
      jusuo: [690, 1400],
      lingtian: [226, 1175],
      kufang: [694, 1055],
      cangjingge: [214, 820],
      mainHall: [560, 690],
    },
    stairs: [
      ['shanmen', 'renwutang'],
      ['renwutang', 'jusuo'],
      ['jusuo', 'lingtian'],
      ['lingtian', 'kufang'],
      ['kufang', 'cangjingge'],
      ['cangjingge', 'mainHall'],
    ],
  },
  dan: {
    picture: `${background}dan_peak_map`,
    wings: `${background}dan_peak_map_wide`,
    buildings: { herbGarden: [270, 1560], alchemyRoom: [650, 1180], danPeakHall: [430, 760] },
    stairs: [
      ['herbGarden', 'alchemyRoom'],
      ['alchemyRoom', 'danPeakHall'],
    ],
  },
  fu: {
    picture: `${background}fu_peak_map`,
    wings: `${background}fu_peak_map_wide`,
    buildings: { talismanSacrificePlatform: [640, 1580], talismanHall: [270, 1210], fuPeakHall: [520, 770] },
    stairs: [
      ['talismanSacrificePlatform', 'talismanHall'],
      ['talismanHall', 'fuPeakHall'],
    ],
  },
  qi: {
    picture: `${background}qi_peak_map`,
    wings: `${background}qi_peak_map_wide`,
    buildings: { xilianPlatform: [290, 1570], refiningRoom: [640, 1200], qiPeakHall: [400, 770] },
    stairs: [
      ['xilianPlatform', 'refiningRoom'],
      ['refiningRoom', 'qiPeakHall'],
    ],
  },
  wu: {
    picture: `${background}wu_peak_map`,
    wings: `${background}wu_peak_map_wide`,
    buildings: { trainingGround: [630, 1570], dianjiangPlatform: [280, 1190], wuPeakHall: [500, 760] },
    stairs: [
      ['trainingGround', 'dianjiangPlatform'],
      ['dianjiangPlatform', 'wuPeakHall'],
    ],
  },
  zhen: {
    picture: `${background}zhen_peak_map`,
    wings: `${background}zhen_peak_map_wide`,
    buildings: { mountainGuardArrayNexus: [300, 1580], formationHall: [640, 1210], zhenPeakHall: [430, 770] },
    stairs: [
      ['mountainGuardArrayNexus', 'formationHall'],
      ['formationHall', 'zhenPeakHall'],
    ],
  },
} as const satisfies Record<string, SectGround>;
