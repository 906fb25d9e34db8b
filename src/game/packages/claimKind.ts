/** The kinds of content that a package can register. Within a world, each name of a kind has one owner. */
export type ClaimKind =
  | 'items'
  | 'props'
  | 'outfits'
  | 'weaponModels'
  | 'vehicles'
  | 'logicBlocks'
  | 'objectModels'
  | 'assemblies'
  | 'objects'
  | 'consoleCommands'
  | 'state'
  | 'huds'
  | 'ui'
  | 'inputProfiles'
  | 'movementControllers'
  | 'cameraControllers'
  | 'vehicleControllers'
  | 'bodies'
  | 'roles'
  | 'behaviors'
  | 'systems';

/** All names that a package will register. */
export type ProvidedNames = Readonly<Partial<Record<ClaimKind, readonly string[]>>>;
