/** How many things of a kind one player may have, however much room the world has. */
const OWN_LIMIT = 200;
/** Of what the world can hold, the part that is left to players who have little. */
const RESERVED = 1 / 3;
/** Of the last ones, everyone gets only one: otherwise four players could use up all lamps. */
const LAST_ONES = 8;
const LABELS = { spawns: 'spawn', lamps: 'lamp', npcs: 'NPC' };

const labelFor = (kind, count) => LABELS[kind] + (count === 1 ? '' : 's');
const amount = (kind, count) => `${count} ${labelFor(kind, count)}`;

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

/**
 * On a server, everyone may use the free room until two thirds of what the world can hold are in use. Then only players who
 * have no more than what is left can go on, and at the end only those who have none. So whoever comes later finds room, and
 * needs no share of those who don't build. The things of players who are gone don't count: they make room when it is needed.
 */
export class SpawnLimits {
  constructor({ objects, lights, npcs }, builders) {
    this.world = { spawns: objects, lamps: lights, npcs };
    this.builders = builders;
  }

  /** What a builder has and may have of one kind, and how much the world has left. */
  of(kind, builder) {
    const world = this.world[kind];
    const used = builder.count(kind);
    const present = [...this.builders.values()].filter(({ isAbsent }) => !isAbsent);
    const left = present.reduce((left, each) => left - each.count(kind), world);
    const room = left + used;
    // Nobody joins the player of a local game.
    const isAlone = [...this.builders.keys()].every(({ local }) => local);
    const late = Math.max(1, Math.min(Math.ceil(room / 2), room - LAST_ONES));
    const fair = isAlone ? room : Math.max(room - Math.floor(world * RESERVED), Math.min(room, late));
    const limit = Math.max(used, Math.min(OWN_LIMIT, fair));
    return { label: labelFor(kind, limit), used, limit, left };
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
    const { used, limit, left } = this.of(kind, builder);
    const world = this.world[kind];
    if (used < limit) return `This takes ${amount(kind, size[kind])}, and you have room for ${limit - used}`;
    if (used === 0)
      return `The world's ${amount(kind, world)} are all in use; other players must clean up first`;
    let reason = '';
    if (used === world) reason = ', all that the world can hold';
    else if (left <= 0) reason = `, and all ${world} in the world are in use`;
    else if (used < OWN_LIMIT) reason = ', and the last ones are for players with fewer';
    return `You have ${amount(kind, used)}${reason}; undo or clean up first`;
  }

  /** Removes the oldest things of absent players until the world can hold one more of this size. */
  makeRoom(size) {
    const builders = [...this.builders.values()];
    for (const kind of Object.keys(LABELS)) {
      const isFull = () =>
        builders.reduce((sum, each) => sum + each.count(kind), size[kind]) > this.world[kind];
      for (const builder of builders) while (builder.isAbsent && isFull() && builder.removeOldest(kind));
    }
  }
}
