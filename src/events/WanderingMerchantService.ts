// Not built yet: the wandering merchant; until then he never comes.

export class WanderingMerchantService {
  static ensureStarted(): void {}
}
