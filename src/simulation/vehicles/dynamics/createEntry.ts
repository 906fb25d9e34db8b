// Builds the rigid body, hull colliders and wheels of a vehicle or boat.
import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { HitBox, Suspension } from '#content/stock/vehicleTypes.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { ChassisKind } from '../../controls/vehicleController.ts';
import { GROUPS } from '../../physics/collisionGroups.ts';
import type { ColliderDesc, Engine, RigidBody } from '../../physics/engine.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import { BodyState } from '../host/bodyState.ts';
import type { EntryManager, VehicleEntry } from '../host/vehicleEntry.ts';
import { minInertia, rideHeight, WheelSet, type WheelSpec } from '../host/wheelSet.ts';
import { boxInertia, centreDrop, massShares } from './hullMass.ts';
import { startingPose } from './startingPose.ts';

/** The mass in kilograms of a definition without one, the hull's friction, and the linear damping per second. */
const CHASSIS: Readonly<Record<ChassisKind, { mass: number; friction: number; damping: number }>> = {
  car: { mass: 1000, friction: 0.6, damping: 0.08 },
  tank: { mass: 12000, friction: 0.12, damping: 0.08 },
  heli: { mass: 1800, friction: 0.6, damping: 0.08 },
  jet: { mass: 6500, friction: 0.03, damping: 0.08 },
  plane: { mass: 1000, friction: 0.03, damping: 0.08 },
  boat: { mass: 250, friction: 0.5, damping: 0.3 },
};
const ANGULAR_DAMPING = 1.5;
const RESTITUTION = 0.05;
/** Metres. Sharp upright edges of a car's hull would catch on the joints of a wall that it scrapes along. */
const EDGE_RADIUS = 0.2;
/** Metres. Boxes up to this height, such as the floor of a truck's bed, stay sharp, so that loads rest on them. */
const PLATE_HEIGHT = 0.2;
/** The signs of x and z at a box's corners, in the order of their angles. */
const CORNERS = [
  [1, 1],
  [-1, 1],
  [-1, -1],
  [1, -1],
] as const;
/**
 * Metres below the floor plate of a car or tank. The plate reaches past the wheels, and would catch on a kerb or a floor
 * before they climb it.
 */
const FLOOR_CLEARANCE = 0.25;
const DEFAULT_BOAT_HULL: HitBox = { x: 0, y: 0, z: 0.5, w: 2.6, h: 0.7, l: 6.5 };

export function createEntry({ physics }: EntryManager, entity: Vehicle | Boat): VehicleEntry {
  const { R, rw } = physics;
  const boat = entity.kind === 'boat';
  const chassis = CHASSIS[entity.kind];
  const mass = (boat ? entity.type : entity.def).mass || chassis.mass;
  const specs = boat ? [] : wheelSpecs(entity.def);
  // Hull and wheels are raised within the body, so that its origin, and with it the model, rests on the ground while the
  // hull keeps its clearance.
  const lift = specs.length > 0 ? rideHeight(specs) : 0;
  const boxes = hullBoxes(entity, specs.length > 0 ? Math.max(0, FLOOR_CLEARANCE - lift) : 0);
  const drop = centreDrop(entity.kind, boxes, specs, lift);
  const { position, rotation } = boat
    ? { position: entity.pos, rotation: entity.group.quaternion }
    : startingPose(entity, lowestPoints(boxes, specs, lift));
  const body = rw.createRigidBody(
    R.RigidBodyDesc.dynamic()
      .setTranslation(position.x, position.y, position.z)
      .setRotation(rotation)
      .setLinearDamping(chassis.damping)
      .setAngularDamping(ANGULAR_DAMPING)
      .setCcdEnabled(true),
  );
  const halfWidth = Math.max(...boxes.map(({ x, w }) => Math.abs(x) + w / 2));
  const shares = massShares(boxes, mass);
  boxes.forEach((box, index) => {
    const share = shares[index] ?? 0;
    const isSide = entity.kind === 'car' && box.h > PLATE_HEIGHT;
    const shape = (isSide ? roundedBox(R, box) : R.ColliderDesc.cuboid(box.w / 2, box.h / 2, box.l / 2))
      .setTranslation(box.x, box.y + lift, box.z)
      .setMassProperties(share, new V(0, -drop, 0), boxInertia(box, share), new Quaternion())
      .setFriction(chassis.friction)
      .setFrictionCombineRule(R.CoefficientCombineRule.Min)
      .setRestitution(RESTITUTION)
      .setCollisionGroups(GROUPS.vehicle);
    rw.createCollider(shape, body);
  });
  body.recomputeMassPropertiesFromColliders();
  const needed = minInertia(specs, mass);
  const [pitch, , roll] = bodyAxisInertia(body);
  const missing = { pitch: Math.max(0, needed.pitch - pitch), roll: Math.max(0, needed.roll - roll) };
  if (missing.pitch + missing.roll > 0) {
    // As if some of the mass lay out at the wheels, which also adds to the yaw inertia.
    const inertia = new V(missing.pitch, missing.pitch + missing.roll, missing.roll);
    body.setAdditionalMassProperties(0, body.localCom(), inertia, new Quaternion(), true);
    body.recomputeMassPropertiesFromColliders();
  }
  body.userData = boat ? { boat: entity, body } : { vehicle: entity, body };
  return {
    entity,
    body,
    state: new BodyState(body),
    boat,
    mass,
    inertia: bodyAxisInertia(body),
    wheels:
      specs.length > 0
        ? new WheelSet(physics, body, specs, { mass, lift, centreDrop: drop, halfWidth })
        : undefined,
    driver: undefined,
    controls: {},
    controller: undefined,
    previousVelocity: new V(),
    previousSpin: new V(),
    impactCooldown: 0,
    lastPosition: entity.pos.clone(),
    isParked: false,
    stillSeconds: 0,
    parkedGround: [],
  };
}

