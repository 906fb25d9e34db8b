import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { isPackageAvailable } from '#content/packages/installedPackages.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import type { GameMode } from './gameMode.ts';

type Modes = Readonly<Record<string, typeof GameMode | undefined>>;

/** The state of a world's packages after installation. */
export interface InstalledContent {
  /** Keys of the packages and modes that failed to install. */
  readonly failed: ReadonlySet<string>;
  /** Records an issue. With its catalogue record, the package is disabled for the process, for that reason. */
  noteFailure(issue: string, record: CatalogRecord | undefined, reason: unknown): void;
  readonly controls: { validateMode(mode: ModeControls): void };
  readonly roles: {
    /** Resolves roles as if the mode were running; throws the first error. */
    preview(modeId: string, roles: Readonly<Record<string, RoleSpec>>): unknown;
  };
}

/** Returns the modes that are playable in a world. For the others, records the issue and disables the package. */
export function availableModes(modes: Modes, content: InstalledContent): Modes {
  const { failed, controls, roles } = content;
  const available: Record<string, typeof GameMode> = Object.create(null);
  for (const [id, mode] of Object.entries(modes)) {
    if (!mode || !isPackageAvailable(mode.packageManifest) || failed.has(`mode.${id.toLowerCase()}`))
      continue;
    try {
      controls.validateMode(mode);
      roles.preview(id, mode.roles);
      available[id] = mode;
    } catch (error) {
      content.noteFailure(`Mode ${id} is unavailable: ${reasonOf(error)}`, mode.packageManifest, error);
    }
  }
  return available;
}
