/**
 * A value whose type only a package's script knows, such as `participant.data.lives`. Scripts are JavaScript, which has
 * no casts: of `unknown`, an editor would refuse right code.
 */
// biome-ignore lint/suspicious/noExplicitAny: No other type permits every use.
export type ScriptValue = any;

/** Values under names of the script's choice. */
export type ScriptData = Record<string, ScriptValue>;
