import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { CompileError } from "@shared/programs/compile-program";
import { z } from "zod";
import { buildHelper, type HelperPlaces } from "./helper-build";

/** How long to wait after "stop" before killing the helper. */
const STOP_GRACE_MS = 500;
const KEPT_ERROR_OUTPUT = 2000;

/** Sends an event to the page that started a dictation; dropped once that page is gone. */
type SendToPage = (channel: "speech:transcript" | "speech:end", payload: object) => void;

/** Dictation with the system's speech recogniser: one run at a time, each in its own helper process. */
export interface Speech {
  /** Starts a dictation. Resolves once the helper is running or its failure has been reported on `speech:end`. */
  start(send: SendToPage, options?: { readonly endpointMs?: number }): Promise<void>;
  /** Ends the dictation without a final transcript and without events. */
  stop(): void;
  /**
   * Requests the final transcript, after which the dictation ends normally. A dictation that is still starting fails.
   */
  finish(): void;
}

/** A line of the helper's output. A line without text means that the helper is listening. */
const helperLine = z.union([
  z.object({ error: z.string(), reason: z.string().catch("engine-error") }),
  z.object({ text: z.string(), partial: z.unknown().optional() }),
]);

export function createSpeech(places: HelperPlaces): Speech {
  let current: ChildProcessWithoutNullStreams | undefined;
  let building: Promise<string> | undefined;
  /** The page whose dictation is waiting for the helper to be compiled. */
  let waiting: SendToPage | undefined;
  /**
   * Incremented by every start and stop. A start that waited for the compiler is cancelled if the value has changed.
   */
  let generation = 0;

  function stop(): void {
    generation++;
    waiting = undefined;
    const helper = current;
    current = undefined;
    if (!helper) return;
    helper.stdin.write("stop\n");
    setTimeout(() => helper.exitCode === null && helper.kill("SIGKILL"), STOP_GRACE_MS).unref();
  }

  function listen(program: string, endpointMs: number, send: SendToPage): void {
    const helper = spawn(program, [String(endpointMs)], { windowsHide: true });
    current = helper;
    let reason = "engine-error";
    let errorOutput = "";
    helper.stdin.on("error", () => {}); // The helper has already exited.
    helper.stderr.setEncoding("utf8").on("data", (text) => {
      errorOutput = (errorOutput + text).slice(-KEPT_ERROR_OUTPUT);
    });
    createInterface({ input: helper.stdout }).on("line", (text) => {
      const line = readLine(text);
      if (!line) return;
      if ("error" in line) {
        reason = line.reason;
        console.warn(`[speech] ${reason}: ${line.error}`);
      } else if (current === helper) {
        send("speech:transcript", { partial: line.partial !== false, text: line.text });
      }
    });
    helper.on("error", (error) => console.warn("[speech] the helper did not start:", error));
    // Do not use "exit", which can be emitted before the last line has been read.
    helper.on("close", (code) => {
      if (code !== 0 && errorOutput.trim()) console.warn(`[speech] the helper ended with ${code}: ${errorOutput}`);
      if (current !== helper) return;
      current = undefined;
      send("speech:end", code === 0 ? { code: 0 } : { code: 1, reason });
    });
  }

  return {
    async start(send, { endpointMs = 0 } = {}) {
      stop();
      const own = generation;
      if (places.platform !== "darwin" && places.platform !== "win32") {
        return send("speech:end", { code: 2, reason: "unsupported-platform" });
      }
      waiting = send;
      building ??= buildHelper(places).finally(() => {
        building = undefined;
      });
      try {
        const program = await building;
        if (generation !== own) return;
        waiting = undefined;
        listen(program, Number.isFinite(endpointMs) ? Math.max(0, Math.round(endpointMs)) : 0, send);
      } catch (error) {
        if (generation !== own) return;
        waiting = undefined;
        console.warn("[speech] dictation is unavailable:", error);
        send("speech:end", {
          code: 1,
          reason: error instanceof CompileError ? "helper-build-failed" : "engine-error",
        });
      }
    },
    stop,
    finish() {
      current?.stdin.write("finish\n");
      if (!waiting) return;
      // The helper is still being compiled. Cancel its start, so that the microphone does not turn on after the user
      // has finished.
      const send = waiting;
      stop();
      send("speech:end", { code: 1, reason: "engine-error" });
    },
  };
}

function readLine(text: string): z.infer<typeof helperLine> | undefined {
  try {
    return helperLine.safeParse(JSON.parse(text)).data;
  } catch {
    return undefined;
  }
}
