// Keeps the preview, the inspection and the fit in step with the selected NPC.
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { inspectNpcAsset, type NpcAssetInspection } from '#content/projects/npcs/inspectNpcAsset.ts';
import { npcModelBytes } from '#content/projects/npcs/npcModel.ts';
import type { NpcEntry } from '#content/projects/npcs/npcProject.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { type AnimatedScene, parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import type { AnimationClip } from '#scene/three.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { installedCopy } from './installedCopy.ts';

/**
 * Loads the selected NPC's model unless it is shown already, then inspects, fits and plays it. An NPC without a fit, or
 * any with `initial`, also takes the suggested bones and clips. None of that is an edit. Never rejects.
 */
export async function refresh(workshop: NpcWorkshop, { initial = false } = {}): Promise<void> {
  const { current: entry, preview, page } = workshop;
  const generation = ++workshop.generation;
  const isOvertaken = (): boolean => generation !== workshop.generation;
  try {
    if (!preview.slot.holds(entry.model?.data)) {
      preview.clear();
      workshop.inspection = undefined;
      page.redraw();
      const copy = entry.model ? undefined : await installedCopy(entry);
      if (isOvertaken()) return;
      Object.assign(entry, copy);
      await preview.slot.show(entry.model?.data ?? '', () =>
        parseOutsideModel(npcModelBytes(entry.model).buffer),
      );
    }
    if (entry.animationSource === 'engine') await characterLibrary.load();
    const { model } = preview.slot;
    if (isOvertaken() || !model) return;
    showModel(workshop, model, initial || !entry.fit);
  } catch (failure) {
    if (isOvertaken()) return;
    workshop.inspection = failedInspection(reasonOf(failure));
    page.note(reasonOf(failure), true);
  }
  workshop.store.invalidate();
  page.redraw();
}

/** Makes an undoable change to the selected NPC that its inspection or fit depends on. */
export function editModel(workshop: NpcWorkshop, change: (entry: NpcEntry) => unknown): Promise<void> {
  workshop.change(change);
  return refresh(workshop);
}

function showModel(
  workshop: NpcWorkshop,
  { scene, animations }: AnimatedScene,
  takeSuggestions: boolean,
): void {
  const { current: entry, preview } = workshop;
  preview.stop();
  const clips = entry.animationSource === 'engine' ? withStockClips(animations) : animations;
  if (takeSuggestions) {
    const suggested = inspectNpcAsset(scene, clips, entry);
    // An empty name is the author's choice of "None"; other names may stem from a replaced model.
    const isKept = (clip: string): boolean => clip === '' || clips.some(({ name }) => name === clip);
    entry.bones = suggested.bones;
    entry.animations = Object.fromEntries(
      Object.entries(suggested.animations).filter(([, clip]) => isKept(clip)),
    );
  }
  workshop.inspection = inspectNpcAsset(scene, clips, entry);
  entry.fit = workshop.inspection.fit;
  preview.clips = clips;
  preview.place(scene, entry);
  preview.play(entry);
}

function withStockClips(own: readonly AnimationClip[]): AnimationClip[] {
  const stock = characterLibrary.models.get('casual')?.clips ?? [];
  return [...own, ...stock.filter((clip) => !own.some(({ name }) => name === clip.name))];
}

const failedInspection = (message: string): NpcAssetInspection => ({
  ok: false,
  errors: [message],
  warnings: [],
  bones: {},
  animations: {},
  fit: null,
  boneNames: [],
  clips: [],
  vertices: 0,
  height: CHARACTER.height,
  compatibleEngine: false,
});
