import type { JourneyPlan } from '../../growth/journeys/departure';
import type { MemberScreen } from '../MemberScreen';

/** The choices in the journey dialog. Its sub-popups carry them along, so that they can return to it. */
export interface JourneyForm extends JourneyPlan {
  readonly screen: MemberScreen;
  readonly memberId: string;
  readonly isBatch: boolean;
}
