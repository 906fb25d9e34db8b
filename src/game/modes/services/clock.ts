import type { ServiceContext } from './serviceContext.ts';

/** The time of day. */
export interface ClockServices {
  /** 0 up to 24. */
  readonly hour: number;
  /** 0 by day to 1 at night. */
  readonly darkness: number;
  /** As people read it: "8:05 PM". */
  readonly text: string;
}

export const clockFamily = ({ world: { daylight }, active }: ServiceContext): ClockServices =>
  Object.freeze<ClockServices>({
    get hour() {
      active();
      return daylight.hour;
    },
    get darkness() {
      active();
      return daylight.lampLevel;
    },
    get text() {
      active();
      return daylight.clockText();
    },
  });
