/** Weekday numbers start with 0 for Sunday. */
export const ALL_WEEKDAYS: readonly number[] = [0, 1, 2, 3, 4, 5, 6];
export const WORK_WEEKDAYS: readonly number[] = [1, 2, 3, 4, 5];

/** Whether the list is exactly Monday to Friday, in that order. */
export function isWorkWeek(weekdays: readonly number[]): boolean {
  return weekdays.join() === WORK_WEEKDAYS.join();
}
