import type { CHARACTER_STATE } from '#game/replication/characterState.ts';
import type { StateOf } from '#session/replication/stateType.ts';

type Fields = StateOf<typeof CHARACTER_STATE>;
export type CharacterFields = Partial<Fields>;
export type Identity = Fields['identity'];
export type Transform = Fields['transform'];
export type Pose = Fields['pose'];
export type Vitals = NonNullable<Fields['vitals']>;
export type Wallet = NonNullable<Fields['wallet']>;
export type Attachment = Fields['attachment'];
