// The procedural models of the stock vehicles and boats. Their owner disposes the geometry; the materials are shared.
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import type { BoatModel, VehicleModel } from '#game/presentation/presentation.ts';
import { heli } from './heli.ts';
import { jet } from './jet.ts';
import { type BoatColors, rowboat } from './rowboat.ts';
import { tank } from './tank.ts';

export const VEHICLE_MODELS: Readonly<Record<StockVehicleKind, (team: number) => VehicleModel>> = {
  tank,
  heli,
  jet,
};

export const BOAT_MODELS: Readonly<Record<string, (colors: BoatColors) => BoatModel>> = { rowboat };
