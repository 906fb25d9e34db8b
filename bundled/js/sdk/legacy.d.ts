export * from '../../../src/sdk/legacy.ts';
