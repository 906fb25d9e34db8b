// draft

import { shade } from '#scene/materials.ts';
import { Group, MeshStandardMaterial, SkinnedMesh, Sphere, Vector3 } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { BUILDS } from './figure/build.ts';
import { type CharacterLook, dress } from './figure/dress.ts';
import type { Traits } from './figure/traits.ts';
import { Movement } from './motion/movement.ts';
import { createRig } from './motion/rig.ts';

const material = new MeshStandardMaterial({ vertexColors: true, roughness: 0.85 });

export function makePerson(traits: Traits, look: CharacterLook) {
  const rig = createRig(BUILDS[traits.build]);
  const group = new Group();
  const mesh = shade(new SkinnedMesh(dress(look, traits), material));
  mesh.boundingSphere = new Sphere(new Vector3(0, 0.95, 0), 1.4);
  rig.figure.add(mesh);
  rig.figure.scale.setScalar(traits.height);
  mesh.bind(rig.skeleton, mesh.matrixWorld);
  group.add(rig.figure);
  const movement = new Movement(rig);
  return {
    group,
    rig,
    movement,
    setHeld() {},
    updateAnimation(dt: number, c: Person, t: number) {
      movement.update(dt, c, t, group);
    },
  };
}
