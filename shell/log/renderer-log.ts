import { appendFileSync, mkdirSync, renameSync, statSync } from "node:fs";
import { join } from "node:path";
import { escapeControls } from "@shared/start/safe-output";
import { withoutSecrets } from "@shared/values/without-secrets";
import type { ConsoleLine } from "../host/console-lines";

const RENDERER_LOG_MAX_BYTES = 5 * 1024 * 1024;

/** The log areas whose info lines help to debug a turn: sending, waking and reconnecting. */
const PERSISTED_AREAS = /^\[orvane (bots|computer|live|routines)\] /;
const LIVE_TRACE = "[orvane live] event ";

type Level = "debug" | "info" | "warn" | "error";

/** Writes the page's console output and crashes to the logs folder. Never throws. */
export class RendererLog {
  readonly #folder: string;
  readonly #file: string;
  readonly #maxBytes: number;

  constructor(folder: string, maxBytes = RENDERER_LOG_MAX_BYTES) {
    this.#folder = folder;
    this.#file = join(folder, "renderer.log");
    this.#maxBytes = maxBytes;
  }

  logConsoleLine({ level: word, text, source, line }: ConsoleLine): void {
    const level = levelOf(word);
    if (shouldPersistRendererLine(level, text)) this.logRenderer(`[renderer:${level}] ${text} (${source}:${line})`);
  }

  logRenderer(entry: string): void {
    const line = `${new Date().toISOString()} ${escapeControls(withoutSecrets(entry)).replace(/(?<!\s)\s*\n\s*/g, " ⏎ ")}\n`;
    process.stderr.write(line);
    try {
      this.#rotateRendererLog();
      appendFileSync(this.#file, line, { mode: 0o600 });
    } catch {
      this.#appendInNewFolder(line);
    }
  }

  /** Creates the folder for the first line, and again if it has been deleted. */
  #appendInNewFolder(line: string): void {
    try {
      mkdirSync(this.#folder, { recursive: true });
      appendFileSync(this.#file, line, { mode: 0o600 });
    } catch {
      // Ignore the error: the line has already been written to stderr.
    }
  }

  #rotateRendererLog(): void {
    const size = statSync(this.#file, { throwIfNoEntry: false })?.size ?? 0;
    if (size >= this.#maxBytes) renameSync(this.#file, `${this.#file}.1`);
  }
}

/** Persists warnings, errors and the info lines that explain a turn. The live event trace would flood the file. */
export function shouldPersistRendererLine(level: Level, text: string): boolean {
  if (level === "warn" || level === "error") return true;
  return level === "info" && PERSISTED_AREAS.test(text) && !text.startsWith(LIVE_TRACE);
}

function levelOf(word: string): Level {
  if (word === "warning" || word === "error") return word === "error" ? "error" : "warn";
  return word === "debug" || word === "verbose" ? "debug" : "info";
}
