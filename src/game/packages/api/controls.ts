import { freezeData } from '#core/plainData.ts';
import type { ControlKind } from '#simulation/controls/controlDefinitions.ts';
import type { ControlDescription } from '#simulation/controls/controlRegistry.ts';
import type { ClaimKind } from '../claimKind.ts';
import type { PackageScope } from '../packageScope.ts';

/** The definitions of one control kind: inputs, movement, cameras or vehicles. */
interface ControlTable {
  define(id: string, definition: object): void;
  /** Defines a modified copy of any package's definition; returns the new id. */
  derive(id: string, baseId: string, changes?: object): string;
  list(): ControlDescription[];
  inspect(id: string): ControlDescription;
}

export type ControlApi = Readonly<Record<ControlKind, ControlTable>>;

export function createControlApi({ host, id: owner }: PackageScope): ControlApi {
  const { controls } = host;
  const table = (kind: ControlKind, claimed: ClaimKind): ControlTable => ({
    define(id, definition) {
      host.claim(owner, claimed, id);
      controls.define(kind, id, definition, owner);
    },
    derive(id, baseId, changes = {}) {
      host.claim(owner, claimed, id);
      return controls.derive(kind, id, baseId, changes, owner);
    },
    list: () => controls.list(kind),
    inspect: (id) => controls.describe(kind, id),
  });
  return freezeData<ControlApi>({
    inputs: table('inputs', 'inputProfiles'),
    movement: table('movement', 'movementControllers'),
    cameras: table('cameras', 'cameraControllers'),
    vehicles: table('vehicles', 'vehicleControllers'),
  });
}
