/*
 * Builds in-memory NPC data for tests: a minimal GLB wrapped by `embedModel`, an entry that uses
 * it, and a project around given entries.
 */
import { HUMANOID_JOINTS } from '#content/characters/humanoidBones.ts';
import { embedModel } from '../../embeddedModel.ts';
import { type NpcEntry, newNpc, newNpcProject } from '../npcProject.ts';

/** A GLB with only a description: these joints, and the clips "idle", "walk", "run" and one without a name. */
export function describedModel(joints: readonly string[] = HUMANOID_JOINTS, more: object = {}) {
  const nodes = joints.map((name) => ({ name }));
  const animations = [{ name: 'idle' }, { name: 'walk' }, { name: 'run' }, {}];
  // `more` is spread last, so a caller can replace `nodes`, `skins` or `animations`.
  const json = new TextEncoder().encode(
    JSON.stringify({ nodes, skins: [{ joints: [...nodes.keys()] }], animations, ...more }),
  );
  // Five 32-bit words make 20 bytes: 12 of file header and 8 of chunk header. A 100-byte
  // description thus gives a total length of 120.
  const header = Uint32Array.of(0x46546c67, 2, 20 + json.length, json.length, 0x4e4f534a);
  return embedModel('guard.glb', Uint8Array.of(...new Uint8Array(header.buffer), ...json));
}

export const GUARD: NpcEntry = {
  ...newNpc({ id: 'guard', label: 'Guard' }),
  model: describedModel(),
  animations: { idle: 'idle', walk: 'walk', run: 'run' },
  fit: { scale: 2, floorOffset: 0.5, headHeight: 1.2 },
};

export const projectOf = (...npcs: unknown[]) => ({ ...newNpcProject(), packageConfigured: true, npcs });
