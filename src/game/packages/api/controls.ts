import type { AuthoredInputProfile } from '#content/definitions/input/inputProfile.ts';
import { freezeData } from '#core/plainData.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import type { ControlKind } from '#simulation/controls/controlDefinitions.ts';
import type { ControlDescription } from '#simulation/controls/controlRegistry.ts';
import type { MovementController } from '#simulation/controls/movementController.ts';
import type { VehicleController } from '#simulation/controls/vehicleController.ts';
import type { ClaimKind } from '../claimKind.ts';
import type { PackageScope } from '../packageScope.ts';

/** The definitions of one control kind: inputs, movement, cameras or vehicles. */
interface ControlTable<Definition = object> {
  define(id: string, definition: Definition): void;
  /** Defines a modified copy of any package's definition; returns the new id. */
  derive(id: string, baseId: string, changes?: Partial<Definition>): string;
  list(): ControlDescription[];
  inspect(id: string): ControlDescription;
}

export interface ControlApi {
  readonly inputs: ControlTable<AuthoredInputProfile>;
  readonly movement: ControlTable<MovementController>;
  readonly cameras: ControlTable<CameraController>;
  readonly vehicles: ControlTable<VehicleController>;
}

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
