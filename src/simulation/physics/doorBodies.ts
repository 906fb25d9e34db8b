import { GROUPS } from './collisionGroups.ts';
import type { PhysicsState } from './physicsState.ts';
import type { DoorLeaf } from './physicsWorld.ts';
import { aboutY } from './yawRotation.ts';

/** Moves a door leaf's kinematic body to its current pose, creating it on first use. */
export function syncDoor({ R, rw, doorBodies }: PhysicsState, door: DoorLeaf): void {
  const { pos, yaw } = door;
  let body = doorBodies.get(door);
  if (!body) {
    const [width, height, depth] = door.def.size;
    body = rw.createRigidBody(
      R.RigidBodyDesc.kinematicPositionBased().setTranslation(pos.x, pos.y, pos.z).setRotation(aboutY(yaw)),
    );
    const shape = R.ColliderDesc.cuboid(width / 2, height / 2, depth / 2)
      .setFriction(0.7)
      .setCollisionGroups(GROUPS.static);
    rw.createCollider(shape, body);
    doorBodies.set(door, body);
  }
  body.setNextKinematicTranslation(pos);
  body.setNextKinematicRotation(aboutY(yaw));
}
