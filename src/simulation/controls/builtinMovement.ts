import type { Vector3Tuple } from '#core/vector.ts';
import type { MovementController } from './movementController.ts';

/** The default walking, jumping and falling. */
export const HUMANOID_MOVEMENT: MovementController = Object.freeze<MovementController>({
  apiVersion: 1,
  label: 'Humanoid',
  step(context) {
    if (context.actor.state === 'ground') context.ground();
    else context.air();
  },
  jump: (context) => context.standardJump(),
});

/** m/s. */
const FLIGHT = { speed: 9, sprint: 24 };

/** Flies in the view direction without collision. */
export const NOCLIP_MOVEMENT: MovementController = Object.freeze<MovementController>({
  apiVersion: 1,
  label: 'Developer noclip',
  step(context) {
    const { yaw, pitch } = context.actor;
    const { controlActions: actions = {} } = context.input;
    const side = Number(actions.moveX ?? 0);
    const ahead = Number(actions.moveY ?? 0);
    const up = (actions.jump ? 1 : 0) - (actions.crouch ? 1 : 0);
    const x = Math.cos(yaw) * side - Math.sin(yaw) * Math.cos(pitch) * ahead;
    const y = up + Math.sin(pitch) * ahead;
    const z = -Math.sin(yaw) * side - Math.cos(yaw) * Math.cos(pitch) * ahead;
    const speed = actions.sprint ? FLIGHT.sprint : FLIGHT.speed;
    const scale = (speed * context.dt) / Math.max(1, Math.hypot(x, y, z));
    const delta: Vector3Tuple = [x * scale, y * scale, z * scale];
    context.velocity([0, 0, 0]);
    context.motion('air');
    context.move(delta, { collision: false });
  },
});
