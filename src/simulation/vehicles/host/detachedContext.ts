import { cloneData, freezeData } from '#core/plainData.ts';
import { copyInput } from '../../controls/characterInput.ts';
import type { BodySnapshot, Suspension, VehicleContext } from '../../controls/vehicleController.ts';
import { checkedReport } from './status.ts';
import { checkedSettings } from './suspensionAccess.ts';

const frozenCopy = <Tuple extends readonly number[]>(tuple: Tuple): Tuple =>
  Object.freeze(tuple.slice()) as readonly number[] as Tuple;

/** The engine reuses the tuples of its own snapshot. */
const copyOf = ({
  position,
  rotation,
  velocity,
  angularVelocity,
  inertia,
  mass,
}: BodySnapshot): BodySnapshot =>
  Object.freeze<BodySnapshot>({
    position: frozenCopy(position),
    rotation: frozenCopy(rotation),
    velocity: frozenCopy(velocity),
    angularVelocity: frozenCopy(angularVelocity),
    inertia: frozenCopy(inertia),
    mass,
  });

/** A frozen view of a call for a package's callback: reads are copies, and every member throws once it has expired or the body is gone. */
export function detachedContext(
  source: VehicleContext,
  hasBody: () => boolean,
): { context: VehicleContext; expire(): void } {
  let isExpired = false;
  /** Only the suspension changes the body during a callback, so the copy is shared until then. */
  let body: BodySnapshot | undefined;
  const live = <Target>(target: Target): Target => {
    if (isExpired || !hasBody()) throw new Error('Vehicle context expired');
    return target;
  };
  const wheels = source.suspension;
  const suspension =
    wheels &&
    Object.freeze<Suspension>({
      get count() {
        return live(wheels).count;
      },
      connection: (index) => live(wheels).connection(index),
      contacts: () => live(wheels).contacts(),
      wheel: (index, settings) => live(wheels).wheel(index, checkedSettings(settings)),
      step() {
        live(wheels).step();
        body = undefined;
      },
    });
  const context = Object.freeze<VehicleContext>({
    get dt() {
      return live(source).dt;
    },
    get gravity() {
      return live(source).gravity;
    },
    get vehicle() {
      return live(source).vehicle;
    },
    get definition() {
      return cloneData(live(source).definition);
    },
    get body() {
      const current = live(source).body;
      body ??= copyOf(current);
      return body;
    },
    get input() {
      return copyInput(live(source).input);
    },
    get driver() {
      return freezeData(live(source).driver);
    },
    get memory() {
      return live(source).memory;
    },
    get mapCenter() {
      const { x, z } = live(source).mapCenter;
      return { x, z };
    },
    get suspension() {
      return live(suspension);
    },
    impulse: (vector, point) => live(source).impulse(vector, point),
    torqueImpulse: (vector) => live(source).torqueImpulse(vector),
    force: (vector, point) => live(source).force(vector, point),
    torque: (vector) => live(source).torque(vector),
    attitude: (rotation, options) => live(source).attitude(rotation, options),
    report: (values) => live(source).report(checkedReport(values)),
    grounded: () => live(source).grounded(),
    altitude: () => live(source).altitude(),
    groundHeight: (x, z, y) => live(source).groundHeight(x, z, y),
    waveHeight: (x, z) => live(source).waveHeight(x, z),
    ray: (origin, direction, range) => live(source).ray(origin, direction, range),
  });
  return {
    context,
    expire() {
      isExpired = true;
    },
  };
}
