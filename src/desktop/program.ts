import type { WindowLook } from './platform/platform.ts';

export const GAME_NAME = 'Zembrick';
export const STUDIO_NAME = 'Zembrick Orrindel';

/** One executable is either the game or the Studio. */
export interface ProgramKind {
  readonly studio: boolean;
  readonly name: string;
  /** By which the operating system groups the windows. */
  readonly id: string;
  /** In the titles of the boxes that tell of a failed window. */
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

export const windowLook = ({ studio }: ProgramKind, packaged: boolean, version: string): WindowLook => ({
  title: studio ? `${GAME_NAME} — Orrindel` : `${GAME_NAME} ${packaged ? version : '— Local Development'}`,
  width: 1440,
  height: 900,
  minWidth: 900,
  minHeight: 600,
  background: '#0d1a20',
});
