import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "./devtools";

/** A console message from the page, or from the browser about the page. */
export interface ConsoleLine {
  readonly level: string;
  readonly text: string;
  readonly source: string;
  readonly line: number;
}

const MAX_CONSOLE_ENTRIES = 100;

/** Reports console messages and uncaught errors of the page, and the browser's own messages about it. */
export function listenToConsole(devtools: DevTools, session: string, listener: (line: ConsoleLine) => void): void {
  let lines = 0;
  devtools.on("Runtime.consoleAPICalled", ({ type, args, stackTrace }) => {
    // The browser retains logged objects until they are discarded.
    if (++lines % MAX_CONSOLE_ENTRIES === 0)
      devtools.send("Runtime.discardConsoleEntries", {}, session).catch(ignored("the page is gone"));
    const [call] = stackTrace?.callFrames ?? [];
    const text = args.map((value) => String(value.value ?? value.description ?? value.type)).join(" ");
    listener({ level: type, text, source: call?.url ?? "", line: lineOf(call) });
  });
  devtools.on("Runtime.exceptionThrown", ({ exceptionDetails: details }) => {
    const text = [details.text, details.exception?.description].filter(Boolean).join(" ");
    listener({ level: "error", text, source: details.url ?? "", line: lineOf(details) });
  });
  devtools.on("Log.entryAdded", ({ entry }, entrySession) => {
    // The browser retains the elements that a warning refers to, and therefore their whole document, until they are
    // released.
    for (const { objectId } of entry.args ?? [])
      if (objectId)
        devtools.send("Runtime.releaseObject", { objectId }, entrySession).catch(ignored("the page is gone"));
    listener({ level: entry.level, text: entry.text, source: entry.url ?? "", line: lineOf(entry) });
  });
}

/** Converts the browser's 0-based line number to a 1-based one. */
function lineOf(place: { readonly lineNumber?: number } | undefined): number {
  return (place?.lineNumber ?? -1) + 1;
}
