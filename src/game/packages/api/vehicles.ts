import type {
  AuthoredBoat,
  AuthoredCar,
  AuthoredHeli,
  AuthoredJet,
  AuthoredTank,
  AuthoredVehicle,
} from '#content/definitions/vehicles/authoredVehicle.ts';
import { vehicleFields } from '#content/definitions/vehicles/vehicleDefinition.ts';
import type { VehicleDefinition } from '#content/definitions/vehicles/vehicleSchema.ts';
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { freezeData } from '#core/plainData.ts';
import type { ScriptValue } from '#core/scriptValue.ts';
import { registerVehicleSpawn } from '#game/sandbox/catalog/registerSpawns.ts';
import type { VehicleRegistry } from '#simulation/vehicles/registry/vehicleRegistry.ts';
import type { PackageScope } from '../packageScope.ts';

type FieldsOf<Vehicle> = Omit<Vehicle, 'kind'>;
/** With the fields of all kinds, since only the caller knows which kind an id stands for. */
type VehicleCopy = FieldsOf<AuthoredCar> &
  FieldsOf<AuthoredTank> &
  FieldsOf<AuthoredHeli> &
  FieldsOf<AuthoredJet> &
  FieldsOf<AuthoredBoat> & { readonly kind: ScriptValue };

export interface VehicleFamily extends Pick<VehicleRegistry, 'has' | 'list'> {
  /** A copy, which can be changed and defined as another vehicle. */
  get(id: string): VehicleCopy;
  /** Adds a vehicle or boat type; returns its id, which starts with the package id and a dot. */
  define(id: string, definition: AuthoredVehicle): string;
}

export const createVehicleServices = ({ host, id: owner, spawnSource }: PackageScope): VehicleFamily => {
  const { vehicleDefinitions } = host.world;
  return freezeData<VehicleFamily>({
    define(id, definition) {
      host.claim(owner, 'vehicles', id);
      vehicleDefinitions.define(owner, id, definition);
      reportMisspelling(`vehicles "${id}"`, definition, vehicleFields(definition.kind));
      registerVehicleSpawn(id, vehicleDefinitions.get(id) as VehicleDefinition, spawnSource);
      return id;
    },
    get(id) {
      const provider = vehicleDefinitions.has(id) ? undefined : host.providerOf('vehicles', id);
      if (provider === undefined || provider === owner) return vehicleDefinitions.get(id) as VehicleCopy;
      throw new Error(`Unknown vehicle: ${id}. It belongs to the addon ${provider}: list that in requires`);
    },
    has: (id) => vehicleDefinitions.has(id),
    list: () => vehicleDefinitions.list(),
  });
};
