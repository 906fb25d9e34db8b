export * from '../../../src/sdk/creator.ts';
