import { version } from '../../package.json' with { type: 'json' };

/** The application version. The build regenerates this module in the application folder. */
export const APP_VERSION: string = version;
