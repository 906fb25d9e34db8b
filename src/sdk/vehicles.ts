// The vehicle data format. Packages register vehicles through `api.vehicles`.
export { inspectVehicleModel } from '#content/definitions/vehicles/inspectVehicleModel.ts';
export { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
export { VEHICLE_KINDS_SUPPORTED } from '#content/definitions/vehicles/vehicleSchema.ts';
