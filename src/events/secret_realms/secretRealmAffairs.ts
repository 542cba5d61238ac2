/*
 * Presents each current secret realm round as an entry in the affairs list. listOpen derives the
 * entries from the opening and the player's party, so no separate record has to be kept in step.
 * An entry carries just the realm's id, from which describe looks up the realm and its opening
 * again to build the texts.
 */
import type { AffairSource, OpenAffair } from '../affairs/AffairSource';
import { describeLateArrival, findLateArrival } from './arrival';
import { findRealm, listCurrentRounds, realmChanges } from './realmState';
import type { SecretRealmParty, SecretRealmRound } from './SecretRealm';
import {
  getCurrentOpening,
  getPlayerParty,
  getSecretRealmCeiling,
  hasUnseenResult,
  SECRET_REALM_ATTRIBUTE_NAMES,
  SECRET_REALM_NOTICE_MONTHS,
  secretRealmCeilingName,
  secretRealmDate,
} from './WorldSecretRealmRules';

const STAGES: Readonly<Record<SecretRealmParty['state'], string>> = {
  travelling: '队伍赴会中',
  waiting: '洞口候场',
  choosing: '选择入境成员',
  training: '秘境修炼中',
  returning: '结算返宗',
  returned: '查看洗炼结果',
};

const PENDING = { priority: 'urgent', status: 'pending' } as const;
const ACTIVE = { priority: 'normal', status: 'active' } as const;

function findAffair({ realm, opening }: SecretRealmRound): OpenAffair | null {
  const { notified, evaluated, opensAt } = opening;
  const party = getPlayerParty(opening);
  const createdAtMonth = opensAt - SECRET_REALM_NOTICE_MONTHS;
  const affair = { sourceId: realm.id, category: 'opportunity', createdAtMonth } as const;
  // Without a party the entry is an invitation: it appears once notified, goes when the places are
  // evaluated, and expires at the opening month.
  if (!party) return notified && !evaluated ? { ...affair, ...PENDING, expiresAtMonth: opensAt } : null;
  // A returned party keeps its entry open until the player has seen the result.
  if (party.state === 'returned' && !hasUnseenResult(opening)) return null;
  // Choosing entrants is the one party state that waits for the player, hence urgent and pending.
  return { ...affair, ...(party.state === 'choosing' ? PENDING : ACTIVE), taskId: party.taskId };
}

export const SECRET_REALM_AFFAIRS: AffairSource<'world_secret_realm'> = {
  kind: 'world_secret_realm',
  watch: requestRefresh => realmChanges.add(requestRefresh),
  listOpen: () => listCurrentRounds().flatMap(round => findAffair(round) ?? []),
  describe({ sourceId }) {
    const realm = findRealm(sourceId);
    if (!realm) return null;
    const opening = getCurrentOpening(realm);
    // The opening can be absent, in which case the stage falls back to the preview text and the
    // date to month 0.
    const party = opening && getPlayerParty(opening);
    const stage = party ? STAGES[party.state] : '开启预告';
    const lateArrival = opening && !party && findLateArrival({ realm, opening });
    return {
      realm,
      categoryName: '秘境',
      title: realm.name,
      source: '天地机缘',
      description: `此境固定洗炼${SECRET_REALM_ATTRIBUTE_NAMES[realm.attribute]}，当前属性越低，提升越多。`,
      details: [
        `入境限制：${secretRealmCeilingName(getSecretRealmCeiling(realm, opening))}`,
        `本轮开启：${secretRealmDate(opening?.opensAt ?? 0)}`,
        '每宗最多5人赴会，开启时评定1～3个名额',
        ...(lateArrival ? [describeLateArrival(lateArrival)] : []),
      ],
      stageText: stage,
      progressText: stage,
    };
  },
};
