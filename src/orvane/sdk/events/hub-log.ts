import { currentRuntimeClient } from "../runtime/runtime-client";

type Level = "debug" | "info" | "warn" | "error";

/** Logs to the console and, if there is a current runtime, to its log too. */
export function hubLog(level: Level, message: string, extra?: Readonly<Record<string, unknown>>): void {
  console[level](`[frontend] ${message}`, ...(extra ? [extra] : []));
  try {
    void currentRuntimeClient().log({ service: "frontend", level, message, ...(extra && { extra }) });
  } catch {
    // no runtime yet
  }
}
