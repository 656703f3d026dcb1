import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { webAddress } from "../browser/browser-tools";
import type { ThreadBrowsers } from "../browser/thread-browsers";
import { parseArguments } from "../tools/arguments";
import { type Tool, type ToolArguments, type ToolCall, type ToolContext, ToolError, type ToolSet } from "../tools/tool";
import { browserSurface } from "./browser-surface";
import { Decisions } from "./decisions";
import { desktopSurface } from "./desktop-surface";
import { type FastOutcome, failedOutcome, runFastJob } from "./fast-job";
import type { Surface } from "./surface";

/**
 * How long a call waits for its job. The platform ends a call after 30 seconds; a longer job continues, and the next
 * call waits for it.
 */
const WAIT_MS = 20_000;
const MAX_JOB_MS = 5 * 60_000;

const jobArguments = z.object({
  goal: z.string().trim().default(""),
  values: z.record(z.string(), z.union([z.string(), z.number(), z.boolean()]).transform(String)).default({}),
  maxSteps: z.coerce.number().int().min(1).max(100).default(30),
  allowIrreversible: z.boolean().default(false),
  taskId: z.string().optional(),
  /** The URL to open; only for `browser_do`. */
  url: z.string().optional(),
  /** A part of the window's title, or the app's name; only for `zoravar_do`. */
  title: z.string().default(""),
  allowUserBrowser: z.boolean().default(false),
});

type JobArguments = z.infer<typeof jobArguments>;

interface Task {
  readonly id: string;
  readonly steps: readonly string[];
  readonly stop: AbortController;
  readonly ended: Promise<Readonly<Record<string, unknown>>>;
}

/**
 * Creates the tools `browser_do` and `zoravar_do`. They run jobs of several steps, which a fast model chooses with the
 * user's own API key.
 */
