/** The five crafts that a person of another force can be best at, in the order in which they are drawn. */
export const NPC_SPECIALTIES = Object.freeze(['wudao', 'dandao', 'lianqi', 'zhenfa', 'fulu'] as const);
export type NpcSpecialty = (typeof NPC_SPECIALTIES)[number];
