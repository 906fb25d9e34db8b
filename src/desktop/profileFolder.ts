import { join, resolve } from 'node:path';

type Environment = Readonly<Record<string, string | undefined>>;

export interface ProfileFolder {
  readonly path: string;
  /** The former product's folder, where settings may still lie; absent when the folder was chosen by hand. */
  readonly former?: string;
}

/** Where a program keeps what its pages save. The Studio has a folder of its own, so both can run at once. */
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
    : { path: folder('Zembrick'), former: folder('Quorvane') };
}
