import type { DesignVersion } from "@shared/bridge/design";
import { currentLanguage } from "@/lib/language/translate";
import { startOfDay } from "@/lib/schedules/dates";

const DAY_MS = 86_400_000;
const KIND_TITLES = {
  agent: "After an agent's turn",
  restore: "Before a restore",
  auto: "Autosave",
  named: "Autosave",
} as const;

export function versionTitle({ name, kind }: Pick<DesignVersion, "name" | "kind">): string {
  return name || KIND_TITLES[kind];
}

export function versionChangeSummary(changes: DesignVersion["changes"] | undefined): string[] {
  if (!changes) return [];
  if (changes.first) return ["First version"];
  const lines = Object.entries({ Added: changes.added, Edited: changes.edited, Removed: changes.removed }).flatMap(
    ([verb, names]) => (names.length > 0 ? [`${verb} ${listNames(names)}`] : []),
  );
  if (changes.tokens) lines.push("Changed the theme");
  if (changes.pages && lines.length === 0) lines.push("Changed the pages");
  return lines.length > 0 ? lines : ["No board changes"];
}

function listNames(names: readonly string[]): string {
  const [first = "", second, ...others] = new Set(names);
  if (second === undefined) return first;
  return others.length > 0 ? `${first}, ${second} and ${others.length} more` : `${first} and ${second}`;
}

/**
 * Returns "Today", "Yesterday" or the date. The date includes the weekday if it is less than a week ago, and the year
 * if that is not the current one.
 */
function versionDayLabel(time: number, now: number): string {
  // Round the result, because daylight saving time changes the length of a day.
  const daysAgo = Math.round((startOfDay(now) - startOfDay(time)) / DAY_MS);
  if (daysAgo === 0) return "Today";
  if (daysAgo === 1) return "Yesterday";
  const [date, today] = [new Date(time), new Date(now)];
  return date.toLocaleDateString(currentLanguage(), {
    month: "short",
    day: "numeric",
    weekday: daysAgo < 7 ? "long" : undefined,
    year: date.getFullYear() === today.getFullYear() ? undefined : "numeric",
  });
}

export interface VersionDay {
  readonly label: string;
  readonly versions: readonly DesignVersion[];
}

/** Groups versions by day and keeps their order. */
export function groupVersionsByDay(versions: readonly DesignVersion[], now: number): VersionDay[] {
  const days: { label: string; versions: DesignVersion[] }[] = [];
  for (const version of versions) {
    const label = versionDayLabel(version.at, now);
    const last = days.at(-1);
    if (last?.label === label) last.versions.push(version);
    else days.push({ label, versions: [version] });
  }
  return days;
}
