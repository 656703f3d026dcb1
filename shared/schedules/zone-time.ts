/**
 * Converts between instants and the local time of an IANA time zone. A local time is represented by the timestamp at
 * which UTC has the same date and time of day, so that local times can be compared and calculated with. All values are
 * in milliseconds.
 */

const DAY_MS = 86_400_000;
const formats = new Map<string, Intl.DateTimeFormat>();

export function localTimeIn(timeZone: string, instant: number): number {
  const fields: Record<string, number> = {};
  for (const { type, value } of zoneFormat(timeZone).formatToParts(instant)) fields[type] = Number(value);
  const { year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0 } = fields;
  return Date.UTC(year, month - 1, day, hour, minute, second);
}

/**
 * Returns the instant at which clocks in a time zone show a local time. If a clock change repeats that time, it is the
 * first of the two; if a clock change skips it, it is the moment of the change.
 */
export function instantOf(timeZone: string, localTime: number): number {
  const offsetAt = (instant: number) => localTimeIn(timeZone, instant) - instant;
  const offsetBefore = offsetAt(localTime - DAY_MS);
  const offsetAfter = offsetAt(localTime + DAY_MS);
  if (offsetBefore === offsetAfter) return localTime - offsetBefore;

  const early = localTime - Math.max(offsetBefore, offsetAfter);
  const late = localTime - Math.min(offsetBefore, offsetAfter);
  if (localTimeIn(timeZone, early) === localTime) return early;
  if (localTimeIn(timeZone, late) === localTime) return late;
  return offsetChangeBetween(early, late, offsetAt);
}

/** Finds the instant of a clock change by bisection, to the second. */
function offsetChangeBetween(start: number, end: number, offsetAt: (instant: number) => number): number {
  const offsetBefore = offsetAt(start);
  let before = Math.floor(start / 1000);
  let after = Math.ceil(end / 1000);
  while (after - before > 1) {
    const middle = Math.floor((before + after) / 2);
    if (offsetAt(middle * 1000) === offsetBefore) before = middle;
    else after = middle;
  }
  return after * 1000;
}

/** Whether two names refer to the same time zone, such as "Asia/Kolkata" and "Asia/Calcutta". */
export function isSameTimeZone(one: string, other: string): boolean {
  return one === other || canonicalName(one) === canonicalName(other);
}

function canonicalName(timeZone: string): string {
  try {
    return zoneFormat(timeZone).resolvedOptions().timeZone;
  } catch {
    return timeZone;
  }
}

/** Returns a formatter for a time zone. Formatters are cached, because creating one costs far more than using it. */
function zoneFormat(timeZone: string): Intl.DateTimeFormat {
  const known =
    formats.get(timeZone) ??
    new Intl.DateTimeFormat("en-US", {
      timeZone,
      hourCycle: "h23",
      year: "numeric",
      month: "numeric",
      day: "numeric",
      hour: "numeric",
      minute: "numeric",
      second: "numeric",
    });
  formats.set(timeZone, known);
  return known;
}
