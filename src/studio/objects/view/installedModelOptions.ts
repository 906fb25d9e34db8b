import type { Option } from '#client/ui/select.tsx';
import { creatorAssets } from '#content/documents/creatorProps.ts';
import { BASE_SOURCE } from '#game/sandbox/catalog/spawnEntry.ts';

/** The installed models, sorted by label. */
export const installedModelOptions = (): Option<string>[] =>
  creatorAssets()
    .map(({ id, creator, package: pack = BASE_SOURCE.sourceLabel }) => ({
      value: id,
      label: `${creator.label} · ${pack}`,
    }))
    .sort((one, other) => one.label.localeCompare(other.label));
