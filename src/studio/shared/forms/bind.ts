/**
 * Returns a function that gives the `value` and `onChange` of a control for one member of `fields`. Not for the project:
 * its edits are undo steps.
 */
export const bind =
  <Fields extends object>(page: { redraw(): void }, fields: Fields) =>
  <Name extends keyof Fields>(name: Name) => ({
    value: fields[name],
    onChange(value: Fields[Name]): void {
      fields[name] = value;
      page.redraw();
    },
  });
