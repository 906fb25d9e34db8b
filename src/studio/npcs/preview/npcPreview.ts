import { inPlaceClip } from '#client/models/characters/clips/inPlaceClip.ts';
import { npcDefinition } from '#content/projects/npcs/exportNpcs.ts';
import { authoredRotation } from '#content/projects/npcs/fitNpcAsset.ts';
import type { NpcEntry } from '#content/projects/npcs/npcProject.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { type AnimationClip, AnimationMixer, Group, LoopOnce, type Object3D } from '#scene/three.ts';
import { ModelSlot } from '#studio/shared/viewport/modelSlot.ts';
import { OrbitCamera } from '#studio/shared/viewport/orbitCamera.ts';
import { bodyAreas, heightReference } from './referenceFigures.ts';

export const PREVIEW_ACTIONS = { idle: 'Idle', walk: 'Walk', run: 'Run', death: 'Death' } as const;
type PreviewAction = keyof typeof PREVIEW_ACTIONS;

/** The selected NPC's model at its fitted size, playing one action in place beside a figure of the player's height. */
export class NpcPreview {
  readonly root = new Group();
  readonly orbit = new OrbitCamera({
    yaw: 0.55,
    pitch: 0.1,
    pitchRange: [-0.8, 1.2],
    distance: 4.4,
    distanceRange: [1.5, 12],
    zoomSpeed: 0.005,
  });
  readonly bodyAreas = bodyAreas();
  readonly slot = new ModelSlot();
  action: PreviewAction = 'idle';
  /** The model's clips, and the stock clips that it borrows. */
  clips: readonly AnimationClip[] = [];
  /** Carries the fit and the authored rotation, so that the model keeps its own transform. */
  readonly #holder = new Group();
  #mixer: AnimationMixer | undefined;

  constructor() {
    this.root.add(this.#holder, heightReference(), this.bodyAreas);
    this.orbit.centre.set(0.25, CHARACTER.height / 2, 0);
  }

  place(scene: Object3D, entry: NpcEntry): void {
    const { scale = 1, floorOffset = 0 } = entry.fit ?? {};
    this.#holder.add(scene).scale.setScalar(scale);
    this.#holder.position.y = floorOffset;
    this.#holder.rotation.copy(authoredRotation(entry));
  }

  /** Plays the entry's clip for `action` from its start. Death holds its last frame; the others loop. */
  play(entry: NpcEntry): void {
    this.stop();
    const scene = this.slot.model?.scene;
    const clip = this.clips.find(({ name }) => name === entry.animations[this.action]);
    if (!scene || !clip) return;
    const inPlace = inPlaceClip(clip, npcDefinition(entry), scene);
    this.#mixer = new AnimationMixer(scene);
    const playing = this.#mixer.clipAction(inPlace).play();
    if (this.action === 'death') playing.setLoop(LoopOnce, 1).clampWhenFinished = true;
  }

  /** Returns the skeleton to its rest pose. */
  stop(): void {
    this.#mixer?.stopAllAction();
    this.#mixer = undefined;
  }

  update(dt: number): void {
    this.#mixer?.update(dt);
  }

  /** Frees the model, and drops a load that is under way. */
  clear(): void {
    this.stop();
    this.slot.clear();
    this.clips = [];
  }
}
