import { box, glbOf } from '#scene/testing/glbFile.ts';

/** A carbine as modelling programs tend to export one: 3 units long, lying along +x, with its barrel's axis at y = 0. */
export const sampleGun = (): Promise<Uint8Array> => {
  const steel = { name: 'steel', color: [0.08, 0.09, 0.1] as [number, number, number] };
  const wood = { name: 'wood', color: [0.35, 0.16, 0.05] as [number, number, number] };
  return glbOf(
    { geometry: box(1.3, 0.12, 0.12, 0.85, -0.06), material: steel },
    { geometry: box(1.2, 0.26, 0.16, -0.1, -0.15), material: steel },
    { geometry: box(0.8, 0.32, 0.14, -1.1, -0.22), material: wood },
    { geometry: box(0.16, 0.36, 0.12, -0.45, -0.5), material: wood },
  );
};
