import type { ServiceContext } from '../serviceContext.ts';

/** The time of day. */
export interface ClockServices {
  /** From 0 up to 24. */
  readonly hour: number;
  /** 0 by day to 1 at night. */
  readonly darkness: number;
  /** Formatted for display: "8:05 PM". */
  readonly text: string;
}

export const createClockServices = ({ world: { daylight }, active }: ServiceContext): ClockServices =>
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
