export * from '../../../src/sdk/index.ts';
