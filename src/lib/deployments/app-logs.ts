/** One line of an app's build and runtime log. */
export interface AppLogLine {
  /** The line's timestamp in milliseconds since the epoch. */
  readonly at: number | null;
  /** The output stream; "stderr" marks an error line. */
  readonly kind: string | null;
  readonly text: string;
}

type Fields = Readonly<Record<string, unknown>>;

/** Parses an app's log in any of the platform's formats, and drops blank lines. */
export function parseAppLogs(logs: unknown): readonly AppLogLine[] {
  return logEntriesOf(logs)
    .map(parseLine)
    .filter((line) => line !== undefined && line.text.trim() !== "") as readonly AppLogLine[];
}

function logEntriesOf(logs: unknown): readonly unknown[] {
  if (Array.isArray(logs)) return logs;
  const { logs: lines, events } = parseLogFields(logs) ?? {};
  if (Array.isArray(lines)) return lines;
  return Array.isArray(events) ? events : [];
}

function parseLine(entry: unknown): AppLogLine | undefined {
  if (typeof entry === "string") return { at: null, kind: null, text: entry };
  const line = parseLogFields(entry);
  if (!line) return undefined;
  const payload = parseLogFields(line.payload) ?? {};
  return {
    at: parseLogTime(line.created ?? line.date ?? payload.date ?? payload.created),
    kind: typeof line.type === "string" ? line.type : null,
    text: [line.text, payload.text, line.message].find((text) => typeof text === "string") ?? "",
  };
}

function parseLogTime(value: unknown): number | null {
  const time = typeof value === "string" ? Date.parse(value) : value;
  return typeof time === "number" && Number.isFinite(time) ? time : null;
}

function parseLogFields(value: unknown): Fields | undefined {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? (value as Fields) : undefined;
}
