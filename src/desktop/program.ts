import type { WindowAppearance } from './platform/platform.ts';

export const GAME_NAME = 'Zembrick';
export const STUDIO_NAME = 'Zembrick Orrindel';

/** A process runs as either the game or the Studio. */
export interface ProgramKind {
  readonly studio: boolean;
  readonly name: string;
  /** The operating system groups windows by this id. */
  readonly id: string;
  /** Used in the title of the crash dialog. */
  readonly windowName: string;
  readonly page: string;
  readonly bridge: string;
}

export const GAME: ProgramKind = {
  studio: false,
  name: GAME_NAME,
  id: 'app.zembrick.game',
  windowName: 'Game window',
  page: '/index.html',
  bridge: 'gameBridge.js',
};

export const STUDIO: ProgramKind = {
  studio: true,
  name: STUDIO_NAME,
  id: 'app.zembrick.orrindel',
  windowName: 'Studio window',
  page: '/studio.html',
  bridge: 'studioBridge.js',
};

export const windowAppearance = (
  { studio }: ProgramKind,
  packaged: boolean,
  version: string,
): WindowAppearance => ({
  title: studio ? `${GAME_NAME} — Orrindel` : `${GAME_NAME} ${packaged ? version : '— Local Development'}`,
  width: 1440,
  height: 900,
  minWidth: 900,
  minHeight: 600,
  background: '#0d1a20',
});
