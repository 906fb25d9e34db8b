import { doorPanelPose } from '#content/definitions/objects/doorGeometry.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';
import { type DoorRecord, panelRect } from './doorRecord.ts';
import type { DoorReason } from './doorWorld.ts';

/** Maximum travel of the leaf's free edge between two collision tests. */
const MAX_SUBSTEP_METRES = 0.08;

/** What `swingDoor` needs from the door system. */
export interface DoorSwingHost {
  revision: number;
  obstructed(door: DoorRecord, footprint: OrientedRect): boolean;
  pose(door: DoorRecord): void;
  notify(door: DoorRecord, reason: DoorReason): void;
}

/** The angle in radians to which a closed door opens for somebody at a point. */
export function swingAngleFor({ properties, closed }: DoorRecord, { x, z }: V): number {
  const { swing, openAngle, hinge } = properties;
  switch (swing) {
    case 'away': {
      const isInFront = closed.toLocal(x, z).along >= 0;
      return Math.abs(openAngle) * (isInFront === (hinge !== 'right') ? 1 : -1);
    }
    case 'fixed':
      return openAngle;
  }
}

/** Swings a door toward its target in substeps, stopping at the first obstruction. */
export function swingDoor(doors: DoorSwingHost, door: DoorRecord, dt: number): void {
  const { def, properties, swingAngle, fraction, target } = door;
  const remaining = target - fraction;
  const delta = Math.sign(remaining) * Math.min(Math.abs(remaining), dt / properties.duration);
  const substeps = Math.max(1, Math.ceil((Math.abs(delta * swingAngle) * def.size[0]) / MAX_SUBSTEP_METRES));
  let reached = fraction;
  let blocked = false;
  for (let substep = 1; substep <= substeps && !blocked; substep++) {
    const next =
      substep === substeps && Math.abs(delta) === Math.abs(remaining)
        ? target
        : fraction + (delta * substep) / substeps;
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