/** A vehicle's hit boxes get a floor plate for it to rest on, with its underside at the height `floor`. */
function hullBoxes(entity: Vehicle | Boat, floor: number): readonly HitBox[] {
  if (entity.kind === 'boat')
    return entity.type.hitBoxes?.length ? entity.type.hitBoxes : [DEFAULT_BOAT_HULL];
  const { hitBoxes } = entity.def;
  const [main] = hitBoxes;
  if (!main) return hitBoxes;
  return [
    ...hitBoxes,
    { x: 0, y: floor + PLATE_HEIGHT / 2, z: 0, w: 0.9 * main.w, h: PLATE_HEIGHT, l: 0.8 * main.l },
  ];
}

/**
 * A box with rounded upright edges. Only the middle of each reaches the full height: the engine rests a convex hull on four
 * vertices of a face, and a car on its roof would rock on a face that has more.
 */
function roundedBox(R: Engine, { w, h, l }: HitBox): ColliderDesc {
  const radius = Math.min(EDGE_RADIUS, w / 4, l / 4);
  const points = CORNERS.flatMap(([x, z], corner) =>
    [0, 0.5, 1].flatMap((part) => {
      const angle = ((corner + part) * Math.PI) / 2;
      const atX = x * (w / 2 - radius) + Math.cos(angle) * radius;
      const atZ = z * (l / 2 - radius) + Math.sin(angle) * radius;
      const y = (part === 0.5 ? 0.5 : 0.49) * h;
      return [atX, -y, atZ, atX, y, atZ];
    }),
  );
  return R.ColliderDesc.convexHull(Float32Array.from(points)) ?? R.ColliderDesc.cuboid(w / 2, h / 2, l / 2);
}

/** The authored wheels, or else one on either side of each suspension station. */
function wheelSpecs({ physics }: VehicleSpec): WheelSpec[] {
  const suspension: Partial<Suspension> = 'suspension' in physics ? physics.suspension : {};
  if (physics.wheels?.length) return physics.wheels.map((wheel) => ({ ...suspension, ...wheel }));
  const { halfTrack = 0, stations = [], connectionY = 0, radius = 0 } = suspension;
  return [-halfTrack, halfTrack].flatMap((x) =>
    stations.map((z): WheelSpec => ({ ...suspension, position: [x, connectionY, z], radius })),
  );
}

/** The lowest points of the hull and the wheels, in the body's frame. */
const lowestPoints = (boxes: readonly HitBox[], specs: readonly WheelSpec[], lift: number): V[] => [
  ...specs.map(({ position: [x, y, z], radius }) => new V(x, y + lift - radius, z)),
  ...boxes.flatMap(({ x, y, z, w, h, l }) =>
    [-w / 2, w / 2].flatMap((dx) => [-l / 2, l / 2].map((dz) => new V(x + dx, y + lift - h / 2, z + dz))),
  ),
];

/** The diagonal of the inertia tensor in the body's frame. The engine's principal moments are in a frame of its choice. */
function bodyAxisInertia(body: RigidBody): Vector3Tuple {
  const principal = body.principalInertia();
  const { x, y, z, w } = body.principalInertiaLocalFrame();
  const toPrincipal = new Quaternion(x, y, z, w).invert();
  const about = (axis: V): number => axis.applyQuaternion(toPrincipal).multiply(axis).dot(principal);
  return Object.freeze([about(new V(1, 0, 0)), about(new V(0, 1, 0)), about(new V(0, 0, 1))] as const);
}
