import { appendFileSync, mkdirSync, renameSync, statSync } from "node:fs";
import { join } from "node:path";
import type { ConsoleLine } from "../host/app-window";
import { withoutSecrets } from "./without-secrets";

const LONGEST_BYTES = 5 * 1024 * 1024;

/** The areas whose plain lines explain a turn: sending, waking, reconnecting. */
const TELLING_AREAS = /^\[orvane (bots|computer|live|routines)\] /;
const LIVE_TRACE = "[orvane live] event ";

type Level = "debug" | "info" | "warn" | "error";

/** What happened in the page, kept in the logs folder for whoever has to explain it later. Never fails. */
export class RendererLog {
  readonly #folder: string;
  readonly #file: string;
  readonly #longest: number;

  constructor(folder: string, longest = LONGEST_BYTES) {
    this.#folder = folder;
    this.#file = join(folder, "renderer.log");
    this.#longest = longest;
  }

  takeConsoleLine({ level: word, text, source, line }: ConsoleLine): void {
    const level = levelOf(word);
    if (isKept(level, text)) this.write(`[renderer:${level}] ${text} (${source}:${line})`);
  }

  write(entry: string): void {
    const line = `${new Date().toISOString()} ${withoutSecrets(entry).replace(/\s*\n\s*/g, " ⏎ ")}\n`;
    process.stderr.write(line);
    try {
      this.#makeRoom();
      appendFileSync(this.#file, line, { mode: 0o600 });
    } catch {
      this.#appendInNewFolder(line);
    }
  }

  /** The folder is made with the first line, and again when somebody has removed it. */
  #appendInNewFolder(line: string): void {
    try {
      mkdirSync(this.#folder, { recursive: true });
      appendFileSync(this.#file, line, { mode: 0o600 });
    } catch {
      // Whoever reads the terminal has the line.
    }
  }

  #makeRoom(): void {
    const size = statSync(this.#file, { throwIfNoEntry: false })?.size ?? 0;
    if (size >= this.#longest) renameSync(this.#file, `${this.#file}.1`);
  }
}

/** Problems always; of the rest only what explains a turn, since the live trace would swamp the file. */
export function isKept(level: Level, text: string): boolean {
  if (level === "warn" || level === "error") return true;
  return level === "info" && TELLING_AREAS.test(text) && !text.startsWith(LIVE_TRACE);
}

function levelOf(word: string): Level {
  if (word === "warning" || word === "error") return word === "error" ? "error" : "warn";
  return word === "debug" || word === "verbose" ? "debug" : "info";
}
