import { version } from '../../package.json' with { type: 'json' };

/** The program's version. In the application folder, the build writes this module anew. */
export const APP_VERSION: string = version;
