export interface BeastTideGroup {
  id: string;
  seed: number;
  speciesName: string;
  leaderId: string;
  leaderRealm: number;
  minionIds: string[];
  combatPower: number;
  routeCellIds: string[];
  routeIndex: number;
  currentCellId: string;
  moveStartedAtMonth: number;
  nextMoveAtMonth: number;
  status: 'omen' | 'marching' | 'engaged' | 'defeated' | 'escaped';
  engagedTaskId?: string;
  engagementKind?: 'defense' | 'intercept';
  rewardGranted: boolean;
}

export interface BeastTideEvent {
  id: string;
  seed: number;
  scale: 'small' | 'large';
  noticeAcknowledged?: boolean;
  /** Mirrors `noticeAcknowledged` for a large tide; older saves have only this flag. */
  largeNoticeAcknowledged?: boolean;
  sectLevelSnapshot: number;
  createdAtMonth: number;
  beginsAtMonth: number;
  status: 'omen' | 'active';
  groups: BeastTideGroup[];
}

export interface WorldBeastTideState {
  activeEvent: BeastTideEvent | null;
  scheduleRuleVersion: number;
  /** 0 while none is scheduled, like `nextLargeEventAtMonth`. */
  nextSmallEventAtMonth: number;
  nextLargeEventAtMonth: number;
  /** A tide fell due while the territory was too small to attack. */
  waitingForTerritory: boolean;
  sequence: number;
}

export function createInitialWorldBeastTideState(): WorldBeastTideState {
  return {
    activeEvent: null,
    scheduleRuleVersion: 3,
    nextSmallEventAtMonth: 0,
    nextLargeEventAtMonth: 0,
    waitingForTerritory: false,
    sequence: 1,
  };
}
