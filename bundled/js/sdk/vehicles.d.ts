export * from '../../../src/sdk/vehicles.ts';
