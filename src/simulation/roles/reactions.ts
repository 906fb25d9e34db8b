/** How a role reacts to others. The first two never fight. */
export const REACTIONS = Object.freeze(['flee', 'surrender', 'defend', 'protect', 'attack'] as const);
export type Reaction = (typeof REACTIONS)[number];

export const CALM_REACTIONS: readonly Reaction[] = Object.freeze(REACTIONS.slice(0, 2));
