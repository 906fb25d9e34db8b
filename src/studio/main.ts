import { APP_VERSION } from '#core/buildVersion.ts';

// Starts the Studio's window.
document.title = `Zembrick — Orrindel ${APP_VERSION}`;
