import type { GunModelId } from '#content/stock/weaponMuzzles.ts';
import type { Object3D } from '#scene/three.ts';
import type { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { lmg, smg } from './automatics.ts';
import { DRUMS, drum, glock, revolver, snubnose } from './handguns.ts';
import { dmr, dmrScope, sniper50, sniperBolt } from './marksman.ts';
import { ak, fal, m4, rifle } from './rifles.ts';
import { rpg, warhead } from './rpg.ts';
import { pump, shotgun } from './shotgun.ts';

/** A separately animated part, looked up by name; its position is in metres. */
function movingPart(name: string, piece: ItemMeshBuilder, x = 0, y = 0, z = 0): Object3D {
  const node = piece.build();
  node.name = name;
  node.position.set(x, y, z);
  return node;
}

function lyingDrum(of: keyof typeof DRUMS, y: number): Object3D {
  const node = movingPart('cylinder', drum(DRUMS[of]), 0, y);
  node.rotation.x = Math.PI / 2;
  return node;
}

/** Each gun's meshes: the body, then its moving parts. */
export const GUN_MODELS: Readonly<Record<GunModelId, () => Object3D[]>> = {
  revolver: () => [revolver().build(), lyingDrum('revolver', 0.0225)],
  snubnose: () => [snubnose().build(), lyingDrum('snubnose', 0.021)],
  glock: () => [glock().build()],
  smg: () => [smg().build()],
  rifle: () => [rifle().build()],
  fal: () => [fal().build()],
  ak: () => [ak().build()],
  m4: () => [m4().build()],
  shotgun: () => [shotgun().build(), movingPart('pump', pump(), 0, 0.004, -0.26)],
  lmg: () => [lmg().build()],
  dmr: () => [dmr().build(), movingPart('optic', dmrScope())],
  sniper50: () => [sniper50().build(), movingPart('bolt', sniperBolt(), 0.04, 0.04, 0.07)],
  rpg: () => [rpg().build(), movingPart('warhead', warhead())],
};
