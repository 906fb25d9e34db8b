import type { GunModelId } from '#content/stock/weaponMuzzles.ts';
import type { Object3D } from '#scene/three.ts';
import type { Workpiece } from '../workpiece.ts';
import { lmg, smg } from './automatics.ts';
import { DRUMS, drum, glock, revolver, snubnose } from './handguns.ts';
import { dmr, dmrScope, sniper50, sniperBolt } from './marksman.ts';
import { ak, fal, m4, rifle } from './rifles.ts';
import { rpg, warhead } from './rpg.ts';
import { pump, shotgun } from './shotgun.ts';

/** A part that moves by itself and is found by its name; its place is in metres. */
function moving(name: string, piece: Workpiece, x = 0, y = 0, z = 0): Object3D {
  const node = piece.build();
  node.name = name;
  node.position.set(x, y, z);
  return node;
}

function lyingDrum(of: keyof typeof DRUMS, y: number): Object3D {
  const node = moving('cylinder', drum(DRUMS[of]), 0, y);
  node.rotation.x = Math.PI / 2;
  return node;
}

/** What each gun is made of: its body, and what moves on it. */
export const GUN_MODELS: Readonly<Record<GunModelId, () => Object3D[]>> = {
  revolver: () => [revolver().build(), lyingDrum('revolver', 0.0225)],
  snubnose: () => [snubnose().build(), lyingDrum('snubnose', 0.021)],
  glock: () => [glock().build()],
  smg: () => [smg().build()],
  rifle: () => [rifle().build()],
  fal: () => [fal().build()],
  ak: () => [ak().build()],
  m4: () => [m4().build()],
  shotgun: () => [shotgun().build(), moving('pump', pump(), 0, 0.004, -0.26)],
  lmg: () => [lmg().build()],
  dmr: () => [dmr().build(), moving('optic', dmrScope())],
  sniper50: () => [sniper50().build(), moving('bolt', sniperBolt(), 0.04, 0.04, 0.07)],
  rpg: () => [rpg().build(), moving('warhead', warhead())],
};
