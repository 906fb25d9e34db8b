import type { SkinBuilder } from '../figure/skinBuilder.ts';

/** Adds a gear piece to a body, in `color` (0xRRGGBB) or its default colour. */
export type Piece = (body: Pick<SkinBuilder, 'follow' | 'add'>, color?: number) => unknown;
