/** The program's version. The build writes this line from the package settings. */
export const APP_VERSION: string = '0.1.8';
