/** The age of an ISO time, such as "4 min ago"; empty for an invalid time. */
export function shortAgo(time: string, now = Date.now()): string {
  const age = now - Date.parse(time);
  if (Number.isNaN(age)) return "";
  const seconds = Math.max(0, Math.round(age / 1000));
  if (seconds < 10) return "just now";
  if (seconds < 60) return `${seconds} s ago`;
  const minutes = Math.round(seconds / 60);
  return minutes < 60 ? `${minutes} min ago` : `${Math.round(minutes / 60)} h ago`;
}
