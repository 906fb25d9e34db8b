import { Group, type Object3D } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { Arm } from './hands/arm.ts';
import type { Hold } from './hands/hand.ts';
import type { HeldView } from './heldView.ts';

type Point = readonly [x: number, y: number, z: number];

/** Metres from the eye. */
const ELBOW: Point = [0.52, -0.66, 0.1];
/** Seconds before the hand is free again in which it has the next one already. */
const NEXT = 0.05;
/** Metres that a throw takes the arm forward, and the share of it in which it gets there. */
const THRUST = 0.15;
const THROW_SHARE = 0.6;

/** Something that is thrown or used, in one hand. The places of the hold are in the space of the thing. */
export function thingInHand(thing: Object3D, position: Point, hold: Hold, elbow: Point = ELBOW): HeldView {
  const arm = new Arm(hold, elbow);
  arm.hand.position.set(...position);
  const shown = new Group().add(thing);
  shown.position.set(...position);
  return {
    group: new Group().add(arm.hand, arm.forearm, shown),
    update({ cooldown, throwAnim }: Person) {
      shown.visible = cooldown < NEXT;
      const way = throwAnim > 0 ? Math.min(1, (1 - throwAnim) / THROW_SHARE) : 1;
      arm.hand.position.z = position[2] - THRUST * Math.sin(way * Math.PI);
      arm.reach();
    },
  };
}
