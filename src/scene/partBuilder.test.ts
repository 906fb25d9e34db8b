/*
 * Checks baked meshes through their attributes: the number of corners, their positions, colours
 * and normals. Parts are written in the order they were added, so the tests can tell by index
 * which part a corner came from.
 */
import { expect, test } from 'vitest';
import { mat, vertexColorMat } from './materials.ts';
import { PartBuilder } from './partBuilder.ts';
import { BoxGeometry, CylinderGeometry, IcosahedronGeometry } from './three.ts';

test('a colour has one material', () => {
  expect(mat(0x46484d)).toBe(mat(0x46484d));
  expect(mat(0x46484d)).not.toBe(mat(0x46484e));
});

test('parts become one mesh of flat, coloured triangles, and are given back', () => {
  const parts = [new BoxGeometry(), new IcosahedronGeometry(1)];
  let released = 0;
  for (const part of parts) part.addEventListener('dispose', () => released++);
  const mesh = new PartBuilder().add(parts[0]!, 0x808080, 5).add(parts[1]!, 0xff0000).build();
  expect(released).toBe(2);
  expect(mesh.material).toBe(vertexColorMat);
  expect([mesh.castShadow, mesh.receiveShadow]).toEqual([true, true]);

  const { position, color, normal } = mesh.geometry.attributes;
  // A box has 12 triangles and the icosahedron 20, each with three corners of its own.
  expect(position!.count).toBe(36 + 60);
  // The box comes first; its left side lies at 5 − 0.5.
  expect(Math.min(...Array.from({ length: 36 }, (_, i) => position!.getX(i)))).toBe(4.5);
  // Vertex colours are linear: 0x80 is about 0.502 in sRGB, which becomes 0.216.
  expect(color!.getX(0)).toBeCloseTo(0.216, 3);
  expect([color!.getX(36), color!.getY(36)]).toEqual([1, 0]);
  for (let corner = 0; corner < normal!.count; corner += 3) {
    expect(normal!.getX(corner)).toBe(normal!.getX(corner + 1));
    expect(normal!.getY(corner)).toBe(normal!.getY(corner + 2));
  }
});

test('a part is turned before it is moved', () => {
  const cone = new CylinderGeometry(0, 1, 2, 8);
  // A quarter turn about X takes +Y to +Z, so the tip goes from y = 1 to z = 1, and the move then
  // takes it to 11. The base ends at 9.
  const { position } = new PartBuilder().add(cone, 0, 0, 0, 10, Math.PI / 2).build().geometry.attributes;
  const tip = Array.from({ length: position!.count }, (_, i) => position!.getZ(i));
  // The narrow end pointed up and now points along +Z.
  expect(Math.max(...tip)).toBeCloseTo(11);
  // The base has corners from both the side and the cap, so it outnumbers the tip.
  expect(tip.filter((z) => z > 10.9).length).toBeLessThan(tip.filter((z) => z < 9.1).length);
});

test('no parts are an empty mesh', () => {
  expect(new PartBuilder().build().geometry.attributes.position!.count).toBe(0);
});
