export * from '../../../src/sdk/files.ts';
