/** A type with some of its fields made optional. */
export type Optional<Type, Field extends keyof Type> = Omit<Type, Field> & Partial<Pick<Type, Field>>;
