import { posix, win32 } from "node:path";
import type { Step } from "@shared/grammar/step";
import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { type PageTarget, pageObservation, parseTarget } from "@shared/this-pc/page-observation";
import { type NotedComputer, parsePlaceNote } from "@shared/this-pc/place-note";
import { PROCESS_RESULTS } from "@shared/this-pc/process-tools";
import { isTunnelMethod, TUNNEL_RESULTS, type TunnelMethod } from "@shared/this-pc/tunnel-methods";
import { capitalize } from "@shared/values/capitalize";
import { decodeText } from "@shared/values/decode-text";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { keyedQueue } from "../server/keyed-queue";
import { inlineCode, SHOWN_LINES } from "./phrases/markdown";
import serveScript from "./serve-folder.mjs?raw";
import type { StepContext, StepResult } from "./step-context";

const CONNECTOR_TOOL = "zendrel_connectors_call";
const TOOL_METHOD = "zoravar.cua.call" satisfies TunnelMethod;
/** How long to wait for a program's first output. */
const OUTPUT_MS = 5000;
/** How long to wait for a program that ends at once. */
const FIRST_CHECK_MS = 1000;
/** A regular expression that matches no output, to wait for the end of a program. */
const NO_OUTPUT = "(?!)";
const SERVE_SCRIPT = ".orvane/serve.mjs";
const READ_OUT_OF_A_PAGE = 600;
const TOOK_TOO_LONG = 'The command took too long and was ended. For a long one, write "start" instead of "run"';
const EDITABLE = /^(?:textbox|searchbox|combobox|spinbutton)$/;

/**
 * Runs a thread's edits of the same file one after another, because parallel steps would otherwise overwrite each
 * other's changes. Other threads do not wait, because an edit can wait for the user's permission for long. If they
 * change the file meanwhile, the computer rejects the edit.
 */
const inTurn = keyedQueue();

const WINDOWS_FOLDER = /^(?:[a-z]:|\\\\)/i;

const extracted = z.object({ url: z.string().catch(""), title: z.string().catch(""), text: z.string() });
const fastJob = z.object({
  status: z.string(),
  message: z.string().catch(""),
  taskId: z.string().optional(),
  downloads: z.array(z.string()).optional(),
});

/** An error whose message is shown to the user. */
class Failure extends Error {}

/** An error that the user's computer reported. Its message is addressed to the agent. */
class ComputerError extends Failure {}

/**
 * Runs a step on the user's own computer. Returns undefined if the step must run on the cloud computer, because the
 * thread works there or because the step is always run there.
 */
export function runOnThisPc(step: Step, context: StepContext): Promise<StepResult> | undefined {
  const place = findPlace(context.history);
  if (place?.target !== "computer") return undefined;
  return runHere(step, new ThisPc(place, context), context)?.then(
    (say) => ({ say }),
    (error) => {
      if (!(error instanceof Failure)) throw error;
      const reason = error instanceof ComputerError ? toUserMessage(error.message) : error.message;
      return { say: context.phrases.failed(reason) };
    },
  );
}

/**
 * Converts an error of the user's computer to a message for the user: removes the error code and the sentences that are
 * addressed to the agent.
 */
function toUserMessage(error: string): string {
  const [first = "", ...more] = error.replace(/ \([A-Z_]+\)$/, "").split(/(?<=\.)\s+/);
  return [first, ...more.filter((sentence) => !/\bthe user\b|\b[a-z]+_[a-z]+\b/.test(sentence))].join(" ");
}

/** Returns where the thread works, according to the latest note in the conversation. */
function findPlace(history: StepContext["history"]): ReturnType<typeof parsePlaceNote> {
  for (const { info, parts } of history.toReversed()) {
    if (info.role !== "user") continue;
    for (const part of parts) {
      const place = part.type === "text" && part.synthetic ? parsePlaceNote(part.text) : undefined;
      if (place) return place;
    }
  }
  return undefined;
}

