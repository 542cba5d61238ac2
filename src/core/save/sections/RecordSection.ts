export type RecordTab = 'recent' | 'major';
export type RecordCategory = 'shanmen' | 'disciple' | 'affair' | 'economy' | 'force';

/** One event of the chronicle: its text is made from code and arguments when it is shown. */
export interface RecordEntry {
  id: string;
  tab: RecordTab;
  category: RecordCategory;
  totalMonths: number;
  code: string;
  args: string[];
}

export interface RecordLogState {
  recent: RecordEntry[];
  major: RecordEntry[];
  sequence: number;
}

/** An empty chronicle, or one that begins with the founding of a named sect. */
export function createInitialRecordLogState(setup?: { sectName?: string } | null): RecordLogState {
  const sectName = typeof setup?.sectName === 'string' ? setup.sectName.trim() : '';
  if (!sectName) return { recent: [], major: [], sequence: 1 };
  return {
    recent: [],
    major: [
      {
        id: 'record_1',
        tab: 'major',
        category: 'shanmen',
        totalMonths: 0,
        code: 'sect_founded',
        args: [sectName],
      },
    ],
    sequence: 2,
  };
}
