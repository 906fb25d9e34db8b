export * from '../../../src/sdk/logic.ts';
