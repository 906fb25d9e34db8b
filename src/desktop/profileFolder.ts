import { join, resolve } from 'node:path';

type Environment = Readonly<Record<string, string | undefined>>;

interface ProfileFolder {
  readonly path: string;
  /** The legacy product's profile, to migrate from. Absent if the path was set by an environment variable. */
  readonly legacy?: string;
}

/** Locates the profile (user data) folder. The Studio has its own, so that it can run alongside the game. */
export function profileFolder(
  studio: boolean,
  packaged: boolean,
  appData: string,
  environment: Environment,
): ProfileFolder {
  const chosen = studio
    ? environment.ZEMBRICK_STUDIO_USER_DATA
    : environment.ZEMBRICK_USER_DATA || environment.QUORVANE_USER_DATA;
  if (chosen) return { path: resolve(chosen) };
  const folder = (name: string) => join(appData, packaged ? name : `${name} Development`);
  return studio
    ? { path: folder('Zembrick Orrindel') }
    : { path: folder('Zembrick'), legacy: folder('Quorvane') };
}
