import { currentRuntimeClient } from "../runtime/runtime-client";

type Level = "debug" | "info" | "warn" | "error";

/** Writes to the console, and, where one can be reached, to the log of the current runtime. */
export function hubLog(level: Level, message: string, extra?: Readonly<Record<string, unknown>>): void {
  console[level](`[frontend] ${message}`, ...(extra ? [extra] : []));
  try {
    void currentRuntimeClient().log({ service: "frontend", level, message, ...(extra && { extra }) });
  } catch {
    // no runtime yet
  }
}
