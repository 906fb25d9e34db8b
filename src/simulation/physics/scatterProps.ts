// Deterministic placement of a map's props from its seed.
import { PROPS } from '#content/stock/props.ts';
import { V } from '#core/vector.ts';
import type { MapDefinition } from '../map/mapDefinition.ts';
import type { PhysicsState } from './physicsState.ts';
import { addProp } from './props.ts';

/** Metres: the side of the square around an anchor in which props scatter, and the search radius for open ground. */
const SCATTER_SIZE = 10;
const SEARCH_RADIUS = 4;

const MODULUS = 2147483647;
const MULTIPLIER = 16807;
const SEED_MULTIPLIER = 9301;

/** The Park–Miller minimal standard generator. Existing prop layouts depend on its sequence. */
function draws(seed: number | undefined): () => number {
  // Map any seed to a state in 1 … MODULUS − 1.
  const start = (seed || 1) * SEED_MULTIPLIER;
  let state = ((start % MODULUS) + MODULUS) % MODULUS || 1;
  return () => {
    state = (state * MULTIPLIER) % MODULUS;
    return state / MODULUS;
  };
}

/** Makes one attempt per requested prop, skipping those without open ground nearby. */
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
    const x = (anchor?.x ?? 0) + (draw() - 0.5) * SCATTER_SIZE;
    const z = (anchor?.z ?? 0) + (draw() - 0.5) * SCATTER_SIZE;
    const spot = nav.nearestOpen(x, z, SEARCH_RADIUS, anchor?.y ?? 0);
    if (!spot) continue;
    const yaw = draw() * Math.PI * 2;
    // A type that is at its limit or invalid must not stop the other props.
    guard.run(
      'Scattering props',
      () => addProp(physics, type, new V(spot.x, spot.y, spot.z), yaw),
      undefined,
    );
  }
}
