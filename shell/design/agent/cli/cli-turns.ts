import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { PromptPicture } from "@shared/design-agent/turns";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { replaceFile } from "@shared/files/atomic-write";
import { userEnvironment } from "@shared/start/user-environment";
import { lineSplitter } from "@shared/values/line-splitter";
import { insideFolder } from "../../design-paths";
import type { DesignTurn } from "../design-turn";
import { claudeArgs, parseClaudeLine } from "./claude-protocol";

const ATTACHMENTS = "design/.attachments";
const MAX_ERROR_TEXT = 4000;
/** How long to read output after the agent has exited: a process that it started can keep the pipes open. */
const DRAIN_MS = 1000;
/** How long an agent may take to end after it was asked to. */
const STOP_GRACE_MS = 3000;

interface Run {
  readonly child: ChildProcessWithoutNullStreams;
  isStopping: boolean;
}

export type CliTurns = ReturnType<typeof createCliTurns>;

/** Runs turns on the command-line agent that the user installed: one process for each, in the design's folder. */
export function createCliTurns({ findCli }: { readonly findCli: () => string | undefined }) {
  const runs = new Map<string, Run>();

  async function prompt(turn: DesignTurn): Promise<void> {
    const { folder, runId, sessionId } = turn;
    const program = findCli();
    if (!program) throw new Error("Claude Code isn't installed on this computer");
    // Save the images before starting the agent, so that a failure leaves no process behind.
    const text = turn.prompt + (await attachImages(folder, runId, turn.images));
    turn.emit({ type: "started", sessionId });
    start(program, turn, text);
  }

  function start(program: string, turn: DesignTurn, text: string): void {
    const child = spawn(program, claudeArgs(turn), {
      cwd: turn.folder,
      env: userEnvironment(),
      windowsHide: true,
      stdio: "pipe",
    });
    const run = { child, isStopping: false };
    runs.set(turn.runId, run);
    // If the agent has deleted the old conversation, start a new one. Otherwise, every prompt on a board with an old
    // chat would fail.
    emitOutput(run, turn, () => start(program, { ...turn, sessionId: null }, text));
    child.stdin.on("error", () => {}); // The agent exited before reading its prompt; the exit handler reports why.
    child.stdin.end(text);
  }

  /** Calls `startNewChat` if the agent fails before it has opened the chat that it should continue. */
  function emitOutput(run: Run, { runId, sessionId, emit }: DesignTurn, startNewChat: () => void): void {
    const { child } = run;
    let chat = sessionId;
    let isChatOpen = sessionId === null;
    let errorText = "";
    const takeLines = lineSplitter();
    const isCurrent = () => runs.get(runId) === run;
    const end = (error: string | null) => {
      if (!isCurrent()) return;
      runs.delete(runId);
      if (error !== null && !isChatOpen && !run.isStopping) startNewChat();
      else emit({ type: "done", sessionId: chat, error });
    };
    const handleLine = (line: string) => {
      for (const event of parseClaudeLine(line)) {
        if (event.type === "session") isChatOpen = true;
        if (event.type === "session" || event.type === "result") chat = event.sessionId ?? chat;
        if (event.type === "result") end(event.error && run.isStopping ? "Stopped" : event.error);
        else if (isCurrent()) emit(event);
      }
    };
    child.stdout.setEncoding("utf8").on("data", (piece: string) => {
      for (const line of takeLines(piece)) handleLine(line);
    });
    child.stderr.setEncoding("utf8").on("data", (piece: string) => {
      errorText = (errorText + piece).slice(-MAX_ERROR_TEXT);
    });
    const closed = once(child, "close").catch(ignored("a failed start is handled below"));
    child.once("error", (error) => end(reasonOf(error)));
    child.once("exit", async (code, signal) => {
      await Promise.race([closed, sleep(DRAIN_MS)]);
      for (const line of takeLines("\n")) handleLine(line); // The last line may lack its line break.
      if (run.isStopping) end("Stopped");
      else if (code === 0) end(null);
      // The system ends processes by a signal, for example when it runs out of memory.
      else if (signal) end(`The agent was ended by the system (${signal})`);
      else end(errorText.trim().split("\n").at(-1) || `The agent exited with code ${code}`);
    });
  }

  function stop(runId: string): boolean {
    const run = runs.get(runId);
    if (!run) return false;
    const { child } = run;
    run.isStopping = true;
    if (process.platform !== "win32") {
      child.kill("SIGTERM");
      const force = setTimeout(() => child.kill("SIGKILL"), STOP_GRACE_MS).unref();
      child.once("exit", () => clearTimeout(force));
    } else if (child.pid) {
      spawn("taskkill", ["/pid", String(child.pid), "/t", "/f"], { windowsHide: true, stdio: "ignore" });
    }
    return true;
  }

  return {
    isInstalled: () => findCli() !== undefined,
    prompt,
    stop,
    stopAll(): void {
      for (const runId of [...runs.keys()]) stop(runId);
    },
  };
}

/** Saves the images in the design's folder, and returns text for the prompt that lists their paths. */
async function attachImages(folder: string, runId: string, images: readonly PromptPicture[]): Promise<string> {
  const paths = images.map(({ mimeType }, index) => {
    const extension = mimeType.replace("image/", "").replace("jpeg", "jpg");
    return `${ATTACHMENTS}/${runId}-${index + 1}.${extension}`;
  });
  for (const [index, path] of paths.entries()) {
    const file = await insideFolder(folder, join(folder, path), { create: true });
    await replaceFile(file, Buffer.from(images[index]?.data ?? "", "base64"));
  }
  if (paths.length === 0) return "";
  const [plural, pronoun] = paths.length > 1 ? ["s", "them"] : ["", "it"];
  return `\n\nAttached image${plural} (read ${pronoun} first): ${paths.join(", ")}`;
}
