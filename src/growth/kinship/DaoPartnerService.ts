// Not built yet: dao partners; until then nobody pairs.

export class DaoPartnerService {
  static ensureStarted(): void {}
}
