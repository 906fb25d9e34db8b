import type { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import { Group, Mesh, MeshStandardMaterial, PlaneGeometry } from '#scene/three.ts';
import { Kit } from '#simulation/map/kit.ts';
import { flickeringFaces } from './flickeringFaces.ts';

/** What flickers of all that `draw` puts on level ground. */
export function flickeringShapes(draw: (kit: Kit) => void, lib?: ModelLibrary): string[] {
  const scene = new Group();
  const kit = new Kit(scene, undefined, { heightAt: () => 0 }, lib);
  draw(kit);
  kit.finish();
  const ground = new Mesh(new PlaneGeometry(50, 50).rotateX(-Math.PI / 2), new MeshStandardMaterial());
  ground.position.y = -0.005;
  return flickeringFaces(scene.add(ground));
}
