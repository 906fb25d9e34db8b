import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import type { BlockDefinition } from '#game/logic/language/blockDefinition.ts';
import type { PackageScope } from '../packageScope.ts';

export interface LogicApi {
  /** Blocks for logic projects. They stay registered for as long as the process runs. */
  readonly blocks: {
    defineCategory(name: string, color: string): void;
    /** The type starts with the package id and a dot. Returns it. */
    define(type: string, definition: BlockDefinition): string;
    has(type: string): boolean;
  };
}

export const createLogicApi = ({ host, id }: PackageScope): LogicApi =>
  Object.freeze({
    blocks: Object.freeze<LogicApi['blocks']>({
      defineCategory: (name, color) => LOGIC.defineCategory(name, color),
      define(type, definition) {
        host.claim(id, 'logicBlocks', type);
        LOGIC.define(type, definition, id);
        return type;
      },
      has: (type) => LOGIC.has(type),
    }),
  });
