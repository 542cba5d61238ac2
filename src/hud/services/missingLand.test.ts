/*
 * Checks that monthly events go on when the map has no land data: an envoy's request still expires
 * and the wanderers' next check still moves on.
 */
import { expect, it, vi } from 'vitest';
import { type DiplomaticRequest, diplomaticAffairSection } from '../../events/trade/DiplomaticAffairSection';
import { wanderingCultivatorSection } from '../../events/visitors/WanderingCultivatorSection';
import { passMonths, startGame } from '../../testing';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';

// In a file of its own, since services that an earlier game has started go on in the next one.
it('envoys and wanderers keep their times although the land can’t be loaded', async () => {
  // Reports completion without loading anything, so callers go on while `shared` stays null.
  vi.spyOn(WorldMapCellData.prototype, 'load').mockImplementation(done => done());
  await startGame();
  // Holds only some of a request's fields, hence the cast. It expires in month 1, within the two
  // months that pass.
  const request = { id: 'request', forceId: listForces()[0].id, kind: 'visit', expiresAtMonth: 1 };
  diplomaticAffairSection.state.requests.push(request as DiplomaticRequest);
  wanderingCultivatorSection.state.nextCheckAtMonth = 1;
  await passMonths(2);
  expect(WorldMapCellData.shared).toBeNull();
  expect(diplomaticAffairSection.state.requests).toEqual([]);
  // The check due in month 1 has set the next one twelve months later: 1 + 12 = 13.
  expect(wanderingCultivatorSection.state.nextCheckAtMonth).toBe(13);
});
