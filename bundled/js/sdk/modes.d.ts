export * from '../../../src/sdk/modes.ts';
