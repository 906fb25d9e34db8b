import { cachedModelInspector } from '#content/projects/embeddedModel.ts';
import type { NpcAssetInspection } from '#content/projects/npcs/inspectNpcAsset.ts';
import { type NpcEntry, type NpcProject, newNpcProject } from '#content/projects/npcs/npcProject.ts';
import type { GmaArchive } from '#content/source/sourceGma.ts';
import { StudioPage } from '#studio/shared/page/studioPage.ts';
import { ProjectStore } from '#studio/shared/project/projectStore.ts';
import { NpcPreview } from './preview/npcPreview.ts';

/** The dialog that chooses a model from a Source addon archive. */
export interface SourcePicker {
  readonly archive: GmaArchive;
  search: string;
  /** The models that match the search. */
  models: readonly string[];
  chosen: string | undefined;
  report: string;
  /** Whether the archive lacks files that the chosen model needs. */
  incomplete: boolean;
}

const UNDO_LIMITS = { steps: 12, characters: 64 * 1024 * 1024 };

/** The NPC Workshop's state. It needs no DOM. */
export class NpcWorkshop {
  readonly page = new StudioPage('Choose a character to begin.');
  readonly store = new ProjectStore(this.page, newNpcProject(), UNDO_LIMITS);
  /** For the project readers: decodes each model once. */
  readonly readOptions = { inspectModel: cachedModelInspector() };
  readonly preview = new NpcPreview();

  /** Of the selected NPC's model; undefined while that loads. */
  inspection: NpcAssetInspection | undefined;
  /** Counts reloads of the model, so that only the newest one applies. */
  generation = 0;
  picker: SourcePicker | undefined;
  /** The choices in the "Installed character" and "Starting item" lists, which are no edits. */
  readonly choices = { modelId: 'casual', item: 'glock' };
  #selected = 0;

  get project(): NpcProject {
    return this.store.project;
  }

  /** The index of the selected NPC; it stays within the list when that shrinks. */
  get selected(): number {
    this.#selected = Math.min(this.#selected, this.project.npcs.length - 1);
    return this.#selected;
  }

  set selected(index: number) {
    this.#selected = index;
  }

  get current(): NpcEntry {
    return this.project.npcs[this.selected] as NpcEntry;
  }

  /** Changes the selected NPC, as one undo step. */
  change(edit: (entry: NpcEntry) => unknown): void {
    this.store.change(() => edit(this.current));
  }
}
