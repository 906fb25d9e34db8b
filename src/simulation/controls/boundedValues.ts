// Checks for the vectors and rotations that movement, camera and vehicle controllers pass in.
import { isNumberList, isWithin } from '#core/checks.ts';

const MAX_MAGNITUDE = 1e6;

export const isBounded = (value: unknown): value is number => isWithin(value, -MAX_MAGNITUDE, MAX_MAGNITUDE);

export const isBoundedList = (value: unknown, length: number): value is number[] =>
  isNumberList(value, length, -MAX_MAGNITUDE, MAX_MAGNITUDE);
