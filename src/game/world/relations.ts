/** How one side sees another. */
export const RELATIONS = Object.freeze(['ally', 'neutral', 'hostile'] as const);
export type Relation = (typeof RELATIONS)[number];

export const isRelation = (value: unknown): value is Relation => RELATIONS.includes(value as Relation);

export const FACTIONS = Object.freeze({
  /** Between sides that say nothing of each other, and for who has no side. */
  defaultRelation: 'neutral',
  /** How long a grudge lasts. */
  grudgeSeconds: 30,
  /** Metres from a victim, to each side, within which others notice. */
  witnessRadius: 60,
} as const);
