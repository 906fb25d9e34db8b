// The kinds of workshop project that the shell opens, saves and exports. A row here is all that a kind needs.
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import type { ProjectKind } from '#content/projects/studioBridge.ts';
import { recordKeys } from '#core/plainData.ts';
import type { ContentFolders } from './installedContent.ts';

/** A project format: the same functions that the workshop's page uses. Each throws a message for the author. */
interface ProjectModule {
  /** Accepts an unfinished project. */
  readonly readDraft: (value: unknown) => { readonly id?: unknown };
  /** Validates strictly, then builds the addon's files. */
  readonly exportFiles: (value: unknown) => ExportBundle | Promise<ExportBundle>;
}

export interface WorkshopDescription {
  /** The prefix of its bridge requests. */
  readonly kind: ProjectKind;
  /** Used in the busy message and the fallback file name. */
  readonly name: string;
  /** Opens the size message. */
  readonly sizeName: string;
  readonly filterName: string;
  readonly extension: string;
  readonly limitMiB: number;
  /** What the workshop calls the addon's folder name. */
  readonly idLabel: string;
  readonly openTitle: string;
  readonly saveTitle: string;
  readonly exportTitle: string;
  /** Loads the format on first use, which keeps the shell's start-up short. */
  readonly module: (folders: ContentFolders) => Promise<ProjectModule>;
}

const DESCRIPTIONS: Readonly<Record<ProjectKind, Omit<WorkshopDescription, 'kind'>>> = {
  logic: {
    name: 'Logic',
    sizeName: 'Logic',
    filterName: 'Logic Workshop project',
    extension: 'zblogic',
    limitMiB: 4,
    idLabel: 'Package ID',
    openTitle: 'Open Logic Workshop project',
    saveTitle: 'Save Logic Workshop project',
    exportTitle: 'Choose package parent folder',
    async module() {
      const { readDraftInShell, exportLogicFilesInShell } = await import(
        '#game/logic/compiler/readProject.ts'
      );
      return { readDraft: readDraftInShell, exportFiles: exportLogicFilesInShell };
    },
  },
  npc: {
    name: 'NPC',
    sizeName: 'NPC',
    filterName: 'NPC project',
    extension: 'zbnpcs',
    limitMiB: 96,
    idLabel: 'Folder ID',
    openTitle: 'Open NPC pack',
    saveTitle: 'Save NPC pack',
    exportTitle: 'Choose addon parent folder',
    async module(folders) {
      const { readNpcProjectDraft } = await import('#content/projects/npcs/readNpcProject.ts');
      const { exportNpcFiles } = await import('#content/projects/npcs/exportNpcs.ts');
      const { installedItems } = await import('./installedContent.ts');
      return {
        readDraft: readNpcProjectDraft,
        exportFiles: async (value) => exportNpcFiles(value, await installedItems(folders, value)),
      };
    },
  },
  object: {
    name: 'object',
    sizeName: 'Object',
    filterName: 'Object project',
    extension: 'zbobjects',
    limitMiB: 96,
    idLabel: 'Folder ID',
    openTitle: 'Open object pack',
    saveTitle: 'Save object pack',
    exportTitle: 'Choose addon parent folder',
    async module(folders) {
      const { readObjectProjectDraft } = await import('#content/projects/objects/readObjectProject.ts');
      const { exportObjectFiles } = await import('#content/projects/objects/exportObjects.ts');
      const { installedModels } = await import('./installedContent.ts');
      return {
        // The page looks up a draft's installed models.
        readDraft: (value) => readObjectProjectDraft(value, { findAsset: () => ({}) }),
        exportFiles: async (value) => exportObjectFiles(value, await installedModels(folders)),
      };
    },
  },
  weapon: {
    name: 'weapon',
    sizeName: 'Weapon',
    filterName: 'Weapon project',
    extension: 'zbweapons',
    limitMiB: 64,
    idLabel: 'Pack ID',
    openTitle: 'Open weapon pack project',
    saveTitle: 'Save weapon pack project',
    exportTitle: 'Choose parent folder (addons folder to install locally)',
    async module(folders) {
      const { readWeaponProjectDraft } = await import('#content/projects/weapons/readWeaponProject.ts');
      const { exportWeaponFiles } = await import('#content/projects/weapons/exportWeapons.ts');
      const { installedItems } = await import('./installedContent.ts');
      return {
        readDraft: readWeaponProjectDraft,
        exportFiles: async (value) => exportWeaponFiles(value, await installedItems(folders, value)),
      };
    },
  },
  vehicle: {
    name: 'Vehicle',
    sizeName: 'Vehicle',
    filterName: 'Vehicle project',
    extension: 'zbvehicles',
    limitMiB: 96,
    idLabel: 'Folder ID',
    openTitle: 'Open Vehicle pack',
    saveTitle: 'Save Vehicle pack',
    exportTitle: 'Choose addon parent folder',
    module: async () => ({
      readDraft: (await import('#content/projects/vehicles/vehicleProject.ts')).readVehicleProjectDraft,
      exportFiles: (await import('#content/projects/vehicles/exportVehicles.ts')).exportVehicleFiles,
    }),
  },
};

export const WORKSHOPS: readonly WorkshopDescription[] = recordKeys(DESCRIPTIONS).map((kind) => ({
  kind,
  ...DESCRIPTIONS[kind],
}));
