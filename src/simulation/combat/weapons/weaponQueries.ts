// How modes and tools preview and fire a character's gun.
import type { Projectile } from '#content/stock/items/itemDefinition.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { Attacker, BulletHit } from '../combatWorld.ts';
import { hitZone } from '../hitZones.ts';
import { canAttack } from './attack.ts';
import { firingEmitters, type HeldGun, isGun, projectileOf } from './emitters.ts';
import { fireGun, overCover } from './fire.ts';
import { aimedPoint, traceWeapon, type WeaponTrace } from './traceWeapon.ts';

type Coordinates = Pick<V, 'x' | 'y' | 'z'>;

export interface WeaponAim {
  /** Defaults to the look direction. */
  readonly direction?: Coordinates | undefined;
  /** The point that shots converge on; defaults to the first thing along the direction. */
  readonly target?: Coordinates | undefined;
}

/** The predicted shot of one emitter, without spread. */
export interface ShotPreview {
  readonly origin: Vector3Tuple;
  readonly direction: Vector3Tuple;
  /** The path, starting at the muzzle. */
  readonly points: Vector3Tuple[];
  readonly projectile: boolean;
  readonly blocked: boolean;
  /** What lies on the straight line from the muzzle, also for projectiles. */
  readonly hit: {
    readonly point: Vector3Tuple;
    readonly distance: number;
    readonly kind: (typeof TARGET_KINDS)[number] | 'world';
    readonly zone: string | undefined;
  };
}

const TARGET_KINDS = ['character', 'vehicle', 'boat', 'prop'] as const;
const STEP_SECONDS = 1 / 60;
const MAX_STEPS = 600;
/** Metres. */
const HIT_EPSILON = 0.001;

export function previewWeapon(shooter: Attacker, options: WeaponAim = {}): ShotPreview[] {
  const gun = heldGun(shooter);
  const aim = aimOf(shooter, options);
  const target = targetOf(options) ?? aimedPoint(shooter, aim);
  const projectile = projectileOf(gun.def);
  return firingEmitters(gun).map((emitter) => {
    const trace = overCover(shooter, target, traceWeapon(shooter, aim, target, emitter));
    const { muzzle, direction, blocked } = trace;
    const hit: BulletHit = trace.hit ?? shooter.world.hitscan(muzzle, direction, gun.def.range, shooter);
    const path =
      projectile && !blocked ? trajectory(shooter, projectile, trace, gun.def.range) : [hit.point.toArray()];
    return {
      origin: muzzle.toArray(),
      direction: direction.toArray(),
      points: [muzzle.toArray(), ...path],
      projectile: projectile !== undefined,
      blocked,
      hit: {
        point: hit.point.toArray(),
        distance: hit.distance,
        kind: TARGET_KINDS.find((kind) => hit[kind]) ?? 'world',
        zone: hit.character && hitZone(hit.character, hit.point, direction),
      },
    };
  });
}

/** Pulls the trigger once. Returns whether the gun fired. */
export function fireWeapon(shooter: Attacker, options: WeaponAim = {}): boolean {
  heldGun(shooter);
  return canAttack(shooter) && fireGun(shooter, aimOf(shooter, options), targetOf(options));
}

function heldGun({ item }: Attacker): HeldGun {
  if (!isGun(item)) throw new Error('Equip a gun first');
  return item;
}

const finiteVector = ({ x, y, z }: Coordinates): V | undefined =>
  [x, y, z].every(Number.isFinite) ? new V(x, y, z) : undefined;

function aimOf(shooter: Attacker, { direction }: WeaponAim): V {
  const aim = finiteVector(direction ?? shooter.lookDir(new V()));
  if (!aim || aim.lengthSq() < 1e-8) throw new Error('Weapon aim needs a nonzero finite direction');
  return aim.normalize();
}

function targetOf({ target }: WeaponAim): V | undefined {
  if (!target) return undefined;
  const point = finiteVector(target);
  if (!point) throw new Error('Invalid weapon target');
  return point;
}

/** The projectile's positions step by step, until it hits something or leaves the range. */
function trajectory(
  shooter: Attacker,
  projectile: Projectile,
  trace: WeaponTrace,
  range: number,
): Vector3Tuple[] {
  const { speed, gravity = PHYSICS.ordnanceGravity } = projectile;
  const position = trace.muzzle.clone();
  const velocity = trace.direction.clone().multiplyScalar(speed);
  const direction = new V();
  const points: Vector3Tuple[] = [];
  while (points.length < MAX_STEPS && position.distanceTo(trace.muzzle) <= range) {
    velocity.y -= gravity * STEP_SECONDS;
    const length = velocity.length() * STEP_SECONDS;
    const hit = shooter.world.hitscan(position, direction.copy(velocity).normalize(), length, shooter);
    if (hit.distance < length - HIT_EPSILON) return [...points, hit.point.toArray()];
    points.push(position.addScaledVector(velocity, STEP_SECONDS).toArray());
  }
  return points;
}
