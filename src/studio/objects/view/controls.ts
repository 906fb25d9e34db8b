import type { Option } from '#client/ui/select.tsx';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import type { ObjectFiles } from '../editing/projectFiles.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';
import type { ObjectTestRoom } from '../testRoom/objectTestRoom.ts';

export interface PageProps {
  readonly workshop: ObjectWorkshop;
  readonly files: ObjectFiles;
  readonly testRoom: ObjectTestRoom;
  readonly viewport: Viewport;
  readonly installedModels: readonly Option<string>[];
}

/** A control's value and handler for a field that is not part of the project. */
export const choice = <State, Key extends keyof State>({ page }: ObjectWorkshop, state: State, key: Key) => ({
  value: state[key],
  onChange(value: State[Key]): void {
    state[key] = value;
    page.redraw();
  },
});
