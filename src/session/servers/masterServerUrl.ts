// The build copies this file as it is, so it must be plain JavaScript.

/** A placeholder, treated as "not configured": no master server is running yet. */
export const MASTER_SERVER_URL = 'https://YOUR-SUBDOMAIN.example';