/** Runs the step and returns the text to report, or undefined if the step must run in the cloud. */
function runHere(step: Step, computer: ThisPc, { phrases }: StepContext): Promise<string> | undefined {
  switch (step.does) {
    case "run":
      return computer.run(step.command).then((output) => phrases.commandPrinted(step.command, output));
    case "write":
      return computer
        .call("fs.write", { path: computer.resolve(step.path), content: step.text })
        .then(() => phrases.wroteFile(inlineCode(step.path)));
    case "read":
      return computer.read(step.path).then((text) => phrases.fileContains(inlineCode(step.path), text));
    case "replace":
      return computer.replace(step.path, step.from, step.to).then(() => phrases.changedFile(inlineCode(step.path)));
    case "list":
      return computer
        .call("fs.list", { path: computer.resolve(step.path) })
        .then((result) => phrases.listedFolder(step.path, TUNNEL_RESULTS["fs.list"].parse(result).entries.length));
    case "delete":
      return computer.call("fs.delete", { path: computer.resolve(step.path) }).then(() => phrases.deleted(step.path));
    case "start-process":
      return computer
        .start(step.command)
        .then(({ isRunning, output }) =>
          isRunning ? phrases.startedCommand(step.command) : phrases.commandPrinted(step.command, output),
        );
    case "serve": {
      const address = `http://localhost:${step.port}`;
      return computer
        .serve(step.folder, step.port)
        .then((output) =>
          output.includes(address) ? phrases.servesHere(step.folder, address) : phrases.failed(output),
        );
    }
    case "show-output":
      return computer
        .callForLastProcess("process_output", { waitMs: OUTPUT_MS })
        .then(({ command, result }) => phrases.commandPrinted(command, latestLines(outputOf(result))));
    case "stop-process":
      return computer.stopLastProcess().then((command) => phrases.stoppedCommand(command));
    case "open-page":
      return computer
        .callTool("browser_open", { url: step.address })
        .then((result) => describeObservation(phrases, result));
    case "browse":
      return computer.browse(step.address, step.target).then((result) => describeObservation(phrases, result));
    case "fill-field":
      return computer
        .actOnControl(
          step.label,
          ({ notes = [] }) =>
            notes.some((note) => note.startsWith("options:"))
              ? { action: "select", value: step.text }
              : { action: "fill", text: step.text },
          ({ role }) => EDITABLE.test(role),
        )
        .then((result) => describeObservation(phrases, result));
    case "click-on":
      return computer
        .actOnControl(step.label, () => ({ action: "click" }))
        .then((result) => describeObservation(phrases, result));
    case "read-page":
      return computer.callTool("browser_extract", {}).then((result) => {
        const { url, title, text } = extracted.parse(result);
        return phrases.readPage(
          title || url,
          text.length > READ_OUT_OF_A_PAGE ? `${text.slice(0, READ_OUT_OF_A_PAGE)}…` : text,
        );
      });
    case "take-screenshot":
      return computer
        .callTool(computer.lastObservation() ? "browser_screenshot" : "screenshot", {})
        .then(() => phrases.tookScreenshot());
    case "use-own-browser":
      return computer.callTool("browser_use_chrome", {}).then((result) => describeObservation(phrases, result));
    case "do-browser-job":
      return computer.runBrowserJob(step.goal).then(({ status, message, downloads }) => {
        const end = phrases.endedJob(status, message);
        const report = status === "done" ? end : phrases.failed(end);
        return downloads ? `${report}\n\n${capitalize(phrases.listedDownloads(downloads))}` : report;
      });
    case "call-on-computer": {
      const input = z.record(z.string(), z.unknown()).safeParse(tryParseJson(step.input)).data;
      if (!input) return Promise.resolve(phrases.isNotJson(step.input));
      const call = isTunnelMethod(step.tool) ? computer.call(step.tool, input) : computer.callTool(step.tool, input);
      return call.then((result) => phrases.commandPrinted(step.tool, JSON.stringify(result, null, 2)));
    }
    // These steps only work with files on the cloud computer, but this thread's files are on the user's own computer.
    case "search":
    case "find":
    case "show-file":
    case "deploy":
    case "undo":
      return Promise.resolve(phrases.needsCloud());
    default:
      return undefined;
  }
}

/**
 * Accesses the user's computer through its connector. Methods throw a `Failure` for errors that the user should see.
 */
class ThisPc {
  readonly folder: string;
  readonly #tunnelId: string;
  readonly #context: StepContext;
  readonly #isWindows: boolean;

  constructor({ tunnelId, folder }: NotedComputer, context: StepContext) {
    this.folder = folder;
    this.#tunnelId = tunnelId;
    this.#context = context;
    this.#isWindows = WINDOWS_FOLDER.test(folder);
  }

