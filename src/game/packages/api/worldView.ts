import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { NavGrid } from '#simulation/navigation/navGrid.ts';
import type { Factions } from '../../world/factions.ts';
import type { World } from '../../world/world.ts';

/** What packages may ask of the world. It answers with what is there now; nothing of it is to be changed. */
export interface WorldView {
  /** Simulated seconds. */
  readonly time: number;
  readonly playing: boolean;
  readonly characters: Character[];
  /** The body of whoever this machine draws the game for. */
  readonly player: Character | undefined;
  readonly modeId: string | undefined;
  readonly map: Pick<BuiltMap, 'interest' | 'spawnPoints' | 'districts' | 'benches' | 'center'> &
    Pick<BuiltMap, 'places' | 'districtsTagged' | 'heightAt'>;
  /** Where people can walk. */
  readonly nav: Pick<NavGrid, 'nearestOpen' | 'clear' | 'walkable'>;
  readonly groundHeight: World['groundHeight'];
  readonly openSpot: World['openSpot'];
  readonly lineOfSight: World['lineOfSight'];
  /** Whether something fixed stands within the range along a unit direction. */
  blocked(origin: V, direction: V, range: number): boolean;
  /** By the rules of the mode, else by those of the factions. */
  areEnemies(a: Character, b: Character): boolean;
  readonly factions: Pick<Factions, 'relation' | 'of' | 'holdsGrudge'>;
  /** Who lives within some metres on the ground, at whatever height. */
  near(pos: Pick<V, 'x' | 'z'>, r: number, filter?: (character: Character) => boolean): Character[];
}

/** A mode may have a say in who fights whom. */
interface Judge {
  areEnemies?(a: Character, b: Character): boolean;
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
    groundHeight: (x, z, fromY) => world.groundHeight(x, z, fromY),
    openSpot: (x, z, y) => world.openSpot(x, z, y),
    lineOfSight: (a, b) => world.lineOfSight(a, b),
    blocked: (origin, direction, range) => world.rayStatic(origin, direction, range) !== undefined,
    areEnemies: (a, b) => (world.mode as Judge | undefined)?.areEnemies?.(a, b) ?? factions.isTarget(a, b),
    factions: Object.freeze<WorldView['factions']>({
      relation: (a, b) => factions.relation(a, b),
      of: (who) => factions.of(who),
      holdsGrudge: (a, b) => factions.holdsGrudge(a, b),
    }),
    near: (pos, r, filter = () => true) =>
      world.characters.filter((character) => {
        if (!character.alive || character.removed) return false;
        const [dx, dz] = [Math.abs(character.pos.x - pos.x), Math.abs(character.pos.z - pos.z)];
        return dx <= r && dz <= r && Math.hypot(dx, dz) <= r && filter(character);
      }),
  });
}