export function createFastTools(context: ToolContext, browsers: ThreadBrowsers, { waitMs = WAIT_MS } = {}): ToolSet {
  /** The latest job of each thread. */
  const tasks = new Map<string, Task>();
  const running = new Set<string>();
  let lastId = 0;

  return {
    tools: {
      browser_do: fastTool(async ({ url }, call) => {
        if (url) {
          const address = webAddress(url);
          await browsers.runExclusively(call, async () =>
            (await browsers.browserOf(call.thread, { mayStart: true })).open(address, false, call.signal),
          );
        }
        return browserSurface(browsers, call.thread);
      }),
      zoravar_do: {
        ...fastTool(async ({ title, allowUserBrowser }, { thread }) => {
          if (!title)
            throw new ToolError("INVALID_ARGUMENTS", 'Pass "title", the title of the window or the name of its app.');
          return desktopSurface(context, { thread, title, allowUserBrowser });
        }),
        usesDesktop: true,
      },
    },
    receive(message) {
      // Disabling fast mode also stops its running jobs.
      if (message.type === "fast" && !message.key)
        for (const { stop } of tasks.values()) stop.abort(fastModeOffError());
      if (message.type === "fastSelfTest") void runSelfTest(message.id, message);
    },
    async halt(thread) {
      const halted = [...tasks].filter(([owner]) => thread === undefined || owner === thread).map(([, task]) => task);
      for (const { stop } of halted) stop.abort(new ToolError("STOPPED", "The user stopped this", "unknown"));
      await Promise.allSettled(halted.map(({ ended }) => ended));
    },
    forgetThread: (thread) => void tasks.delete(thread),
    close() {
      for (const { stop } of tasks.values()) stop.abort();
    },
  };

  function fastTool(open: (args: JobArguments, call: ToolCall) => Promise<Surface>): Tool {
    return {
      label: ({ goal }) => `⚡ ${typeof goal === "string" && goal ? goal.slice(0, 80) : "Working"}`,
      target: ({ url, title }) => [url, title].find((value) => typeof value === "string") as string | undefined,
      async run(args, call) {
        return waitFor(await findOrStartTask(parseArguments(jobArguments, args), open, call), call);
      },
    };
  }

  /**
   * Returns the job for a call. If the thread already has a running job, returns that one, even if the call asks for
   * another.
   */
  async function findOrStartTask(
    args: JobArguments,
    open: (args: JobArguments, call: ToolCall) => Promise<Surface>,
    call: ToolCall,
  ) {
    const current = tasks.get(call.thread);
    if (current && (running.has(current.id) || (args.taskId && current.id === args.taskId))) return current;
    if (args.taskId)
      throw new ToolError(
        "NOT_FOUND",
        `The job "${args.taskId}" was not found. Look at the page, then start a new one.`,
      );
    if (!args.goal) throw new ToolError("INVALID_ARGUMENTS", 'Pass "goal": an instruction with every detail.');
    if (!context.settings.fast.key) throw fastModeOffError();
    const task = start(args, await open(args, call));
    tasks.set(call.thread, task);
    return task;
  }

  function start(args: JobArguments, surface: Surface): Task {
    const { key, apiUrl } = context.settings.fast;
    if (!key) throw fastModeOffError();
    const id = `job_${++lastId}`;
    running.add(id);
    const steps: string[] = [];
    const stop = new AbortController();
    // `run` must refer to the time limit: Node.js garbage-collects one that only `AbortSignal.any` knows.
    const timeout = AbortSignal.timeout(MAX_JOB_MS);
    const signal = AbortSignal.any([stop.signal, timeout]);
    const decisions = new Decisions(key, apiUrl);
    const startedAt = Date.now();
    const run = async () => {
      let outcome: FastOutcome = { status: "error", message: "It was stopped." };
      try {
        outcome = await runFastJob(args, { surface, decisions, steps, signal }).catch((error) => {
          if (stop.signal.aborted) throw stop.signal.reason;
          if (timeout.aborted) return { status: "stuck", message: "It took longer than 5 minutes." } as const;
          return failedOutcome(error);
        });
      } finally {
        running.delete(id);
        const seconds = Math.round((Date.now() - startedAt) / 100) / 10;
        const status = stop.signal.aborted ? "stopped" : outcome.status;
        const { count, cost } = decisions;
        context.send({ type: "fast-usage", status, steps: steps.length, decisions: count, cost, seconds });
      }
      return { ...outcome, steps, ...surface.describe() };
    };
    const ended = run();
    ended.catch(ignored("the call that waits for it reports the failure"));
    return { id, steps, stop, ended };
  }

  async function waitFor(task: Task, { signal }: ToolCall): Promise<ToolArguments> {
    const cancel = () => task.stop.abort(signal.reason);
    signal.addEventListener("abort", cancel, { once: true });
    if (signal.aborted) cancel();
    const timeout = new AbortController();
    try {
      const later = wait(waitMs, undefined, { signal: timeout.signal }).catch(
        ignored("the job ended before the timeout"),
      );
      const result = await Promise.race([task.ended, later]);
      if (result) return result;
      return {
        status: "running",
        taskId: task.id,
        message: "Call it again with this taskId to wait.",
        steps: [...task.steps],
      };
    } finally {
      timeout.abort();
      signal.removeEventListener("abort", cancel);
    }
  }

  async function runSelfTest(id: string, job: ToolArguments): Promise<void> {
    const call: ToolCall = { thread: "fast-self-test", signal: AbortSignal.timeout(MAX_JOB_MS) };
    try {
      const args = jobArguments.parse(job);
      if (args.url)
        await browsers.runExclusively(call, async () =>
          (await browsers.browserOf(call.thread, { mayStart: true })).open(
            webAddress(args.url ?? ""),
            false,
            call.signal,
          ),
        );
      const report = await start(args, browserSurface(browsers, call.thread)).ended;
      context.send({ type: "fast-selftest", id, ...report });
    } catch (error) {
      context.send({ type: "fast-selftest", id, error: error instanceof Error ? error.message : String(error) });
    }
  }
}

function fastModeOffError(): ToolError {
  return new ToolError("UNSUPPORTED", "Fast mode is off, or has no key. Use browser_observe and browser_act instead.");
}
