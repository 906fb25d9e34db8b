import { doorPanelPose } from '#content/definitions/doorGeometry.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { type DoorRecord, panelRect } from './doorRecord.ts';
import type { DoorReason } from './doorWorld.ts';

/** Metres that the free edge of a leaf travels between two looks at what is in its way. */
const STRIDE = 0.08;

/** What a swinging door asks of the system that holds it. */
export interface DoorKeeper {
  revision: number;
  obstructed(door: DoorRecord, footprint: OrientedRect): boolean;
  pose(door: DoorRecord): void;
  notify(door: DoorRecord, reason: DoorReason): void;
}

/** Moves a door toward its target, up to whatever stands in its way. */
export function swingDoor(doors: DoorKeeper, door: DoorRecord, dt: number): void {
  const { def, properties, swingAngle, fraction, target } = door;
  const way = target - fraction;
  const delta = Math.sign(way) * Math.min(Math.abs(way), dt / properties.duration);
  const looks = Math.max(1, Math.ceil((Math.abs(delta * swingAngle) * def.size[0]) / STRIDE));
  let reached = fraction;
  let blocked = false;
  for (let look = 1; look <= looks && !blocked; look++) {
    const next =
      look === looks && Math.abs(delta) === Math.abs(way) ? target : fraction + (delta * look) / looks;
    blocked = doors.obstructed(door, panelRect(doorPanelPose(def, properties, next, swingAngle), def));
    if (!blocked) reached = next;
  }

  if (reached !== fraction) {
    door.fraction = reached;
    doors.pose(door);
  }
  if (blocked !== door.blocked) {
    door.blocked = blocked;
    doors.revision++;
    doors.notify(door, blocked ? 'blocked' : 'unblocked');
  }
  if (door.fraction === door.target) doors.notify(door, 'settled');
}
