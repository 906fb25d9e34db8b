import type { V } from '#core/vector.ts';
import type { Factions } from '#game/world/factions/factions.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { NavGrid } from '#simulation/navigation/navGrid.ts';
import type { World } from '../../world/world.ts';

/** A package's live, read-only view of the world. */
export interface WorldView {
  /** Simulated seconds. */
  readonly time: number;
  readonly playing: boolean;
  readonly characters: Character[];
  /** The local viewer's character. */
  readonly player: Character | undefined;
  readonly modeId: string | undefined;
  readonly map: Pick<BuiltMap, 'interest' | 'spawnPoints' | 'districts' | 'benches' | 'center'> &
    Pick<BuiltMap, 'places' | 'districtsTagged' | 'heightAt'>;
  /** The navigation grid for humans. */
  readonly nav: Pick<NavGrid, 'nearestOpen' | 'clear' | 'walkable'>;
  /** A number in [0, 1) from the world's seeded generator. */
  random(): number;
  readonly groundHeight: World['groundHeight'];
  readonly openSpot: World['openSpot'];
  readonly lineOfSight: World['lineOfSight'];
  /** Whether a ray with a unit direction hits static geometry within the range. */
  blocked(origin: V, direction: V, range: number): boolean;
  /** Decided by the mode if it has the hook, else by the factions. */
  areEnemies(a: Character, b: Character): boolean;
  readonly factions: Pick<Factions, 'relation' | 'of' | 'holdsGrudge'>;
  /** The living characters within a horizontal radius in metres, at any height. */
  near(pos: Pick<V, 'x' | 'z'>, r: number, filter?: (character: Character) => boolean): Character[];
}

export function createWorldView(world: World): WorldView {
  const { map, nav, factions } = world;
  return Object.freeze<WorldView>({
    get time() {
      return world.time;
    },
    get playing() {
      return world.playing;
    },
    get characters() {
      return [...world.characters];
    },
    get player() {
      return world.player;
    },
    get modeId() {
      return world.modeId;
    },
    map: Object.freeze<WorldView['map']>({
      get interest() {
        return map.interest;
      },
      get spawnPoints() {
        return map.spawnPoints;
      },
      get districts() {
        return map.districts;
      },
      get benches() {
        return map.benches;
      },
      get center() {
        return map.center;
      },
      places: (name) => map.places(name),
      districtsTagged: (tag) => map.districtsTagged(tag),
      heightAt: (x, z) => map.heightAt(x, z),
    }),
    nav: Object.freeze<WorldView['nav']>({
      nearestOpen: (x, z, r, y) => nav.nearestOpen(x, z, r, y),
      clear: (x0, z0, x1, z1, y0, y1) => nav.clear(x0, z0, x1, z1, y0, y1),
      walkable: (x, z, y) => nav.walkable(x, z, y),
    }),
    random: () => world.random(),
    groundHeight: (x, z, fromY) => world.groundHeight(x, z, fromY),
    openSpot: (x, z, y) => world.openSpot(x, z, y),
    lineOfSight: (a, b) => world.lineOfSight(a, b),
    blocked: (origin, direction, range) => world.rayStatic(origin, direction, range) !== undefined,
    areEnemies: (a, b) => world.mode?.areEnemies?.(a, b) ?? factions.isTarget(a, b),
    factions: Object.freeze<WorldView['factions']>({
      relation: (a, b) => factions.relation(a, b),
      of: (who) => factions.of(who),
      holdsGrudge: (a, b) => factions.holdsGrudge(a, b),
    }),
    near: (pos, r, filter) =>
      world.characters.filter((character) => {
        const dx = Math.abs(character.pos.x - pos.x);
        const dz = Math.abs(character.pos.z - pos.z);
        if (!(dx <= r && dz <= r) || !character.alive || character.removed) return false;
        return Math.hypot(dx, dz) <= r && (!filter || filter(character));
      }),
  });
}