  /** Converts a path to an absolute one, relative to the working folder. */
  resolve(path: string): string {
    return (this.#isWindows ? win32 : posix).resolve(this.folder, path);
  }

  /** Returns the program and arguments that run a shell command line on the user's system. */
  shellCommand(line: string): { readonly command: string; readonly args: readonly string[] } {
    return this.#isWindows ? { command: "cmd", args: ["/d", "/c", line] } : { command: "sh", args: ["-c", line] };
  }

  async call(action: TunnelMethod, args: Readonly<Record<string, unknown>>): Promise<unknown> {
    const input = { connector: COMPUTER_CONNECTOR_SLUG, action, args: { computer: this.#tunnelId, ...args } };
    const outcome = await this.#context.callTool(CONNECTOR_TOOL, input);
    if (!outcome.ok) throw new ComputerError(outcome.error);
    return JSON.parse(outcome.output);
  }

  callTool(tool: string, args: Readonly<Record<string, unknown>>): Promise<unknown> {
    return this.call(TOOL_METHOD, { tool, args });
  }

  async run(line: string): Promise<string> {
    const result = await this.call("shell.exec", { ...this.shellCommand(line), cwd: this.folder });
    const { stdout, stderr, exitCode, timedOut } = TUNNEL_RESULTS["shell.exec"].parse(result);
    const output = (stdout + stderr).trimEnd();
    if (timedOut) throw new Failure(`${output}\n${TOOK_TOO_LONG}`.trimStart());
    return requireSuccess(output, exitCode);
  }

  /** Starts a program that goes on running. Throws if it fails at once, for example because its name is misspelt. */
  async start(line: string): Promise<{ readonly isRunning: boolean; readonly output: string }> {
    const started = await this.callTool("process_start", { ...this.shellCommand(line), cwd: this.folder });
    const { id } = PROCESS_RESULTS.process_start.parse(started);
    const first = await this.callTool("process_output", { id, until: NO_OUTPUT, waitMs: FIRST_CHECK_MS });
    const { running: isRunning, exitCode, output } = PROCESS_RESULTS.process_output.parse(first);
    return { isRunning, output: isRunning ? output : requireSuccess(output.trimEnd(), exitCode) };
  }

  /** Starts a web server and returns its first output, which holds its address. */
  async serve(folder: string, port: number): Promise<string> {
    await this.call("fs.write", { path: this.resolve(SERVE_SCRIPT), content: serveScript });
    // The URL is only passed so that the process list shows it; the server ignores the argument.
    const args = [SERVE_SCRIPT, folder, "--port", `${port}`, `http://localhost:${port}`];
    const started = await this.callTool("process_start", { command: "node", args, cwd: this.folder });
    const { id } = PROCESS_RESULTS.process_start.parse(started);
    return outputOf(await this.callTool("process_output", { id, waitMs: OUTPUT_MS }));
  }

  /** Opens a page, optionally clicks a control, and takes a screenshot. Resolves to the page observation. */
  async browse(address: string, target: string | undefined): Promise<unknown> {
    const opened = await this.callTool("browser_open", { url: address });
    const result = target === undefined ? opened : await this.actOnControl(target, () => ({ action: "click" }));
    await this.callTool("browser_screenshot", {});
    return result;
  }

  async read(path: string): Promise<string> {
    const { content, encoding } = await this.#readFile(path);
    const text = encoding === "utf-8" ? content : decodeText(Buffer.from(content, "base64"));
    if (text === undefined) throw new Failure(`${path} is no text file`);
    return text;
  }

  async replace(path: string, from: string, to: string): Promise<void> {
    const replaceOnce = async () => {
      const { content: text, encoding } = await this.#readFile(path);
      if (encoding !== "utf-8") throw new Failure(`${path} is not in UTF-8`);
      if (!text.includes(from)) throw new Failure(`${path} doesn't contain that text`);
      await this.call("fs.write", { path: this.resolve(path), content: text.replaceAll(from, () => to) });
    };
    const thread = this.#context.history[0]?.info.sessionID;
    await inTurn(`${thread} ${this.resolve(path)}`, () =>
      replaceOnce().catch((error) => {
        // The user may have edited the file before allowing the write. Apply the change to the new text.
        if (error instanceof ComputerError && error.message.includes("STALE_FILE")) return replaceOnce();
        throw error;
      }),
    );
  }

  /**
   * Stops the latest program that is still running, because a later one may have failed to start. Resolves to its
   * command.
   */
  async stopLastProcess(): Promise<string> {
    const { processes } = PROCESS_RESULTS.process_list.parse(await this.callTool("process_list", {}));
    const last = processes.findLast(({ running }) => running);
    if (!last) throw new Failure("no program that was started in this thread is running");
    await this.callTool("process_stop", { id: last.id });
    // A summary may have replaced the part of the conversation in which the program was started.
    return this.#startedPrograms().find(({ id }) => id === last.id)?.command ?? last.command;
  }

  /** Calls a tool for the program that was started most recently in this thread. */
  async callForLastProcess(
    tool: string,
    args: Readonly<Record<string, unknown>> = {},
  ): Promise<{ readonly command: string; readonly result: unknown }> {
    const [last] = this.#startedPrograms();
    if (!last) throw new Failure("no program was started in this thread");
    return { command: last.command, result: await this.callTool(tool, { id: last.id, ...args }) };
  }

  async #readFile(path: string) {
    return TUNNEL_RESULTS["fs.read"].parse(await this.call("fs.read", { path: this.resolve(path) }));
  }

  /** Returns the programs that were started according to the conversation, the latest first. */
  #startedPrograms(): { readonly id: string; readonly command: string }[] {
    return [...this.#results()].flatMap(({ tool, args, result }) => {
      const { id } = PROCESS_RESULTS.process_start.safeParse(result).data ?? {};
      if (tool !== "process_start" || !id) return [];
      const words = z.object({ args: z.array(z.string()) }).safeParse(args).data?.args;
      return [{ id, command: words?.at(-1) ?? id }];
    });
  }

