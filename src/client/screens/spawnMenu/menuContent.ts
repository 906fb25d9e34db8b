// What the spawn menu shows, derived from the catalogue and the mode's status.
import { actionKeys } from '#client/bindings/keyNames.ts';
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { BASE_SOURCE, type SpawnEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import {
  filterSpawnEntries,
  packOf,
  type SpawnFilter,
  spawnPacks,
} from '#game/sandbox/catalog/spawnFilters.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import { type PresetAvailability, runtimePresets } from '#game/sandbox/workflow/presets.ts';
import type { World } from '#game/world/world.ts';
import { type ItemRules, itemAllowedIn } from '#simulation/inventory/itemAllowedIn.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import type { BindingPreferences } from '../../bindings/boundActions.ts';
import type { Option } from '../../ui/select.tsx';
import type { EntryGroup } from '../contentGrid/contentGrid.tsx';

export type MenuWorld = World & {
  readonly preferences?: BindingPreferences;
  readonly remote: { sharedModel(id: string): boolean } | undefined;
};

export interface MenuContent {
  readonly status: ToolGunStatus;
  /** Whether the menu is the gravity tool's settings screen. */
  readonly isGravity: boolean;
  readonly closeKeys: string;
  readonly packs: readonly Option<string>[];
  readonly categories: readonly string[];
  readonly groups: readonly EntryGroup<SpawnEntry>[];
  readonly models: readonly Option<string>[];
  readonly presets: readonly PresetAvailability<string | undefined>[];
  readonly message: string;
}

const GRAVITY_HELP =
  'gravity: fixed objects preview then click commits; dynamic grab/release; right click cancels / throws; R + mouse rotates';

export function menuContent(
  world: MenuWorld,
  status: ToolGunStatus,
  filter: SpawnFilter,
  note: string,
): MenuContent {
  const entries = spawnRegistry.list();
  const isGravity = status.creatorMode === 'manipulate';
  const keys = (action: string): string => actionKeys(interfaceProfile(world), action, world.preferences);
  const rules = world.modes[world.modeId ?? ''] as ItemRules | undefined;
  const isAllowed = ({ kind, content }: SpawnEntry): boolean =>
    kind !== 'item' || itemAllowedIn(rules, content);
  const maySpawn = Array.isArray(status.creatorModes) && status.creatorModes.includes('spawn');
  return {
    status,
    isGravity,
    closeKeys: keys('menu'),
    packs: spawnPacks(entries).map(([value, label]) => ({ value, label })),
    categories: [...new Set(entries.map(({ category }) => category))],
    groups: isGravity ? [] : groupByPack(filterSpawnEntries(entries, filter).filter(isAllowed)),
    models: Array.from(characterLibrary.models, ([id, { def }]) => ({ value: id, label: def.label || id })),
    presets: isGravity ? runtimePresets(entries, world.objectDefinitions.list(), maySpawn) : [],
    message: String(
      note ||
        status.message ||
        `${status.spawned ?? 0}/${status.spawnLimit ?? 200} spawns · ${keys('inventory')}: inventory · ${GRAVITY_HELP}`,
    ),
  };
}

function groupByPack(entries: readonly SpawnEntry[]): EntryGroup<SpawnEntry>[] {
  return spawnPacks(entries).map(([id]) => {
    const members = entries.filter((entry) => packOf(entry) === id);
    const heading = id === BASE_SOURCE.source ? BASE_SOURCE.sourceLabel : members[0]?.sourceLabel || id;
    return { id, heading, entries: members };
  });
}
