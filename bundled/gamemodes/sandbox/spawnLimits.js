/** How many things of a kind one player may have, however much room the world has. */
const OWN_LIMIT = 200;
const LABELS = { spawns: 'spawns', lamps: 'lamps', npcs: 'NPCs' };

/**
 * How many things of each kind a spawn entry consists of.
 * @param {ReturnType<import('../../js/sdk/modes.js').GameMode['game']['sandbox']['entry']>} entry
 */
export function sizeOf({ kind, previewObject, previewAssembly }) {
  const objects = previewAssembly?.parts.map(({ definition }) => definition) ?? [previewObject];
  return {
    spawns: objects.length,
    lamps: objects.filter((object) => object?.components.light).length,
    npcs: kind === 'npc' ? 1 : 0,
  };
}

/** Shares what the world can hold equally among the builders. */
export class SpawnLimits {
  constructor({ objects, lights, npcs }, builders) {
    this.world = { spawns: objects, lamps: lights, npcs };
    this.builders = builders;
  }

  /** What a builder has and may have of one kind. */
  of(kind, builder) {
    const builders = [...this.builders.values()];
    const world = this.world[kind];
    const used = builder.count(kind);
    const room = builders.reduce((left, other) => left - other.count(kind), world) + used;
    const share = Math.min(OWN_LIMIT, Math.max(1, Math.floor(world / builders.length)));
    return { label: LABELS[kind], used, limit: Math.min(share, room), share, world };
  }

  /** The same, of the kind that runs out first when spawning things of this size. */
  tightest(size, builder) {
    const limits = Object.keys(LABELS).flatMap((kind) => (size[kind] > 0 ? this.of(kind, builder) : []));
    return limits.reduce((least, each) => (each.limit - each.used < least.limit - least.used ? each : least));
  }

  /** Why a builder can't spawn a thing of this size; empty if they can. */
  problem(size, builder) {
    const kind = Object.keys(LABELS).find((kind) => {
      const { used, limit } = this.of(kind, builder);
      return size[kind] > 0 && used + size[kind] > limit;
    });
    if (!kind) return '';
    const { label, used, limit, share, world } = this.of(kind, builder);
    if (used < limit) return `This takes ${size[kind]} ${label}, and you have room for ${limit - used}`;
    if (limit < share)
      return `The world's ${world} ${label} are all in use; other players must clean up first`;
    // Each player who joins makes the shares smaller.
    const more = used > share ? 'more than ' : '';
    const shared =
      share === world ? 'all that the world can hold' : `${more}your share of the world's ${world}`;
    const whose = share === OWN_LIMIT ? '' : `, ${shared}`;
    return `You have ${used} ${label}${whose}; undo or clean up first`;
  }
}
