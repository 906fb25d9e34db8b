// Loose things in the city, and the edges of whatever they bump into.
import { PHYSICS } from '#content/stock/physics.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import { clock } from '#core/clock.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  IcosahedronGeometry,
  InstancedMesh,
  LineBasicMaterial,
  LineSegments,
  MeshStandardMaterial,
  type Object3D,
} from '#scene/three.ts';
import type { MapRecord } from '#simulation/map/mapRecord.ts';
import { addPlaces } from '#simulation/map/places.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import { loosePhysics } from '#simulation/physics/testing/looseWorld.ts';
import { CITY, drawCity, type Shot } from '../city.ts';
import type { View } from '../view.ts';

/**
 * furnish walks through this list by n % 7, so a heap of 70 things gets ten of each kind.
 */
const KINDS = ['crate', 'barrel', 'bin', 'tire', 'pallet', 'cone', 'trashBag'];
const EDGES = 0xff5a00;

/**
 * Picks the geometry from shape alone. Whatever is not a ball, cylinder or cone becomes a box, and
 * a box without a size is one unit on each side.
 */
function propGeometry({ shape, size = [1, 1, 1], radius, height }: PropDefinition): BufferGeometry {
  if (shape === 'ball') return new IcosahedronGeometry(radius, 1);
  if (shape === 'cylinder') return new CylinderGeometry(radius, radius, height, 12);
  if (shape === 'cone') return new ConeGeometry(radius, height, 10);
  return new BoxGeometry(...size);
}

/** The edges of all shapes near the eye, drawn a little before the surfaces that they lie on. */
function edges({ rw }: Physics, eye: V, reach: number): LineSegments {
  const { vertices } = rw.debugRender();
  const kept: number[] = [];
  // The vertices lie flat in one array, six numbers to a segment: x, y, z of one end, then of the
  // other.
  for (let at = 0; at < vertices.length; at += 6) {
    const [x = 0, , z = 0] = vertices.subarray(at, at + 3);
    // Distance is measured on the ground plane from the first end only, so a segment is kept or
    // dropped whole and a long one may still run past reach.
    if (Math.hypot(x - eye.x, z - eye.z) > reach) continue;
    for (let corner = at; corner < at + 6; corner += 3) {
      const [px = 0, py = 0, pz = 0] = vertices.subarray(corner, corner + 3);
      // Pulls both ends 0.3% of the way to the eye, so an edge 10 units off comes 0.03 nearer.
      // Lines exactly on a surface would flicker against it. The shift fits this one eye, so the
      // edges must be made anew for another.
      kept.push(...new V(px, py, pz).lerp(eye, 0.003));
    }
  }
  const geometry = new BufferGeometry().setAttribute(
    'position',
    new BufferAttribute(new Float32Array(kept), 3),
  );
  return new LineSegments(geometry, new LineBasicMaterial({ color: EDGES, transparent: true, opacity: 0.6 }));
}

/** Scatters what the city asks for, lets more fall around a spot, and waits until it lies. */
const furnish =
  ({ heap, reach }: { heap?: V; reach: number }) =>
  async (scene: Object3D, record: MapRecord, eye: V): Promise<void> => {
    const map = addPlaces(record, CITY);
    const { world, physics } = await loosePhysics(map);
    // The factory is in place before the first prop is added, so every kind gets its mesh from
    // here and lands in the drawn scene.
    world.presentation.propMesh = (_type, def) => {
      const material = new MeshStandardMaterial({ color: def.color, roughness: 0.8 });
      const mesh = new InstancedMesh(propGeometry(def), material, PHYSICS.maxPropsPerType);
      // A new InstancedMesh counts its whole capacity as drawn. Starting from zero keeps unused
      // places out of the picture until the count is raised.
      mesh.count = 0;
      mesh.castShadow = mesh.receiveShadow = true;
      // three.js keeps the bounding sphere it once worked out for the instances, so a mesh whose
      // instances move could vanish while still in sight.
      mesh.frustumCulled = false;
      scene.add(mesh);
      return mesh;
    };
    physics.spawnProps(CITY);
    // A fixed seed gives the same heap on every run, so pictures can be compared.
    const random = mulberry32(2);
    for (let n = 0; heap && n < 70; n++) {
      // Places spread 4.5 to either side of the heap, and each one starts an eighth higher than
      // the one before: the first 1 above it, the last 9.625. That way they drop one after another
      // instead of starting inside each other.
      const place = new V(heap.x + random() * 9 - 4.5, heap.y + 1 + n / 8, heap.z + random() * 9 - 4.5);
      physics.addProp(KINDS[n % KINDS.length] ?? '', place, random() * 6);
    }
    const now = clock.t;
    // Runs 601 steps of a sixtieth, about ten seconds. The clock starts ten seconds back and
    // reaches now on the last step, so the rest of the drawing finds the time it left.
    for (let step = -600; step <= 0; step++) {
      clock.t = now + step / 60;
      physics.update(1 / 60);
    }
    // The lines are a snapshot of where the shapes are, so they are taken only after the last
    // step.
    scene.add(edges(physics, eye, reach));
  };

const shots: Record<string, Shot> = {
  'physics-street': {
    from: new V(-29, 3.4, -6),
    to: new V(-33, 2, -22),
    hour: 11,
    furnish: furnish({ heap: new V(-32, 2, -20), reach: 70 }),
  },
  'physics-pier': {
    from: new V(-251, 4, 172),
    to: new V(-243, 0.5, 183),
    hour: 11,
    furnish: furnish({ heap: new V(-244, 1, 183), reach: 60 }),
  },
  'physics-above': {
    from: new V(-90, 90, 60),
    to: new V(-30, 0, -10),
    hour: 11,
    sight: 900,
    furnish: furnish({ reach: 200 }),
  },
};
const views = Object.entries(shots).map(
  ([name, shot]): View => ({ name, size: [1280, 720], draw: (canvas) => drawCity(canvas, shot) }),
);
export default views;
