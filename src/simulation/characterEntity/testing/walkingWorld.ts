// A minimal world for character tests: terrain and static geometry only.
import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import type { RideableBoat } from '#simulation/characters/rideables.ts';
import type {
  CharacterEvents,
  CharacterModel,
  CharacterRules,
  CharacterWorld,
} from '../../characters/characterWorld.ts';
import type { HurtInfo } from '../../characters/damageInfo.ts';
import type { AttackEvents, BulletHit, CombatWorld } from '../../combat/combatWorld.ts';
import type { CharacterInput } from '../../controls/characterInput.ts';
import { ControlRegistry } from '../../controls/controlRegistry.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../../map/mapRecord.ts';
import { MapRays } from '../../rays/mapRays.ts';
import { TestWorld } from '../../testing/testWorld.ts';
import type { Actor, StaticHit } from '../../world.ts';
import { Character, type CharacterOptions } from '../character.ts';

const STEP = 1 / 60;

const unknownRole = (id: string): never => {
  throw new Error(`Unknown role: ${id}`);
};

export class WalkingWorld extends TestWorld<CharacterEvents & AttackEvents> implements CombatWorld {
  declare characters: never[];
  modeClass: CharacterRules | undefined;
  mode: CharacterWorld['mode'];
  friendlyFire = false;
  packages: CharacterWorld['packages'] = {
    bodies: new BodyRegistry(),
    controls: new ControlRegistry(),
    roles: { resolve: unknownRole, validateRole: unknownRole },
  };
  viewer: object | undefined;
  /** The water level. */
  water = -Infinity;
  readonly hurt: HurtInfo[] = [];
  readonly died: Actor[] = [];
  readonly boats: RideableBoat[] = [];
  readonly effects = { burst: () => {}, shot: () => {} };
  // Attacks reach nothing here: they are tested in a whole world.
  readonly projectiles = { spawn: () => {}, gravityOf: () => 0 };
  readonly ordnance = { fire: () => {} };
  readonly pickups: CharacterWorld['pickups'] = { drop: () => {} };
  readonly factions: CharacterWorld['factions'] = { onHurt: () => {} };
  override readonly presentation = {
    node: () => new Object3D(),
    character: (): CharacterModel => ({ group: new Object3D(), setHeld: () => {} }),
  };

  readonly #rays = new MapRays(this.map);

  override rayStatic(origin: V, direction: V, range: number): StaticHit | undefined {
    return this.#rays.first(origin, direction, range);
  }

  /** Creates an idle character standing at the point. */
  character(x = 0, z = 0, y = 0, options: Partial<CharacterOptions> = {}): Character {
    const actor = new Character(this, { team: 'neutral', shirt: 0xffffff, ...options });
    actor.placeOnGround(new V(x, y, z));
    return actor;
  }

  /** Steps a character with the given input for some seconds. */
  act(actor: Character, seconds: number, input: Partial<CharacterInput> = {}, dt = STEP): Character {
    actor.input = { moveX: 0, moveY: 0, sprint: false, aim: false, crouch: false, ...input };
    for (let n = Math.round(seconds / dt); n > 0; n--) {
      this.time += dt;
      actor.update(dt);
      actor.updateHitbox();
    }
    return actor;
  }

  groundHeight(x: number, z: number, fromY = Infinity): number {
    const reach = fromY + CHARACTER.stepUp;
    let height = this.map.heightAt(x, z);
    for (const floor of this.map.staticMeshes?.heights(x, z) ?? []) {
      if (floor > height && floor <= reach) height = floor;
    }
    for (const { rect, top } of this.map.platformsAt(x, z)) {
      if (top > height && top <= reach && rect.contains(x, z)) height = top;
    }
    return height;
  }

  /** Here, the tops of obstacles carry nobody. */
  landingHeight(x: number, z: number, fromY: number): number {
    return this.groundHeight(x, z, fromY);
  }

  waveHeight(): number {
    return this.water;
  }

  pushOut(pos: V, height = CHARACTER.height, radius = CHARACTER.radius): void {
    this.map.staticMeshes?.pushOut(pos, height, radius, CHARACTER.stepUp);
    this.pushCircle(pos, radius, pos.y + 0.05, pos.y + height);
  }

  /** Ignores triangle meshes; only `pushOut` handles those. */
  pushCircle(pos: V, radius: number, y0: number, y1: number): void {
    for (const { rect, minY, maxY } of this.map.solidsAt(pos.x, pos.z)) {
      if (y0 < maxY && y1 > minY) rect.pushOutCircle(pos, radius);
    }
    for (const { x, z, r, top } of this.map.collidersAt(pos.x, pos.z)) {
      const away = Math.hypot(pos.x - x, pos.z - z);
      if (y0 >= top || away >= r + radius || away <= 0.001) continue;
      pos.x = x + ((pos.x - x) / away) * (r + radius);
      pos.z = z + ((pos.z - z) / away) * (r + radius);
    }
  }

  pushOutOfVehicles(): void {}

  canOccupyHeight(
    { pos, radius = CHARACTER.radius }: Pick<Actor, 'pos' | 'radius'>,
    height: number,
  ): boolean {
    const isOver = (bottom: number): boolean => bottom > pos.y + 0.1 && bottom < pos.y + height + 0.03;
    return !(
      this.map
        .solidsAt(pos.x, pos.z)
        .some(({ rect, minY }) => isOver(minY) && rect.contains(pos.x, pos.z, radius)) ||
      this.map
        .platformsAt(pos.x, pos.z)
        .some(({ rect, top }) => isOver(top - PLATFORM_THICKNESS) && rect.contains(pos.x, pos.z, radius)) ||
      this.map.staticMeshes?.fits(pos.x, pos.z, pos.y, height, radius, CHARACTER.stepUp) === false
    );
  }

  hitscan(origin: V, direction: V, distance: number): BulletHit {
    return { point: origin.clone().addScaledVector(direction, distance), distance };
  }

  lineOfSight(): boolean {
    return true;
  }

  onShot(): void {}

  findLanding(): undefined {}

  navigationFor(): { nav: object; paths: object } {
    return { nav: this, paths: this };
  }

  openSpot(x: number, z: number, y: number): Vector3Like {
    return { x, y, z };
  }

  onCharacterHurt(_character: Actor, _attacker: Actor | undefined, hit: HurtInfo): void {
    this.hurt.push(hit);
  }

  onCharacterDied(character: Actor): void {
    this.died.push(character);
  }
}

export const walkingWorld = (map: BuiltMap): WalkingWorld => new WalkingWorld(map);
