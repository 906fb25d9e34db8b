// Bodies that packages describe as a list of boxes and spheres.
import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import { clamp } from '#core/math.ts';
import { mat, shade } from '#scene/materials.ts';
import { Box3, BoxGeometry, Group, IcosahedronGeometry, Mesh, Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { slopeUnder } from '#simulation/characters/pose/stances.ts';
import { swingOf } from './animation/postures/holding.ts';
import type { CharacterModel } from './characterModel.ts';
import { isSimulated } from './clips/animationState.ts';

type BodyVisual = NonNullable<BodyDefinition['visual']>;

/** Between a dead body's side and the ground, which is rarely flat: in metres, and at most as a fraction of its width. */
const CORPSE_CLEARANCE = { metres: 0.06, share: 0.06 };
const TOPPLING_SECONDS = 0.4;

/** How far a body has toppled over: 0 upright to 1 on its side. */
export function toppled({ alive, corpse, stateT, world }: CharacterState): number {
  if (alive) return 0;
  // On a server, other players may see a dead body only later.
  const seconds = corpse ? world.time - corpse.createdAt : stateT;
  return clamp(seconds / TOPPLING_SECONDS, 0, 1) ** 2;
}

export function proceduralBodyModel({ parts }: BodyVisual): CharacterModel {
  const group = new Group();
  const root = new Group();
  group.add(root);
  const limbs: { pivot: Object3D; phase: number }[] = [];
  for (const { at, shape, size, color, offset, gait } of parts) {
    const pivot = new Object3D();
    pivot.position.set(...at);
    const geometry = shape === 'sphere' ? new IcosahedronGeometry(1, 1) : new BoxGeometry(1, 1, 1);
    const mesh = shade(new Mesh(geometry, mat(color)));
    mesh.scale.set(...size);
    if (offset) mesh.position.set(...offset);
    root.add(pivot.add(mesh));
    if (gait !== undefined) limbs.push({ pivot, phase: gait });
  }
  // The side that ends up below.
  const { min, max } = new Box3().setFromObject(root);
  const corpseLift = max.x + Math.min(CORPSE_CLEARANCE.metres, CORPSE_CLEARANCE.share * (max.x - min.x));
  let slope = 0;
  let sideSlope = 0;
  return {
    group,
    bodyVisual: true,
    setHeld: () => {},
    setLook: () => {},
    setLean: () => {},
    updateAnimation(_dt, character) {
      if (!isSimulated(character)) return;
      const { alive, moving, walkPhase, diedOn, yaw } = character;
      const fallen = toppled(character);
      // The living are level, like their hitbox. The dead lie on the slope where they fell, on their left side.
      if (alive) {
        slope = slopeUnder(character);
        sideSlope = slopeUnder(character, false, yaw + Math.PI / 2);
      }
      const tilt = (Math.PI / 2 - Math.atan(sideSlope)) * fallen;
      root.rotation.set(-Math.atan(slope) * fallen, 0, -tilt);
      // In water, the surface is at the body's middle.
      root.position.y = diedOn === 'water' ? 0 : corpseLift * Math.sin(tilt);
      for (const { pivot, phase } of limbs) {
        pivot.rotation.x = alive && moving ? 0.55 * Math.sin(walkPhase + phase) : 0;
      }
      const swing = alive ? swingOf(character) : -1;
      const attack = swing >= 0 ? Math.sin(Math.PI * swing) : 0;
      const [first] = limbs;
      if (first && attack > 0) first.pivot.rotation.x = -1.1 * attack;
    },
    dispose() {
      group.removeFromParent();
      group.traverse((node) => {
        if (node instanceof Mesh) node.geometry.dispose();
      });
    },
  };
}