  /** Returns the latest page observation of the conversation. */
  lastObservation(): z.infer<typeof pageObservation> | undefined {
    for (const { result } of this.#results()) {
      const observation = pageObservation.safeParse(result).data;
      if (observation) return observation;
    }
    return undefined;
  }

  /**
   * Acts on the control with this label. If the page has changed since the last observation, observes it again first.
   */
  async actOnControl(
    label: string,
    actionFor: (target: PageTarget) => Readonly<Record<string, unknown>>,
    isSuitable: (target: PageTarget) => boolean = () => true,
  ): Promise<unknown> {
    const known = this.lastObservation();
    const target = known && findTarget(known.targets, label, isSuitable);
    if (target) {
      const act = { observationId: known.observationId, ref: target.ref, ...actionFor(target) };
      try {
        return await this.callTool("browser_act", act);
      } catch (error) {
        if (!(error instanceof Failure && /STALE_OBSERVATION|AMBIGUOUS_TARGET/.test(error.message))) throw error;
      }
    }
    const current = pageObservation.parse(await this.callTool("browser_observe", {}));
    const found = findTarget(current.targets, label, isSuitable);
    if (!found) throw new Failure(`the page has no control “${label}” for this`);
    const act = { observationId: current.observationId, ref: found.ref, ...actionFor(found) };
    return this.callTool("browser_act", act);
  }

  async runBrowserJob(goal: string): Promise<z.infer<typeof fastJob>> {
    let job = fastJob.parse(await this.callTool("browser_do", { goal, values: parseFieldValues(goal) }));
    while (job.status === "running") job = fastJob.parse(await this.callTool("browser_do", { taskId: job.taskId }));
    return job;
  }

  /** The tools that have succeeded on this computer, the latest first. */
  *#results(): Generator<{ readonly tool: string; readonly args: unknown; readonly result: unknown }> {
    for (const { parts } of this.#context.history.toReversed()) {
      for (const part of parts.toReversed()) {
        if (part.type !== "tool" || part.tool !== CONNECTOR_TOOL || part.state.status !== "completed") continue;
        const call = toolInput.safeParse(part.state.input).data;
        if (call) yield { ...call.args, result: tryParseJson(part.state.output ?? "") };
      }
    }
  }
}

const toolInput = z.object({
  action: z.literal(TOOL_METHOD),
  args: z.object({ tool: z.string(), args: z.unknown() }),
});

/** Returns the field values in a goal, such as `fill "City" with "Lisbon"`, by label. */
function parseFieldValues(goal: string): Readonly<Record<string, string>> {
  return Object.fromEntries(
    [...goal.matchAll(/"([^"]+)" with "([^"]*)"/g)].map(([, field = "", text = ""]) => [field, text]),
  );
}

/** Returns the output of a command that has ended. Throws if the command failed. */
function requireSuccess(output: string, exitCode: number | null): string {
  if (exitCode === 0) return output;
  const ending = exitCode === null ? "The command was ended" : `The command failed with exit code ${exitCode}`;
  throw new Failure(`${output}\n${ending}`.trimStart());
}

function outputOf(result: unknown): string {
  return PROCESS_RESULTS.process_output.parse(result).output.trimEnd();
}

/** Cuts the output of a running program to its last lines, because an excerpt shows only the first ones. */
function latestLines(output: string): string {
  const lines = output.split("\n");
  return lines.length > SHOWN_LINES ? ["…", ...lines.slice(1 - SHOWN_LINES)].join("\n") : output;
}

function describeObservation(phrases: StepContext["phrases"], result: unknown): string {
  const { title, url, targets, downloads = [], question, pageText, alerts = [] } = pageObservation.parse(result);
  const seen = downloads.length > 0 ? phrases.listedDownloads(downloads) : phrases.sawPage(title || url, targets);
  const messages = [...alerts, ...(question ? [pageText] : [])].filter(Boolean).join("\n");
  return messages ? `${phrases.heardPage(messages)}\n\n${capitalize(seen)}` : seen;
}

/** Returns the control whose label equals the text, or else contains it. */
function findTarget(
  lines: readonly string[],
  label: string,
  isSuitable: (target: PageTarget) => boolean,
): PageTarget | undefined {
  const wanted = label.toLowerCase();
  const targets = lines.flatMap((line) => parseTarget(line) ?? []).filter(isSuitable);
  return (
    targets.find((target) => target.label.toLowerCase() === wanted) ??
    targets.find((target) => target.label.toLowerCase().includes(wanted))
  );
}
