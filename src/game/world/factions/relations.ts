/** The relation of one faction toward another. */
export const RELATIONS = Object.freeze(['ally', 'neutral', 'hostile'] as const);
export type Relation = (typeof RELATIONS)[number];

export const isRelation = (value: unknown): value is Relation => RELATIONS.includes(value as Relation);

export const FACTIONS = Object.freeze({
  /** For factions without a defined relation, and for characters without a faction. */
  defaultRelation: 'neutral',
  grudgeSeconds: 30,
  /** Maximum distance of a witness from the victim, in metres along each axis. */
  witnessRadius: 60,
} as const);
