import { language } from "@/lib/language/translate";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { forgetDateFormats } from "./date-format";

const CHECK_EVERY_MS = 60_000;

/**
 * Re-renders all texts when a new day begins or the time zone changes. The app may stay open for weeks, and "Today"
 * would otherwise remain above older messages. Returns the function that stops it.
 */
export function followDay(): () => void {
  let shown = localDay();
  return pollWhileVisible(() => {
    const current = localDay();
    if (current === shown) return;
    shown = current;
    forgetDateFormats();
    language.change({});
  }, CHECK_EVERY_MS);
}

/**
 * Returns a string that changes with the day and the time zone. The zone's offsets in winter and summer stand for it,
 * because reading its name would delay the app's first frame.
 */
function localDay(): string {
  const now = new Date();
  const offsets = [0, 6].map((month) => new Date(now.getFullYear(), month).getTimezoneOffset());
  return `${now.toDateString()} ${offsets}`;
}
