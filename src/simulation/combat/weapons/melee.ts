import { clamp, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState, Swing } from '../../characters/characterState.ts';
import { emitGuarded } from '../../emitGuarded.ts';
import { MAX_DAMAGE } from '../../endlessDamage.ts';
import type { Attacker } from '../combatWorld.ts';
import { takeDamage } from '../takeDamage.ts';

type MeleeWeapon = Swing['def'];

/** Metres that the attacker's eyes may be below a target's feet, and above its head; taller bodies reach down. */
const VERTICAL_REACH = { below: 0.3, above: 1.6 };
/** Metres within which a target is hit whatever the facing. */
const POINT_BLANK = 0.6;
/** The hit's height as fractions of the target's: of a level swing, and its limits. */
const HIT_HEIGHT = { level: 0.72, min: 0.05, max: 0.97 };
/** Metres by which looking down or up moves the hit, at most. */
const AIM_OFFSET = { down: -0.7, up: 0.45 };
const KNOCKBACK_LIFT = 0.25;
const PROP_IMPULSE_PER_KNOCKBACK = 6;

/** Begins a swing of the held weapon. Returns false if it is no melee weapon. */
export function startSwing(character: Attacker): boolean {
  const { def } = character.item;
  if (def.kind !== 'melee') return false;
  character.swing = { def, t: 0, hit: false };
  character.cooldown = def.swing;
  emitGuarded(character.world, 'swing', { character, item: def });
  return true;
}

/** Ends a swing whose weapon is no longer in hand. */
export function updateSwing(character: Attacker, dt: number): void {
  const { swing, item, seated } = character;
  if (!swing) return;
  if (seated || swing.def !== item.def) {
    character.swing = undefined;
    return;
  }
  swing.t += dt;
  if (swing.t >= swing.def.swing) character.swing = undefined;
  if (swing.hit || swing.t < swing.def.hitAt) return;
  swing.hit = true;
  if (character.alive) meleeHit(character, swing.def);
}

/** Lands a blow on the nearest character within the weapon's arc, or else on the scenery. */
export function meleeHit(character: Attacker, weapon: MeleeWeapon): void {
  const eye = character.eyeWorld(new V());
  const look = character.lookDir(new V());
  const yaw = character.worldYaw();
  const forward = new V(-Math.sin(yaw), 0, -Math.cos(yaw));
  const nearest = nearestInArc(character, weapon, { origin: eye, direction: forward });
  if (!nearest) {
    hitScenery(character, weapon, eye, look);
    return;
  }
  const { target } = nearest;
  const { hitBase, hitTop } = target;
  const height = hitTop - hitBase.y;
  const distance = Math.max(nearest.distance, POINT_BLANK);
  const aimed = HIT_HEIGHT.level * height + clamp(look.y * distance, AIM_OFFSET.down, AIM_OFFSET.up);
  const pos = hitBase.clone();
  pos.y += clamp(aimed, HIT_HEIGHT.min * height, HIT_HEIGHT.max * height);
  const push = forward.setY(KNOCKBACK_LIFT).normalize();
  takeDamage(target, weapon.damage, pos, character, push, weapon.knockback, { kind: 'melee' });
  emitGuarded(character.world, 'meleeHit', { character, target, item: weapon, pos });
}

/** Returns the target, and how far from the eye the attacker sees it. */
function nearestInArc(
  attacker: Attacker,
  { range, arc }: MeleeWeapon,
  view: { readonly origin: V; readonly direction: V },
): { readonly target: CharacterState; readonly distance: number } | undefined {
  const { world } = attacker;
  const seen = world.seenBy?.(attacker);
  const { origin: eye, direction: forward } = seen?.ray(view.origin, view.direction) ?? view;
  const reachDown = Math.max(VERTICAL_REACH.above, attacker.eyeHeight);
  let nearest: ReturnType<typeof nearestInArc>;
  for (const other of world.characters) {
    if (other === attacker || !other.alive || other.inVehicle) continue;
    const { hitBase, hitTop } = seen?.body(other) ?? other;
    const distance = flatDistance(eye, hitBase);
    if (distance > range + other.radius || distance >= (nearest?.distance ?? Infinity)) continue;
    if (eye.y < hitBase.y - VERTICAL_REACH.below || eye.y > hitTop + reachDown) continue;
    const level = hitBase.clone().setY(eye.y);
    if (distance > POINT_BLANK && forward.angleTo(level.clone().sub(eye)) > arc / 2) continue;
    if (!world.lineOfSight(eye, level)) continue;
    // Not through a roof below the eyes.
    const isFarBelow = eye.y > hitTop + VERTICAL_REACH.above;
    if (isFarBelow && !world.lineOfSight(level, hitBase.clone().setY(hitTop))) continue;
    nearest = { target: other, distance };
  }
  return nearest;
}

function hitScenery(attacker: Attacker, { damage, range, knockback }: MeleeWeapon, eye: V, look: V): void {
  const { world } = attacker;
  const { point, prop, vehicle, boat, effect } = world.hitscan(eye, look, range, attacker);
  const wall = world.rayStatic(eye, look, range);
  if ((vehicle || boat || prop) && effect) {
    // A dead body bleeds by itself.
    if (effect !== 'blood') world.effects.burst(point, effect, 6, 2, 2);
  } else if (wall) world.effects.burst(eye.clone().addScaledVector(look, wall.t), wall.effect, 6, 2, 2);
  world.physics?.push(eye, look, wall?.t ?? range, knockback * PROP_IMPULSE_PER_KNOCKBACK);
  prop?.hit(point, look, Math.min(damage, MAX_DAMAGE), { source: 'bullet', instigator: attacker });
}
