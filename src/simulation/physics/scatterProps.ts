// The loose props that a map asks for, in the same places whenever the same map is played.
import { PROPS } from '#content/stock/props.ts';
import { V } from '#core/vector.ts';
import type { MapDefinition } from '../map/mapDefinition.ts';
import type { PhysicsState } from './physicsState.ts';
import { addProp } from './props.ts';

/** Metres: props lie within a square of this side around an anchor, each moved to open ground near its spot. */
const SPREAD = 10;
const NEAR = 4;

const MODULUS = 2147483647;
const MULTIPLIER = 16807;
const SEED_MULTIPLIER = 9301;

/** The minimal standard generator, in which maps have always drawn their props. */
function draws(seed: number | undefined): () => number {
  // Any number makes a seed: the state must lie in 1 … MODULUS − 1.
  const start = (seed || 1) * SEED_MULTIPLIER;
  let state = ((start % MODULUS) + MODULUS) % MODULUS || 1;
  return () => {
    state = (state * MULTIPLIER) % MODULUS;
    return state / MODULUS;
  };
}

/** Makes as many tries as the map wants props: where there is no open ground, there is no prop. */
export function scatterProps(physics: PhysicsState, { props, seed }: MapDefinition): void {
  const { map, nav, guard } = physics.world;
  const kinds = Object.entries(props?.mix ?? {}).filter(([type]) => PROPS[type]);
  const anchors = map.interest.length > 0 ? map.interest : map.spawnPoints;
  if (!props?.count || kinds.length === 0 || anchors.length === 0) return;

  const total = kinds.reduce((sum, [, weight]) => sum + weight, 0);
  const draw = draws(seed);
  const pickKind = (): string => {
    let rest = draw() * total;
    const kind = kinds.find(([, weight]) => {
      rest -= weight;
      return rest <= 0;
    });
    return (kind ?? kinds[0])?.[0] ?? '';
  };
  for (let tries = 0; tries < props.count; tries++) {
    const type = pickKind();
    const anchor = anchors[Math.floor(draw() * anchors.length)];
    const x = (anchor?.x ?? 0) + (draw() - 0.5) * SPREAD;
    const z = (anchor?.z ?? 0) + (draw() - 0.5) * SPREAD;
    const spot = nav.nearestOpen(x, z, NEAR, anchor?.y ?? 0);
    if (!spot) continue;
    const yaw = draw() * Math.PI * 2;
    // A kind that is full, or can't be made, must not cost the map its other props.
    guard.run(
      'Scattering props',
      () => addProp(physics, type, new V(spot.x, spot.y, spot.z), yaw),
      undefined,
    );
  }
}
