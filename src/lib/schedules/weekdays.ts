/** English weekday names, for the English schedule descriptions. The index is the weekday number, with 0 for Sunday. */
export const WEEKDAY_NAMES = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"] as const;
export const WEEKDAY_SHORT = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"] as const;
export const ALL_WEEKDAYS: readonly number[] = [0, 1, 2, 3, 4, 5, 6];
export const WORK_WEEKDAYS: readonly number[] = [1, 2, 3, 4, 5];

/** Whether the list is exactly Monday to Friday, in that order. */
export function isWorkWeek(weekdays: readonly number[]): boolean {
  return weekdays.join() === WORK_WEEKDAYS.join();
}

export function shortWeekdayNames(weekdays: readonly number[]): string {
  return weekdays.map((weekday) => WEEKDAY_SHORT[weekday]).join(", ");
}
