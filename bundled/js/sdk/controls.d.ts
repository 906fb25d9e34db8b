export * from '../../../src/sdk/controls.ts';
