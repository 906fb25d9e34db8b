import { version } from '../../package.json' with { type: 'json' };

/** The program's version. The build writes this module anew from the package settings. */
export const APP_VERSION: string = version;
