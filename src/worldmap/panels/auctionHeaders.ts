/*
 * Builds the member, title, subtitle and status lines for a person travelling because of the
 * current auction. The request names one of two travellers, and each is described from its own
 * expedition within the same event. The result is null without an auction, or when the sect has no
 * representative on the way.
 */
import type { AuctionEvent } from '../../events/auction/AuctionEvent';
import { WorldAuctionService } from '../../events/auction/WorldAuctionService';
import { DiplomaticAffairService } from '../../events/trade/DiplomaticAffairService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { WorldMemberInfoContext } from '../../tasks/screens/team/Party';
import { listForcePeople } from '../../tasks/screens/team/parties';

/** The host's envoy who brings the invitation, or the sect's representative. */
export type AuctionTraveller = 'invitation' | 'player';

interface Description {
  /** Null when the person is no longer on any roster. */
  readonly member: DiscipleRecord | null;
  readonly context: WorldMemberInfoContext;
}

/**
 * Statuses missing here read as still delivering the invitation.
 */
const ENVOY_STATUS: Readonly<Record<string, string>> = { returning: '返程途中', waiting: '驻留山门' };
/**
 * Looked up by the status of the auction itself, whereas the envoy's text depends on the
 * invitation's expedition.
 */
const REPRESENTATIVE_STATUS: Readonly<Record<string, string>> = {
  bidding: '会场竞拍',
  returning: '返宗途中',
};

function describeEnvoy({ hostForceId, hostName, invitationExpedition }: AuctionEvent): Description {
  const { envoyMemberId, envoyName, status } = invitationExpedition;
  // The default turns an empty result into null. The title still works then, because the envoy's
  // name comes from the expedition and not from the roster.
  const [member = null] = listForcePeople(hostForceId, [envoyMemberId]);
  const profile = DiplomaticAffairService.getEnvoyProfile(hostForceId, envoyMemberId);
  return {
    member,
    context: {
      title: `${envoyName} · 送函使者`,
      subtitle: `${hostName} · 商会拍卖邀请`,
      status: ENVOY_STATUS[status] ?? '送函途中',
      summary: profile
        ? `${profile.age}岁　${profile.spiritRootName}\n${profile.realmName}　外务${profile.externalAffairs}`
        : undefined,
    },
  };
}

function describeRepresentative({ playerExpedition, venueName, status }: AuctionEvent): Description | null {
  // A lost expedition counts as having no representative.
  if (!playerExpedition || playerExpedition.isLost) return null;
  // The record can be missing, in which case the title falls back to a generic name.
  const member = DiscipleRepository.getById(playerExpedition.memberId);
  return {
    member,
    context: {
      title: `${member?.name ?? '本宗代表'} · 赴会代表`,
      subtitle: `${venueName} · 本宗赴会`,
      status: REPRESENTATIVE_STATUS[status] ?? '赴会途中',
    },
  };
}

/** Null when the current auction has no such traveller. */
export function describeAuctionTraveller(traveller: AuctionTraveller): Description | null {
  const auction = WorldAuctionService.getCurrentEvent();
  if (!auction) return null;
  return traveller === 'invitation' ? describeEnvoy(auction) : describeRepresentative(auction);
}
