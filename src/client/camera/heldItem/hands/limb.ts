import { V } from '#core/vector.ts';
import { BufferAttribute, BufferGeometry } from '#scene/three.ts';

/** An elliptical cross-section of a limb: centre and half extents, in metres. */
export interface CrossSection {
  readonly at: V;
  readonly across: number;
  readonly thick: number;
}

const SIDES = 10;

const along = new V();
const across = new V();
const through = new V();
const corner = new V();

/** Lofts a mesh through the cross-sections; `side` is the approximate direction of their `across` axis. */
export function limb(sections: readonly CrossSection[], side: V): BufferGeometry {
  const positions: number[] = [];
  sections.forEach(({ at, across: width, thick }, i) => {
    const [before, after] = [sections[i - 1]?.at ?? at, sections[i + 1]?.at ?? at];
    along.copy(after).sub(before).normalize();
    across.copy(side).addScaledVector(along, -side.dot(along)).normalize();
    through.crossVectors(across, along);
    for (let n = 0; n < SIDES; n++) {
      const angle = ((n + 0.5) / SIDES) * Math.PI * 2;
      corner
        .copy(at)
        .addScaledVector(across, Math.cos(angle) * width)
        .addScaledVector(through, Math.sin(angle) * thick);
      positions.push(corner.x, corner.y, corner.z);
    }
  });
  const indexes: number[] = [];
  const last = (sections.length - 1) * SIDES;
  for (let ring = 0; ring < last; ring += SIDES) {
    for (let n = 0; n < SIDES; n++) {
      const next = ring + ((n + 1) % SIDES);
      indexes.push(ring + n, ring + n + SIDES, next + SIDES, ring + n, next + SIDES, next);
    }
  }
  for (let n = 1; n < SIDES - 1; n++) {
    indexes.push(0, n, n + 1, last, last + n + 1, last + n);
  }
  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(positions), 3))
    .setIndex(indexes);
}
