import { activeToolKind, TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import { V } from '#core/vector.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { entryTilt } from '#game/sandbox/tools/groundTilt.ts';
import { entrySpot, placementProblem, toolSurface } from '#game/sandbox/tools/placement.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import { outlineOf } from '#game/sandbox/tools/vehicleOutline.ts';
import type { World } from '#game/world/world.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { gunPose, newGunPose } from '#simulation/combat/weapons/gunPose.ts';
import { StagedPose } from './stagedPose.ts';
import { fillPreview, showBeam, type ToolVisuals } from './toolVisuals.ts';

const pose = newGunPose();
const beamEnd = new V();
const UP = new V(0, 1, 0);

/** Draws the local player's placement box and beams from the mode's status, so it also works on a server. */
export class SandboxPreview {
  readonly #world: World;
  readonly #visuals: ToolVisuals;
  readonly #staged = new StagedPose();

  /** The world must be rendered: a headless presentation has no such visuals. */
  constructor(world: World) {
    this.#world = world;
    this.#visuals = world.presentation.sandboxVisuals() as ToolVisuals;
  }

  update(status: ToolGunStatus | undefined): void {
    const { preview, beam, destinationBeam } = this.#visuals;
    preview.visible = beam.visible = destinationBeam.visible = false;
    const { player, playing } = this.#world;
    if (!player?.alive || player.seated || !playing || !status) return;
    const kind = activeToolKind(player, status);
    if (kind === 'spawn') this.#showPlacement(player, status);
    if (kind === 'gravity') this.#showGravity(player, status);
  }

  /** Of the mode's own rules, only those that the status tells are known here. The host may still refuse a green box. */
  #showPlacement(player: Character, { selected = '', spawnProblem }: ToolGunStatus): void {
    const entry = spawnRegistry.get(selected);
    if (!entry) return;
    const { radius, height, size } = entry;
    const { preview } = this.#visuals;
    const { base, yaw } = entrySpot(this.#world, player, entry);
    const problem = spawnProblem || placementProblem(this.#world, entry, base, yaw);
    const tilt = entryTilt(this.#world, entry, base);
    preview.quaternion.setFromAxisAngle(UP, yaw).premultiply(tilt);
    const outline = outlineOf(this.#world, entry, base, yaw);
    if (outline) {
      preview.position.copy(outline.centre);
      preview.scale.copy(outline.size);
    } else {
      preview.position
        .set(0, height / 2, 0)
        .applyQuaternion(tilt)
        .add(base);
      preview.scale.fromArray(size ?? [2 * radius, height, 2 * radius]);
    }
    fillPreview(preview, false);
    preview.material.color.setHex(problem ? TOOL_PALETTE.invalid : TOOL_PALETTE.spawn);
    preview.visible = true;
  }

  #showGravity(player: Character, { held, construction }: ToolGunStatus): void {
    const { preview, beam, destinationBeam } = this.#visuals;
    const staged = construction?.preview ?? construction?.heldPreview;
    const shown = staged && this.#staged.update(this.#world, player, staged, !construction?.preview);
    const other = held ?? construction?.first?.position;
    const origin = shown?.origin ?? (other && beamEnd.fromArray(other));
    if (!origin) return;
    const { muzzle } = gunPose(player, undefined, pose);
    showBeam(beam, muzzle, origin, TOOL_PALETTE.manipulate);
    if (!staged && !held) return;

    const color = staged?.problem ? TOOL_PALETTE.invalid : TOOL_PALETTE.manipulate;
    preview.position.copy(shown?.position ?? toolSurface(this.#world, player));
    if (shown) preview.quaternion.copy(shown.rotation);
    else preview.quaternion.identity();
    preview.scale.fromArray(staged?.size ?? [1, 1, 1]);
    fillPreview(preview, true);
    preview.material.color.setHex(color);
    preview.visible = true;
    showBeam(destinationBeam, muzzle, preview.position, color);
  }

  dispose(): void {
    for (const visual of Object.values(this.#visuals)) {
      visual.removeFromParent();
      releaseVisual(visual);
    }
  }
}
